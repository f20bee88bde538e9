import { Injectable, inject } from '@angular/core';
import { type Observable, filter, lastValueFrom, map, switchMap } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { ClientSettingsModel } from '@core/people/client-settings.model';
import { toPhotoUrl } from '@core/records/base-model-helpers';
import { now, phoneZone } from '@core/records/clock';
import { compare } from '@core/records/objects';
import { profileState } from '@core/session/profile.state';
import { BrandLoader } from './brand-loader';
import type { ClientSignupDataModel } from './client-signup-data.model';
import { PersonalInfoModel } from './personal-info.model';
import { SessionStart } from './session-start';
import { SignInRequests } from './sign-in-requests';
import { UserModel } from './user.model';

export interface Country {
  readonly id: string;
  readonly name: string;
  readonly iso_code: string;
  readonly phone_code: string;
  readonly currency: string;
}

/** A business that a client can sign up for. */
export interface FoundBusiness {
  readonly id: string;
  readonly business: string;
  readonly photo: string;
  /** Shown in the avatar if there is no logo. */
  readonly first: string;
}

interface FoundRow {
  readonly id: string;
  readonly business_name?: string | null;
  readonly business_logo?: string | null;
}

const isAnswer = (reply: Reply): boolean => Boolean(reply.result) && !reply.error;

/**
 * Loads and saves the signed-in user's account. Pages also use it for signing in and out, which is
 * implemented in `SignInRequests` and `SessionStart`.
 */
@Injectable({ providedIn: 'root' })
export class UserService extends BaseDataService {
  readonly #signIn = inject(SignInRequests);
  readonly #start = inject(SessionStart);

  readonly getBrandData = inject(BrandLoader).getBrandData;
  readonly login = this.#signIn.login;
  readonly restoreRememberMe = this.#signIn.restoreRememberMe;
  readonly clearRememberMe = this.#signIn.clearRememberMe;
  readonly ssoLogin = this.#signIn.ssoLogin;
  readonly logout = this.#signIn.logout;
  readonly handleAfterLogout = this.#signIn.handleAfterLogout;
  readonly handleAfterLogin = this.#start.handleAfterLogin;
  readonly onClientForceQuestionsFilling = this.#start.onClientForceQuestionsFilling;
  readonly loginIntercom = this.#start.loginIntercom;
  readonly getIntercomHash = this.#start.getIntercomHash;

  /** Returns the signed-in user, at most a few minutes old. */
  async getUserLogined(): Promise<UserModel> {
    const token = this.storage.getToken();
    const data = await this.getStorageData<object>(
      UserModel.USER_LOGINED_CODE,
      UserModel.USER_LOGINED_REFRESH,
    );
    const current = this.state.globalState.user();
    // If the session ended during the request, its data must not be stored again.
    if (!new UserModel(data ?? {}).id || token !== this.storage.getToken()) return current;
    const user = new UserModel({ ...data, is_client: this.storage.isClientApp() });
    this.#start.showUser(new UserModel({ ...current, ...user }));
    this.storage.setUser(user);
    return user;
  }

  async refreshUserLogined(): Promise<void> {
    await this.refreshStorageTime(UserModel.USER_LOGINED_CODE);
    await this.getUserLogined();
  }

  /** Loads the client area settings into the state, and returns them as sent by the service. */
  async getClientSettings(): Promise<object> {
    const { CLIENT_SETTINGS_CODE, CLIENT_SETTINGS_REFRESH } = ClientSettingsModel;
    const data = await this.getStorageData<{ mywebsite?: object }>(
      CLIENT_SETTINGS_CODE,
      CLIENT_SETTINGS_REFRESH,
    );
    const { clientSettings } = this.state.globalState;
    // Without a response, keep the previous settings, so that hidden pages stay hidden.
    if (!data?.mywebsite) return clientSettings();
    clientSettings.set(new ClientSettingsModel(data.mywebsite));
    return data.mywebsite;
  }

  async refreshClientSettings(): Promise<object> {
    await this.refreshStorageTime(ClientSettingsModel.CLIENT_SETTINGS_CODE);
    return this.getClientSettings();
  }

  /** Loads the user's profile, and updates the signed-in user with it. */
  async getPersonal(isClient: boolean): Promise<void> {
    const code = isClient ? UserModel.GET_CLIENT_PROFILE_REQUEST : UserModel.GET_USER_PROFILE_REQUEST;
    const reply = await lastValueFrom(this.hapiGet(code));
    if (!isAnswer(reply)) return;
    const profile = this.stripData<ServerRecord>(reply, reply.message, {});
    const { personal } = this.state.of(profileState);
    personal.setting.set(profile);
    personal.lastestUpdateTime.set(now());
    const user = new UserModel({ ...this.state.globalState.user(), ...(profile['personal'] as object) });
    this.state.globalState.user.set(user);
    this.storage.setUser(user);
  }

  updateUserAccountSettings(record: object): Observable<Reply> {
    return this.hapiSet(UserModel.UPDATE_USER_PROFILE_REQUEST, record);
  }

  updateEmail(email: string, password: string): Observable<Reply> {
    const record = { change_email: { email, old_password: password } };
    return this.hapiSet(UserModel.UPDATE_USER_PROFILE_REQUEST, record);
  }

  updateClientAccountSettings(record: object): Observable<Reply> {
    return this.hapiSet(UserModel.UPDATE_CLIENT_ACCOUNT_SETTINGS_REQUEST, { personal: record });
  }

  updateUserPersonalSettings(password: object): Observable<Reply> {
    return this.hapiSet(UserModel.UPDATE_USER_PROFILE_REQUEST, { new_password: password });
  }

  updateClientPersonalSettings(password: object): Observable<Reply> {
    return this.hapiSet(UserModel.UPDATE_CLIENT_PERSONAL_SETTINGS_REQUEST, { new_password: password });
  }

  /**
   * Completes without a value if the read was refused, as an empty record could be saved over the stored one.
   */
  getMyPersonalInfo(): Observable<PersonalInfoModel> {
    return this.hapiGet(PersonalInfoModel.GET_ENDPOINT).pipe(
      filter(isAnswer),
      map((reply) => new PersonalInfoModel(this.stripData<object>(reply, reply.message, {}))),
    );
  }

  updateMyPersonalInfo(record: PersonalInfoModel): Observable<Reply> {
    return this.hapiSet(PersonalInfoModel.SAVE_ENDPOINT, record);
  }

  register(record: { readonly password?: string }): Observable<Reply> {
    return this.hapiSet(UserModel.REGISTER_REQUEST, {
      ...record,
      password_confirm: record.password,
      timezone: phoneZone(),
    });
  }

  resetPassword(record: object): Observable<Reply> {
    return this.hapiSet(UserModel.RESET_PASSWORD_REQUEST, record);
  }

  getClientArea(name: string): Observable<Reply> {
    return this.hapiGet(UserModel.GET_CLIENT_AREA_REQUEST, { client_area: name });
  }

  /**
   * Finds businesses by their name or by the name of their client area. With `showsMessageIfNone`, the user sees
   * a message if there are none, and the observable completes without a value.
   */
  getSignupClientDetails(
    name: string,
    isClientArea: boolean,
    showsMessageIfNone = false,
  ): Observable<readonly FoundBusiness[]> {
    const searched = name.replaceAll('\u2019', "'");
    const params = isClientArea ? { client_area_sub: searched } : { trainer_business_name: searched };
    return this.hapiGet(UserModel.SIGNUP_CLIENT_DETAILS_REQUEST, params).pipe(
      map((reply) => toBusinesses(rowsOf(reply))),
      filter((businesses) => {
        if (businesses.length || !showsMessageIfNone) return true;
        const kind = isClientArea ? 'Client Area' : 'business name';
        this.toast.danger(
          `No business has been found with the ${kind} you entered.<br>Please try again or contact your Trainer`,
        );
        return false;
      }),
    );
  }

  /** Throws a `RefusedRead` if the business takes no new clients. */
  getSignupClientData(businessId: string): Observable<ClientSignupDataModel | undefined> {
    return this.hapiGet(UserModel.SIGNUP_CLIENT_DATA_REQUEST, { pt_id: businessId }).pipe(
      map((reply) => payloadOf<object | null>(reply)),
      switchMap(async (data) => {
        if (!data) return undefined;
        // Load this separately, as it includes the code for client forms, which isn't needed to sign in.
        const { ClientSignupDataModel } = await import('./client-signup-data.model');
        return new ClientSignupDataModel(data);
      }),
    );
  }

  signUpClient(record: object): Observable<Reply> {
    return this.hapiSet(UserModel.SIGNUP_CLIENT_REQUEST, record);
  }

  getUnreadMessage(): Observable<number> {
    return this.hapiGet(UserModel.GET_UNREAD_MESSAGING_REQUEST).pipe(
      map((reply) => Number(payloadOf(reply)) || 0),
    );
  }

  /** The response is cached, whatever address is requested next. */
  getCountryByIp(ip?: string): Promise<{ readonly country_id?: string } | null> {
    return this.getStorageData(UserModel.GET_COUNTRY_IP_CODE, UserModel.GET_COUNTRY_IP_CODE_TIME_REFRESH, {
      ip,
    });
  }

  getSignUpCurrencies(): Promise<Readonly<Record<string, string>> | null> {
    return this.getStorageData(UserModel.SIGNUP_CURRENCY_CODE, UserModel.SIGNUP_CURRENCY_TIME_REFRESH);
  }

  /** Adds the names of the currencies, as the service only returns their symbols. */
  async getSignUpCurrencyData(): Promise<readonly { readonly id: string; readonly name: string }[]> {
    const currencies = (await this.getSignUpCurrencies()) ?? {};
    const names = new Intl.DisplayNames('en', { type: 'currency', fallback: 'none' });
    return Object.entries(currencies).map(([id, sign]) => ({ id, name: `${id} - ${names.of(id) ?? sign}` }));
  }

  getCountryData(): Promise<readonly Country[] | null> {
    return this.getStorageData(UserModel.COUNTRY_CODE, UserModel.COUNTRY_TIME_REFRESH);
  }

  /** The names of states, by country id. */
  getStateData(): Promise<Readonly<Record<string, readonly string[]>> | null> {
    return this.getStorageData(UserModel.STATE_CODE, UserModel.STATE_TIME_REFRESH);
  }

  getSmsBalance(): Promise<number | null> {
    return this.getStorageData(UserModel.SMS_BALANCES_CODE, UserModel.SMS_BALANCES_REFRESH);
  }
}

function toBusinesses(rows: unknown): readonly FoundBusiness[] {
  if (!Array.isArray(rows)) return [];
  return (rows as readonly FoundRow[])
    .map(({ id, business_name, business_logo }) => ({
      id,
      business: business_name ?? '',
      photo: toPhotoUrl(business_logo),
      first: TrainerConstants.NO_ASSIGNED_TRAINER.sign,
    }))
    .sort((a, b) => compare(a.business, b.business));
}
