import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AppConstants } from '@core/constants/app.constants';
import { UserConstants } from '@core/constants/user.constants';
import { SupportMessenger } from '@core/device/support-messenger';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { draftsOfOthers } from './drafts';
import { StorageService } from './storage.service';

export const SESSION_ENDED = 'Login session has expired. Please log in again.';
const RESET_DELAY = 1000;

/** Data of the device and of returning users, which is kept after the session. */
const KEPT_KEYS = [
  AppConstants.DEVICE_INFO,
  AppConstants.DEVICE_UNIQUE_ID,
  AppConstants.DATABASE_KEY,
  AppConstants.BRAND_KEY,
  AppConstants.TRAINER_FILTER_UPCOMING_KEY,
  AppConstants.TRAINER_FILTER_PAST_KEY,
  AppConstants.TRAINER_FILTER_CALENDAR_KEY,
  AppConstants.CALENDAR_SUNDAY_FIRST_KEY,
  AppConstants.CLIENT_FILTER_CLASSESS_KEY,
  AppConstants.CLIENT_CLASSESS_TAB_KEY,
  UserConstants.REMEMBER_USERS_REQUEST,
];

/** When a session ends by itself, drafts are kept too. Signing out deletes the user's drafts. */
export const KEPT_WITH_DRAFTS = [...KEPT_KEYS, AppConstants.DRAFTS_KEY];

/** Whether a user is signed in on this device, and how their session ends. */
@Injectable({ providedIn: 'root' })
export class AuthenticationService {
  readonly #storage = inject(StorageService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #messenger = inject(SupportMessenger);
  readonly #nav = inject(NavController);
  /**
   * Continues in the account that the user signed in with, or the master account. Set by `SessionStart`, as it uses
   * this service.
   */
  leaveFamilyMember?: () => unknown;
  #endedToken: string | null = null;
  #waitingReset?: ReturnType<typeof setTimeout>;

  isUserLogined(): boolean {
    return Boolean(this.#storage.getToken());
  }

  /** Whether the user needs to sign in, even if the old session's data is still being deleted. */
  hasEnded(): boolean {
    const token = this.#storage.getToken();
    return !token || token === this.#endedToken;
  }

  isRememberUser(): boolean {
    const accounts = this.#storage.getNativeStorage<unknown[]>(UserConstants.REMEMBER_USERS_REQUEST);
    return Array.isArray(accounts) && accounts.length > 0;
  }

  /**
   * Call this if the service no longer accepts a session. It only acts once, however many requests report it.
   */
  async endSession(token: string | null): Promise<void> {
    if (token !== this.#storage.getToken() || (token && token === this.#endedToken)) return;
    this.#endedToken = token;
    this.#state.sessionEnds.next();
    const leaveMember = this.#storage.getUser().parent_family_account_id && this.leaveFamilyMember;
    if (!leaveMember) this.#toast.danger(SESSION_ENDED);
    try {
      await this.#nav.navigateRoot('/authentication-login', { animated: false });
    } finally {
      if (token === this.#storage.getToken()) {
        if (leaveMember) leaveMember();
        else {
          this.#state.globalState.begin();
          await this.handleLogout(KEPT_WITH_DRAFTS);
        }
      }
    }
  }

  /** Call this after signing out, so that refused requests don't show "Login session has expired". */
  expectSessionEnd(isExpected = true): void {
    this.#endedToken = isExpected ? this.#storage.getToken() : null;
  }

  /**
   * Deletes the session's data from the device. One second later the state is reset, which also hides the
   * loader.
   */
  async handleLogout(keys: readonly string[] = KEPT_KEYS): Promise<void> {
    await this.#leaveMessenger();
    const kept = new Map<string, unknown>([[AppConstants.DRAFTS_KEY, draftsOfOthers(this.#storage)]]);
    for (const key of keys) kept.set(key, this.#storage.getNativeStorage(key));
    const cleared = this.#storage.clear();
    this.#storage.clearNativeStorage();
    for (const [key, value] of kept) this.#storage.setNativeStorage(key, value);
    await cleared.catch((error: unknown) => {
      console.error('The database cannot be cleared', error);
      this.#storage.ignoreDatabase();
    });
    clearTimeout(this.#waitingReset);
    this.#waitingReset = setTimeout(() => this.finishLogout(), RESET_DELAY);
  }

  /** Runs a pending reset now, so that it can't delete data of the next session. */
  finishLogout(): void {
    if (this.#waitingReset === undefined) return;
    clearTimeout(this.#waitingReset);
    this.#waitingReset = undefined;
    this.#state.initialState(true);
  }

  async #leaveMessenger(): Promise<void> {
    const device = this.#storage.getNativeStorage<{ isWebView?: boolean }>(AppConstants.DEVICE_INFO);
    if (device?.isWebView || this.#storage.isClientApp()) return;
    await this.#messenger.logout().catch((error: unknown) => console.error('Support messenger', error));
  }
}
