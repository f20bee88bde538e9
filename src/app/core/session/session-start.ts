import { Injectable, Injector, inject, signal } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { lastValueFrom } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { outcome } from '@core/data/outcome';
import type { ServerRecord } from '@core/data/reply';
import { DeviceService } from '@core/device/device.service';
import { SupportMessenger } from '@core/device/support-messenger';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { untilPageIsClear } from '@core/feedback/overlays';
import { setZone } from '@core/records/clock';
import { markup } from '@core/records/markup';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { KEPT_WITH_DRAFTS, SESSION_ENDED } from './authentication.service';
import type {
  OtherBusinessAccount,
  AccountOfAnyKind,
  AdditionalTrainer,
  ExtraAccount,
  FamilyMember,
  LoginResult,
} from './login-result';
import { SignInRequests } from './sign-in-requests';
import { UserModel } from './user.model';
import type { UserSignInModel } from './user-sign-in.model';

const LOGIN_CHANGED = 'The login information for this account has changed, please manually log in again';

const CLIENT_LANDINGS = new Map([
  ['Bookings', '/tabs/bookings'],
  ['Finances', '/tabs/payments'],
  ['Assessments', '/my-assessments'],
  ['Training', '/tabs/more'],
  ['Store', '/tabs/stores'],
  ['Shared', '/shared-documents'],
]);

/**
 * Handles what happens after signing in: choosing one of several accounts, or starting the session and
 * opening the first page.
 */
@Injectable({ providedIn: 'root' })
export class SessionStart extends BaseDataService {
  readonly #device = inject(DeviceService);
  readonly #loader = inject(LoaderService);
  readonly #navParams = inject(NavParamsService);
  readonly #messenger = inject(SupportMessenger);
  readonly #injector = inject(Injector);
  readonly #nav = inject(NavController);
  readonly #signIn = inject(SignInRequests);
  /** The page that the next client sees after signing in, e.g. if they opened a link while signed out. */
  readonly wantedPage = signal<string | null>(null);
  /**
   * The session in which the client was already asked to complete the client form, as they are only asked
   * once.
   */
  #checkedToken: string | null = null;

  constructor() {
    super();
    this.authentication.leaveFamilyMember = () => {
      const { first, person, parent_family_account_id: master } = this.storage.getUser();
      // Such as "client/17/".
      const signInPerson = this.storage.getSignInAccount();
      const [, signInId] = signInPerson.split('/');
      return this.switchAccount(
        { signin_with_client_id: signInPerson === person ? master : signInId },
        markup`${first}'s account can no longer be used. You've been switched to another account in your family.`,
      );
    };
  }

  /**
   * If there are several accounts, opens a page to choose one. That needs the credentials, to sign in again
   * with the choice, so without them only a session is accepted.
   */
  readonly handleAfterLogin = async (
    result?: LoginResult | null,
    user?: UserSignInModel | null,
    isSignUp = false,
  ): Promise<void> => {
    if (!result) return;
    if (user) {
      if (result.extra_pts) return this.handleExtraPtsLogin(user, result.extra_pts);
      if (result.additional_trainers)
        return this.handleAdditionalTrainersLogin(user, result.additional_trainers);
      if (result.multiple_users) return this.handleMultiAccountsLogin(user, result.multiple_users);
      if (result.family_clients)
        return this.handleFamilyAccountsLogin(user, result.family_clients, result.family_email);
      if (result.available_accounts)
        return this.handleDiffirentAccountsLogin(user, result.available_accounts);
    }
    if (result.token && result.user && result.module) return this.#startSession(result, isSignUp);

    await this.authentication.handleLogout(KEPT_WITH_DRAFTS);
    // The app tried to switch by itself, so the user only needs to know why they have to sign in.
    this.toast.danger(result.notice ? SESSION_ENDED : LOGIN_CHANGED);
    await this.#nav.navigateRoot('/authentication-login');
  };

  handleSaveToken(module: string, user: UserModel, token: string): void {
    this.authentication.finishLogout();
    const isClient = module === UserModel.CLIENT_MODULE;
    const signedIn = new UserModel({ ...user, is_client: isClient });
    this.showUser(signedIn);
    this.storage.setModule(module);
    this.storage.setToken(token);
    this.storage.setUser(signedIn);
    void this.onRegiterIntercomPush(isClient);
    void this.loginIntercom();
  }

  async handleClientLogin(user: UserModel, isSignUp = false): Promise<void> {
    const landing = isSignUp ? user.redirect_after_signup : user.redirect_after_login;
    const wanted = this.wantedPage();
    this.wantedPage.set(null);
    await this.#openFirstPage(wanted ?? this.getClientRedirect(landing));
    if (!isSignUp) await this.onClientForceQuestionsFilling();
  }

  getClientRedirect(landing?: string | null): string {
    return CLIENT_LANDINGS.get(landing ?? '') ?? '/tabs/dashboard';
  }

  handleExtraPtsLogin(user: UserSignInModel, extraPts: readonly ExtraAccount[]): Promise<void> {
    return this.#choose('authentication-extra-trainers', { user, extraPts });
  }

  handleAdditionalTrainersLogin(
    user: UserSignInModel,
    additionalTrainers: readonly AdditionalTrainer[],
  ): Promise<void> {
    return this.#choose('authentication-\u0008additional-trainers', { user, additionalTrainers });
  }

  handleMultiAccountsLogin(user: UserSignInModel, accounts: readonly AccountOfAnyKind[]): Promise<void> {
    return this.#choose('authentication-multi-accounts', { user, accounts });
  }

  handleFamilyAccountsLogin(
    user: UserSignInModel,
    familyAccounts: readonly FamilyMember[],
    familyEmail?: string,
  ): Promise<void> {
    const state = { ...this.#navParams.state, user, familyAccounts, familyEmail };
    return this.#choose('authentication-family-accounts', state);
  }

  handleDiffirentAccountsLogin(
    user: UserSignInModel,
    accounts: readonly OtherBusinessAccount[],
  ): Promise<void> {
    const ids = accounts.map(({ account_id }) => account_id);
    const diffAccounts = accounts.filter(({ account_id }, index) => ids.indexOf(account_id) === index);
    return this.#choose('authentication-diffirent-accounts', {
      ...this.#navParams.state,
      user,
      diffAccounts,
    });
  }

  /**
   * Signs in to another account of the same person. The old session proves who they are and ends in the
   * process, but is kept on the device until the response arrives.
   */
  async switchAccount(account: ServerRecord, notice?: string): Promise<void> {
    const token = this.storage.getToken();
    this.authentication.expectSessionEnd();
    await this.#signIn.login(
      async (reply) => {
        const { SWITCHING_KEY, SIGN_IN_ACCOUNT_KEY } = AppConstants;
        // Tells other windows to wait for the new session.
        this.storage.setNativeStorage(SWITCHING_KEY, true);
        this.storage.setNativeStorage(SIGN_IN_ACCOUNT_KEY, this.storage.getSignInAccount());
        await this.authentication.handleLogout([...KEPT_WITH_DRAFTS, SWITCHING_KEY, SIGN_IN_ACCOUNT_KEY]);
        this.authentication.finishLogout();
        this.storage.clearNativeStorage(AppConstants.SWITCHING_KEY);
        await this.handleAfterLogin({ ...(reply.result as LoginResult), reload: true, notice });
      },
      null,
      // The other account belongs to the old session's business, not to the app's brand.
      {
        reload: true,
        ...account,
        token,
        brand_name: UserModel.DEFAULT_BRAND_NAME,
        diff_account_id: undefined,
      },
      () => this.authentication.expectSessionEnd(false),
    );
  }

  /** Asks a client to complete the business's client form, if it is required. */
  readonly onClientForceQuestionsFilling = async (): Promise<void> => {
    const token = this.storage.getToken();
    if (!this.storage.isClientApp() || !this.state.globalState.user().id || token === this.#checkedToken)
      return;
    if (this.storage.getNativeStorage(AppConstants.CLIENT_FORCE_QUESTIONS_FILLED_KEY)) return;
    this.#checkedToken = token;
    const reply = await lastValueFrom(this.hapiGet(UserModel.GET_CLIENT_FORCE_QUESTIONS_FILLING));
    if (outcome(reply).done) await this.openClientQuestions();
  };

  /** Opens the client form after the user has finished other forms and questions. */
  async openClientQuestions(): Promise<void> {
    const token = this.storage.getToken();
    const { ClientQuestions } = await import('@core/people/client-questions/client-questions.component');
    await untilPageIsClear();
    if (this.storage.getToken() !== token) return;
    const master = this.state.globalState.user().parent_family_account_id;
    const switchToMaster = async () => {
      await this.switchAccount({ signin_with_client_id: master });
      // If there was no response, the client is still signed in.
      if (this.storage.getToken() === token) await this.openClientQuestions();
    };
    await this.#injector.get(ModalService).show(ClientQuestions, {
      signOut: this.#signIn.signOut,
      ...(master && { switchToMaster }),
    });
  }

  async onRegiterIntercomPush(isClient: boolean): Promise<void> {
    const { isIOS } = await this.#device.getInfo();
    if (!isClient && isIOS) await this.#messenger.registerForPush();
  }

  /** Signs the user in to the support chat. Clients don't have one. */
  readonly loginIntercom = async (): Promise<void> => {
    const { is_client, trainer_id, user_id, email } = this.storage.getUser();
    if (is_client || !email) return;
    const reply = await lastValueFrom(this.getIntercomHash());
    const { hash } = this.stripData<{ hash?: string }>(reply, reply.message, {});
    if (!hash) return;
    this.storage.setIntercomHashSaved(true);
    this.storage.setUserIntercom(email);
    await this.#messenger.register({ email, userId: trainer_id ? `t${trainer_id}` : `${user_id}` }, hash);
  };

  readonly getIntercomHash = () => {
    return this.hapiGet(UserModel.GET_INTERCOM_HASH_REQUEST);
  };

  async #startSession(
    { token, user, module, reload, notice }: LoginResult,
    isSignUp: boolean,
  ): Promise<void> {
    const signedIn = new UserModel(user);
    if (notice) this.toast.info(notice);
    else if (signedIn.business_name) this.toast.info(markup`Signed in to ${signedIn.business_name}`);
    // Another user may still be signed in, and none of their data may remain.
    if (this.storage.getToken()) await this.authentication.handleLogout();
    this.handleSaveToken(module as string, signedIn, token as string);
    // Clear the navigation state, as it contains the password while an account is being chosen. Keep the
    // event of a tapped notification, which opens next.
    const { eventId } = this.#navParams.state ?? {};
    this.#navParams.state = eventId ? { eventId } : null;
    if (eventId) this.wantedPage.set('/tabs/bookings/my-booking');
    if (module === UserModel.CLIENT_MODULE) return this.handleClientLogin(signedIn, isSignUp);
    this.wantedPage.set(null);
    await this.#openFirstPage(reload && !eventId ? '/setting-menu' : '/tabs/dashboard/upcoming');
  }

  /**
   * Replaces the sign-in page, so that the user can't go back to it. Reloads a page that is already open, as it may show
   * the data of another family member.
   */
  #openFirstPage(page: string): Promise<void> {
    return this.#waitFor(this.#nav.navigateRoot(page, { replaceUrl: true, onSameUrlNavigation: 'reload' }));
  }

  showUser(user: UserModel): void {
    const { globalState } = this.state;
    globalState.user.set(user);
    globalState.currencySign.set(user.currency_sign);
    if (user.date_format) globalState.dateFormat.set(user.date_format);
    setZone(user.timezone, user.is_client);
  }

  async #choose(page: string, state: Readonly<Record<string, unknown>>): Promise<void> {
    const { eventId } = this.#navParams.state ?? {};
    this.#navParams.state = { ...state, ...(eventId !== undefined && { eventId }) };
    await this.#waitFor(this.#nav.navigateForward(`/${page}`));
  }

  /** Shows the loader until the next page has loaded, so that the user can't sign in twice. */
  async #waitFor(navigation: Promise<unknown>): Promise<void> {
    await this.#loader.during(() => navigation);
  }
}
