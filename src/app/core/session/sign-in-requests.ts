/*
 * Sends the requests that start, restore and end a session, and leaves what follows a sign-in to
 * the caller. `login` and `restoreRememberMe` build a request and pass it to `#send`, which holds
 * at most one unanswered sign-in. Their promises don't wait for the reply: it arrives through
 * `callback`. `signOut` does wait, then continues with `handleAfterLogout`, which refreshes the
 * remembered accounts, changes the page and deletes the session's data, in that order.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom, throwIfEmpty } from 'rxjs';
import { NavController } from '@ionic/angular/nav-controller';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply, ServerRecord } from '@core/data/reply';
import { DeviceService } from '@core/device/device.service';
import { PushService } from '@core/device/push.service';
import { toBit } from '@core/records/numbers';
import { RememberedUserModel } from './remembered-user.model';
import { UserModel } from './user.model';
import type { UserSignInModel } from './user-sign-in.model';

export type ReplyCallback = (reply: Reply) => unknown;

interface SignIn {
  readonly request: ServerRecord;
  readonly callback: ReplyCallback;
  readonly onError?: (error?: unknown) => unknown;
  /** Hides the loader. */
  readonly end: () => void;
}

/** Signs in, signs out, and signs in again with an account remembered on this device. */
@Injectable({ providedIn: 'root' })
export class SignInRequests extends BaseDataService {
  readonly #device = inject(DeviceService);
  readonly #push = inject(PushService);
  readonly #nav = inject(NavController);
  /**
   * Cancels the sign-in that is waiting for its reply. Undefined while none is.
   */
  #dropSent?: () => void;

  /** `callback` gets the whole reply, and `onError` is called if there won't be one. */
  readonly login = async (
    callback: ReplyCallback,
    user?: UserSignInModel | null,
    extra?: ServerRecord | null,
    onError?: SignIn['onError'],
  ): Promise<void> => {
    const { id, name } = this.state.brand();
    // After typing a password, show the progress in the form's button.
    const end = this.state.globalState.begin(user && !extra ? 'form' : 'screen');
    const device = await this.#device.getInfo();
    // Later entries win, so `extra` can replace the brand: switching accounts passes the default
    // `brand_name` and an undefined `diff_account_id`. Without `extra`, a brand with id 7 sends
    // its own name and `diff_account_id` 7, and one without an id sends the default name alone.
    const request = {
      ...(user && {
        email: user.email?.trim(),
        password: user.password,
        remember_me: toBit(user.rememberme),
      }),
      brand_name: id ? name : UserModel.DEFAULT_BRAND_NAME,
      device_info: device,
      device_token: this.#device.getUniqueID(),
      os: device.isIOS,
      ...(id && { diff_account_id: id }),
      ...extra,
    };
    this.#send({ request, callback, onError, end }, (request) => this.post(UserModel.LOGIN_REQUEST, request));
  };

  readonly restoreRememberMe = async (sessionId: string, callback: ReplyCallback): Promise<void> => {
    const end = this.state.globalState.begin();
    const { isIOS } = await this.#device.getInfo();
    const request = { session_id: sessionId, device_token: this.#device.getUniqueID(), os: isIOS };
    this.#send({ request, callback, end }, (request) =>
      this.hapiSet(UserModel.REMEMBERME_RESTORE_REQUEST, request),
    );
  };

  readonly ssoLogin = (): Observable<Reply> => {
    return this.hapiGet(UserModel.SSO_REQUEST, { brand_name: this.state.brand().name });
  };

  readonly clearRememberMe = (sessionId: string): Observable<Reply> => {
    return this.hapiSet(UserModel.REMEMBERME_CLEAR_REQUEST, {
      session_id: sessionId,
      device_token: this.#device.getUniqueID(),
    });
  };

  readonly logout = (): Observable<Reply> => {
    return this.post(UserModel.LOGOUT_REQUEST, { token: this.storage.getToken() }, true);
  };

  readonly signOut = async (): Promise<void> => {
    const end = this.state.globalState.begin();
    // Other requests may be refused before this one is answered.
    this.authentication.expectSessionEnd();
    try {
      // The loader is hidden whether the request succeeds or fails.
      await lastValueFrom(this.logout()).finally(end);
    } catch (error) {
      // A 401 means that the service no longer knows the session, so the user is signed out here
      // as after a success. After other errors the session goes on, and its end is no longer
      // expected.
      const hadEnded = error instanceof HttpErrorResponse && error.status === 401;
      if (hadEnded) return this.handleAfterLogout();
      this.authentication.expectSessionEnd(false);
      throw error;
    }
    await this.handleAfterLogout();
  };

  /**
   * Call this after the service has ended the session. Opens the sign-in page, and deletes the session's
   * data.
   */
  readonly handleAfterLogout = async (): Promise<void> => {
    this.authentication.expectSessionEnd();
    this.state.globalState.begin();
    // Loaded before the page is chosen. A failure is ignored, as it must not keep the session's
    // data from being deleted.
    await this.#loadRememberedUsers().catch(() => undefined);
    const page = this.authentication.isRememberUser() ? 'authentication-remembers' : 'authentication-login';
    try {
      await this.#nav.navigateRoot(`/${page}`);
    } finally {
      // Runs even if the navigation fails, so the data doesn't outlive the session.
      await this.authentication.handleLogout();
    }
  };

  async #loadRememberedUsers(): Promise<void> {
    const code = UserModel.REMEMBER_USERS_REQUEST;
    const reply = await lastValueFrom(this.hapiGet(code, { device_token: this.#device.getUniqueID() }));
    // The list stored earlier stays as it is if the reply has an error or no result.
    if (reply.error || !reply.result) return;
    const users = Object.entries(this.stripData<Record<string, object>>(reply, reply.message, {}));
    // The reply is keyed by account: `{ a1: { name: 'Ann' } }` is stored as a list with one user,
    // whose `key` is `a1`. The key comes last, so it replaces a `key` in the record.
    this.storage.setNativeStorage(
      code,
      users.map(([key, user]) => new RememberedUserModel({ ...user, key })),
    );
  }

  /** Only the latest sign-in counts: a late response to an earlier one must not open another account. */
  #send(
    { request, callback, onError, end }: SignIn,
    send: (request: ServerRecord) => Observable<Reply>,
  ): void {
    this.#dropSent?.();
    // Clears `#dropSent` before the callback runs. Otherwise a callback that signs in again would
    // cancel this answered request and call its `onError`.
    const finish = () => {
      this.#dropSent = undefined;
      end();
    };
    // Read only now, as the push registration may have finished while the device information was
    // loading.
    const { registrationId } = this.#push;
    const sent = send({ ...request, ...(registrationId && { push_token: registrationId }) })
      .pipe(throwIfEmpty())
      .subscribe({
        next: (reply) => {
          finish();
          callback(reply);
        },
        error: (error: unknown) => {
          finish();
          onError?.(error);
        },
      });
    // Unsubscribing triggers neither handler, so the loader and `onError` are dealt with here.
    // `onError` gets no error in this case.
    this.#dropSent = () => {
      sent.unsubscribe();
      end();
      onError?.();
    };
  }
}
