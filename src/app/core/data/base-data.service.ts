import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import {
  EMPTY,
  type Observable,
  catchError,
  defer,
  finalize,
  lastValueFrom,
  mergeMap,
  of,
  tap,
  throwError,
} from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { MessageConstants } from '@core/constants/message.constants';
import { SESSIONLESS_CODES } from '@core/constants/sessionless-codes';
import { UserConstants } from '@core/constants/user.constants';
import { ToastService } from '@core/feedback/toast.service';
import { ClientSettingsModel } from '@core/people/client-settings.model';
import { isExpriedTime, now } from '@core/records/clock';
import { AuthenticationService } from '@core/session/authentication.service';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { environment } from '@environment';
import { outcome } from './outcome';
import { asRemoved } from './removed';
import { EMPTY_REPLY, type Reply, type ServerRecord, stripData } from './reply';

const HEADERS = { 'Content-Type': 'application/x-www-form-urlencoded' };

const SECOND = 1000;
/** How long to wait for a response. Changes get more time, as users repeat one that seems to have failed. */
const READ_TIMEOUT = 30 * SECOND;
const WRITE_TIMEOUT = 90 * SECOND;
const UPLOAD_TIMEOUT = 600 * SECOND;

/**
 * Reloaded after every refused read, unless the refused read is itself in this list: that would cause an endless
 * loop.
 */
const RELOADED_AFTER_REFUSAL: readonly string[] = [
  ClientSettingsModel.CLIENT_SETTINGS_CODE,
  UserConstants.USER_LOGINED_CODE,
];

/** The session that sent a request, and whether the response depends on that session. */
interface Sent {
  readonly token: string | null;
  readonly isPersonal: boolean;
}

/**
 * Sends all requests to the service, and caches reference lists on the device. Data services extend this
 * class. If the session has changed by the time a response arrives, the observable completes without a value
 * and without an error message, so that no data of one account reaches the next.
 */
export abstract class BaseDataService {
  protected readonly http = inject(HttpClient);
  protected readonly storage = inject(StorageService);
  protected readonly authentication = inject(AuthenticationService);
  protected readonly state = inject(StateService);
  protected readonly toast = inject(ToastService);

  /** Returns the cached payload of a data code while it is fresh, and otherwise requests it. */
  async getStorageData<T = unknown>(
    code: string,
    period: number | string = 0,
    params?: ServerRecord,
  ): Promise<T | null> {
    return (await this.readStorageData<T>(code, period, params)).payload;
  }

  /** Like `getStorageData`, with the time when the payload was cached, or 0 if it wasn't cached. */
  protected async readStorageData<T>(
    code: string,
    period: number | string,
    params?: ServerRecord,
  ): Promise<{ readonly payload: T | null; readonly stamp: number }> {
    // Read the time before the payload. If another window writes between the two, the payload is newer, never
    // older.
    const mark = await this.storage.getMark(code);
    const stamp = Math.max(0, mark);
    const isFresh =
      stamp !== 0 && (period === AppConstants.INFINITY_TIME_REFRESH || !isExpriedTime(stamp, Number(period)));
    const known = isFresh && (await this.storage.get<T>(code));
    if (known) return { payload: known, stamp };

    const isCurrent = this.storage.startLoad(code);
    const reply = await lastValueFrom(this.ask(code, params));
    if (reply.error) {
      this.toast.danger(outcome(reply).error || MessageConstants.SERVER_ERROR_MESSAGE);
      return { payload: await this.storage.get<T>(code), stamp: 0 };
    }
    if (!reply.result) return { payload: null, stamp: 0 };
    const payload = stripData<T>(reply);
    if (!isCurrent()) return { payload, stamp: 0 };
    const loaded = now();
    this.storage.keep(code, payload, loaded, mark);
    return { payload, stamp: loaded };
  }

  /** The request for data that will be cached. Subclasses can override it. */
  protected ask(code: string, params?: ServerRecord): Observable<Reply> {
    return this.hapiGet(code, params);
  }

  refreshStorageTime(code: string): Promise<void> {
    return this.storage.setLatestUpdateTime(code, 0);
  }

  stripData<T = unknown>(reply: Reply | null | undefined, key = reply?.message, fallback: unknown = []): T {
    return stripData<T>(reply, key, fallback);
  }

  hapiGet(code: string, params: ServerRecord = {}): Observable<Reply> {
    return this.#hapi('get', code, (token) => ({ ...params, token }));
  }

  hapiSet(code: string, record: object = {}, extra: ServerRecord = {}): Observable<Reply> {
    const body = (token: string | null) => ({ token, ...extra, [code]: record });
    return this.#hapi('set', code, body, isReading(record));
  }

  hapiDelete(code: string, id: unknown, extra: ServerRecord = {}): Observable<Reply> {
    return asRemoved(
      id,
      this.#hapi('delete', code, (token) => ({ token, delete_id: id, ...extra })),
    );
  }

  /** Uploads a file with the form's other fields. The token is sent in the form, never in the URL. */
  hapiUpload(code: string, form: FormData): Observable<Reply> {
    return this.#guard((token) => {
      // The token comes first, as the service checks it before it reads the file.
      const body = new FormData();
      body.set('token', token ?? '');
      for (const [name, value] of form) body.append(name, value);
      const options = { timeout: UPLOAD_TIMEOUT };
      return this.http
        .post<Reply>(this.#url(`/data/set/${code}/`), body, options)
        .pipe(tap<Reply>(requireContent));
    });
  }

  /** Sends a plain GET request to a full URL outside the data protocol. */
  get<T = unknown>(address: string): Observable<T> {
    const options = { headers: HEADERS, timeout: READ_TIMEOUT };
    return this.#guard(() => this.http.get<T>(encodeURI(address), options), true);
  }

  post(path: string, body: object, canBeEmpty = false): Observable<Reply> {
    return this.#guard(() => this.#send(path, body, READ_TIMEOUT, canBeEmpty));
  }

  #hapi(
    verb: string,
    code: string,
    body: (token: string | null) => ServerRecord,
    isRead = verb === 'get',
  ): Observable<Reply> {
    const path = `/data/${verb}/${code}/`;
    const isSessionless = SESSIONLESS_CODES.includes(code);
    if (isRead) {
      const markRefusal = ({ error }: Reply) => {
        // Visitors have no permissions to reload, and requesting them would open the login page.
        if (error && !isSessionless && !RELOADED_AFTER_REFUSAL.includes(code))
          this.state.globalState.latestRefusedReadTime.set(now());
      };
      const send = (token: string | null) => this.#send(path, body(token), READ_TIMEOUT);
      return this.#guard(send, isSessionless).pipe(tap(markRefusal));
    }
    // Even a request that failed or timed out may have changed something.
    const markChange = () => this.state.globalState.latestChangeTime.set(now());
    return this.#guard(
      (token) => this.#send(path, body(token), WRITE_TIMEOUT).pipe(finalize(markChange)),
      isSessionless,
    );
  }

  #send(path: string, body: object, timeout: number, canBeEmpty = false): Observable<Reply> {
    const options = { headers: HEADERS, timeout };
    const reply = this.http.post<Reply>(this.#url(path), JSON.stringify(body), options);
    return canBeEmpty ? reply : reply.pipe(tap<Reply>(requireContent));
  }

  #url(path: string): string {
    return encodeURI(environment.API_URL + path);
  }

  #guard<T>(send: (token: string | null) => Observable<T>, isSessionless = false): Observable<T> {
    return defer(() => {
      const token = this.storage.getToken();
      const sent: Sent = { token, isPersonal: !isSessionless && token !== null };
      return send(token).pipe(
        mergeMap((reply) => this.#onReply(reply, sent)),
        catchError((error: unknown) => this.#onError(error, sent)),
      );
    });
  }

  #onReply<T>(reply: T, sent: Sent): Observable<T> {
    if (this.#isOver(sent)) return EMPTY;
    const { error, error_code } = (reply ?? {}) as Reply;
    if (!error || error_code !== 403) return of(reply);
    void this.authentication.endSession(sent.token);
    return of(EMPTY_REPLY as T);
  }

  #onError(error: unknown, sent: Sent): Observable<never> {
    if (this.#isOver(sent)) return EMPTY;
    if (error instanceof HttpErrorResponse && error.status === 401)
      void this.authentication.endSession(sent.token);
    else this.toast.danger(MessageConstants.SERVER_ERROR_MESSAGE);
    return throwError(() => error);
  }

  #isOver(sent: Sent): boolean {
    return sent.isPersonal && sent.token !== this.storage.getToken();
  }
}

/** Some data can only be read by a write request with the action or mode "get". */
function isReading(record: object): boolean {
  const { action, mode } = record as ServerRecord;
  return action === 'get' || mode === 'get';
}

/** A failing service can send an empty response with a success status. */
function requireContent(reply: unknown): void {
  if (!reply || typeof reply !== 'object')
    throw new HttpErrorResponse({ error: reply, statusText: 'No content' });
}
