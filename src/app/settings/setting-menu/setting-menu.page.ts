/*
 * Builds the settings menu from the session state and refreshes that state on each visit.
 * `ngOnEnter` first shows what is already known, then starts several loads without waiting for
 * them, so a slow one doesn't hold up the others. Their results end up in signals, from which
 * `#pages` and then `entries` are computed again. The role decides part of the loading: clients
 * get their family, contact and settings, other users their SMS balance. The remaining methods are
 * actions, such as changing the photo or signing out.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  businessOutline,
  cardOutline,
  chatbubblesOutline,
  clipboardOutline,
  folderOpenOutline,
  helpBuoyOutline,
  logOutOutline,
  notificationsOutline,
  peopleOutline,
  personOutline,
  phonePortraitOutline,
  readerOutline,
  settingsOutline,
  swapHorizontalOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { MessageConstants } from '@core/constants/message.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { DeployComponent } from '@core/device/deploy/deploy.component';
import { LiveUpdate } from '@core/device/live-update';
import { SupportMessenger } from '@core/device/support-messenger';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { SettingService } from '@core/people/setting.service';
import { TrainerService } from '@core/people/trainer.service';
import { FileService } from '@core/photos/file.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { BrandModel } from '@core/session/brand.model';
import { Drafts } from '@core/session/drafts';
import type { ExtraAccount } from '@core/session/login-result';
import { SignInRequests } from '@core/session/sign-in-requests';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { UserService } from '@core/session/user.service';
import { BasePage } from '@core/page/base-page';
import { toBoolean } from '@core/records/base-model-helpers';
import { readWhole } from '@core/records/numbers';
import { profileState } from '@core/session/profile.state';
import { StateService } from '@core/state/state.service';
import { showTip } from '@core/ui/help-tip/help-tip.directive';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PersonHeadComponent } from '@core/ui/person-head/person-head.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { GatewayRequests } from '@app/gateways/gateway-requests';
import { ownFamilyList } from '../own-family';
import { FamilySwitchComponent } from './family-switch.component';
import { type MenuPage, menuPages } from './menu-pages';

// `menuPages` only holds the names of icons, so the images are registered here: `personOutline` is
// found as `person-outline`.
addIcons({
  businessOutline,
  cardOutline,
  chatbubblesOutline,
  clipboardOutline,
  folderOpenOutline,
  helpBuoyOutline,
  logOutOutline,
  notificationsOutline,
  peopleOutline,
  personOutline,
  phonePortraitOutline,
  readerOutline,
  settingsOutline,
  swapHorizontalOutline,
});

/** The signed-in user, with links to the settings, other accounts and signing out. */
@Component({
  selector: 'app-setting-menu',
  imports: [
    PlainDirective,
    FamilySwitchComponent,
    IonContent,
    IonIcon,
    MenuListComponent,
    PageHeaderComponent,
    PersonHeadComponent,
  ],
  templateUrl: './setting-menu.page.html',
  styleUrl: './setting-menu.page.css',
})
export default class SettingMenuPage extends BasePage {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #drafts = new Drafts('menu');
  readonly #files = inject(FileService);
  readonly #gateways = inject(GatewayRequests);
  readonly #signIn = inject(SignInRequests);
  readonly #messenger = inject(SupportMessenger);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #settings = inject(SettingService);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #trainers = inject(TrainerService);
  readonly #update = inject(LiveUpdate);
  readonly #users = inject(UserService);

  /**
   * Only the starting value, as `ngOnEnter` reads the role again.
   */
  protected readonly isClient = signal(this.#storage.isClientApp());
  /**
   * Starts as false, so the staff pages stay out of the menu until `#showRights` has run.
   */
  readonly #isSettingsStaff = signal(false);
  protected readonly hasUpdate = signal(false);
  protected readonly user = computed(() => this.#state.globalState.user());
  /** Null until loaded, and after switching to another business. It may load before the user does. */
  protected readonly smsBalance = linkedSignal<string | undefined, number | null>({
    source: () => this.user().user_id,
    // A balance loaded while the user ID was still undefined is kept when the ID becomes 7. A new
    // user object with the same ID keeps it too. A change from 7 to 8 matches neither case and
    // gives null, as does the first run, which has no `before`.
    computation: (user, before) =>
      before && [undefined, user].includes(before.source) ? before.value : null,
  });
  /**
   * A missing number is dropped before joining, so a single phone number appears without the
   * slash.
   */
  protected readonly phones = computed(() =>
    [this.user().phone1, this.user().phone2].filter(Boolean).join(' / '),
  );
  /**
   * Not filtered, unlike the list on the family page, because the switch also shows the signed-in
   * account.
   */
  protected readonly family = ownFamilyList();
  /**
   * The setting has no checked type, so anything other than an array counts as no extra accounts.
   */
  protected readonly extraAccounts = computed(() => {
    const accounts = this.#state.of(profileState).personal.setting()['extra_accounts_list'];
    return Array.isArray(accounts) ? (accounts as readonly ExtraAccount[]) : [];
  });
  /**
   * Some businesses ask for a payment method only when a client buys something. Until then, the page is
   * hidden.
   */
  readonly #isMethodHidden = signal(false);

  /**
   * Some sources say what is disabled or hidden. They are inverted here, because `menuPages`
   * expects positive facts. The values are read from signals, so data that arrives later updates
   * the menu without another call.
   */
  readonly #pages = computed(() => {
    const { clientSettings } = this.#state.globalState;
    const { contact, isPushNotifyDisabled, isSsoLoginEnabled } = this.#state.brand();
    return menuPages({
      isClient: this.isClient(),
      isSettingsStaff: this.#isSettingsStaff(),
      isInFamily: Boolean(this.user().parent_family_account_id),
      hasSingleSignOn: isSsoLoginEnabled,
      canStoreMethod: Boolean(this.user().payment_gateway) && !this.#isMethodHidden(),
      hasForm: toBoolean(clientSettings().quests_enabled),
      hasSharedItems: !toBoolean(clientSettings().hide_shared),
      hasPush: !isPushNotifyDisabled,
      hasContact: Boolean(contact?.length),
    });
  });

  /**
   * Only single pages have a `path`, which tells them apart from groups. A group keeps its label
   * and icon, and its pages become nested links. Help and Sign Out are added here because they run
   * a method of this page instead of opening a path.
   */
  protected readonly entries = computed<readonly MenuEntry[]>(() => {
    const leading = ({ label, icon, path }: MenuPage) => ({ label, icon, open: () => this.#goto(path) });
    return [
      ...this.#pages().map((page) =>
        'path' in page ? leading(page) : { ...page, entries: page.pages.map(leading) },
      ),
      {
        label: 'Help',
        icon: 'help-buoy-outline',
        isShown: this.#messenger.isAvailable && this.#isSettingsStaff(),
        isAction: true,
        open: () => this.#openHelp(),
      },
      { label: 'Sign Out', icon: 'log-out-outline', isAction: true, open: () => this.#signOut() },
    ];
  });

  /** The page stays in memory when switching accounts, so it reloads on each visit. */
  ngOnEnter(): void {
    const isClient = this.#storage.isClientApp();
    this.isClient.set(isClient);
    // Shows the rights known so far, so the menu needn't wait for `#loadUser`, which calls this
    // again after loading. `isClient` must be set first, because `#showRights` reads it.
    this.#showRights();
    const { previousRoute } = this.#state;
    // Only a tab is remembered as the place to go back to. When the user returns from a settings
    // page, the previous route is that page, and the tab remembered earlier is kept.
    if (previousRoute.startsWith('/tabs/')) this.#state.mainPreviousRoute = previousRoute;
    void this.#loadUser();
    // Fetched only when out of date, unlike the user above, who is loaded on each visit.
    if (this.#state.isStale(this.#state.of(profileState).personal)) void this.#users.getPersonal(isClient);
    if (isClient) {
      void this.family.enter();
      void this.#loadContact();
      void this.#users.getClientSettings();
    } else void this.#loadCredits();
    void this.#update.hasUpdate().then((hasUpdate) => this.hasUpdate.set(hasUpdate));
  }

  protected readonly back = (): void => {
    // The dashboard is used when no tab has been remembered yet.
    void this.#nav.navigateBack(this.#state.mainPreviousRoute || '/tabs/dashboard');
  };

  /** The user's rights or phone number may have changed since the last visit. */
  async #loadUser(): Promise<void> {
    // Awaited first, because the payment rule below reads the user that this loads. Without a
    // connection, no refresh is attempted.
    await (navigator.onLine ? this.#users.refreshUserLogined() : this.#users.getUserLogined());
    this.#showRights();
    const isForBuyers =
      this.isClient() &&
      this.#business.isIncludeDebitSuccess() &&
      toBoolean(this.user().disallow_register_payment_info_without_purchases);
    // The payment methods are requested only if the rule applies to this user, as `&&` stops at
    // false. A client under the rule who has stored a card or a bank account sees the page. Until
    // the answer arrives, the previous value stays.
    this.#isMethodHidden.set(isForBuyers && !(await this.#hasMethod()));
  }

  async #hasMethod(): Promise<boolean> {
    const { paymethod_data } = payloadOf<ServerRecord>(
      await lastValueFrom(this.#gateways.getClientPaymethods()),
    );
    // A client without payment data may have no `paymethod_data` at all. The empty object lets the
    // destructuring work, and the answer is then false.
    const { card_data, bank_account_data } = (paymethod_data ?? {}) as ServerRecord;
    return Boolean(card_data || bank_account_data);
  }

  #showRights(): void {
    // Clients are ruled out before the trainer's right is checked, so a client can't count as
    // settings staff.
    this.#isSettingsStaff.set(
      !this.isClient() && this.#business.trainerAllowed(TrainerConstants.SETTINGS_PERMISSION),
    );
  }

  /**
   * Keeps an unknown balance apart from an empty one: null stays null, and `showCredits` tries
   * again later, while an empty list ends as 0.
   */
  async #loadCredits(): Promise<void> {
    const balance = await this.#users.getSmsBalance();
    // The service sends a balance of 0 as an empty list.
    this.smsBalance.set(balance === null ? null : readWhole(String(balance)) || 0);
  }

  protected async showCredits(icon: HTMLElement): Promise<void> {
    // Tries once more if the balance is missing. If it is still null afterwards, no tip appears.
    // The check is for null and not for a falsy value, so a balance of 0 is shown.
    if (this.smsBalance() === null) await this.#loadCredits();
    if (this.smsBalance() !== null) showTip(icon, `${this.smsBalance()} SMS credits remaining`);
  }

  #goto(path: string): void {
    void this.#nav.navigateForward(path);
  }

  protected openExtraAccounts(): void {
    // The accounts travel in this shared state and not in the path, so it must be set before
    // navigating.
    this.#navParams.state = { extraAccounts: this.extraAccounts() };
    this.#goto('/authentication-extra-accounts');
  }

  protected changePhoto(): void {
    const { globalState } = this.#state;
    // Read once, so that the chosen action and the callback below use the same role, even if the
    // page's role changes while the action sheet is open.
    const isClient = this.isClient();
    const { SET_CLIENT_PROFILE_AVATAR, SET_TRAINER_PROFILE_AVATAR } = ImageUploadActions;
    void this.#files.openAvatarActionSheet(
      globalState.user().photo,
      isClient ? SET_CLIENT_PROFILE_AVATAR : SET_TRAINER_PROFILE_AVATAR,
      (photo, isSaved) => {
        // Runs whether or not the photo has been saved, so the page shows it either way. A new
        // model is needed because a signal doesn't notify its readers when it gets the same object
        // back. The steps after the check need a saved photo.
        globalState.user.update((user) => new UserModel({ ...user, photo }));
        if (!isSaved) return;
        void this.#users.refreshUserLogined();
        if (!isClient) void this.#trainers.updateTrainerLoginedInStorage(globalState.user());
      },
    );
  }

  async #openHelp(): Promise<void> {
    if (!this.#storage.getIntercomHashSaved()) await this.#users.loginIntercom();
    // Checked again, because the login above may not have produced a hash. Without one, the
    // messenger stays closed.
    if (this.#storage.getIntercomHashSaved()) await this.#messenger.open();
  }

  protected async update(): Promise<void> {
    // A tap outside the dialog doesn't close it.
    await this.#modal.show(DeployComponent, {}, { backdropDismiss: false });
  }

  async #signOut(): Promise<void> {
    // The warning about unsaved input is added only if there are drafts. It brings its own line
    // break, so the message needs no other change.
    const lost = this.#drafts.hasAny() ? "<br/>Anything you haven't saved will be lost." : '';
    const answer = await this.#alert.ask({
      header: 'Sign out confirmation',
      message: `Are you sure you want to sign out?${lost}`,
      yes: MessageConstants.OK_BTN,
      no: MessageConstants.CANCEL_BTN,
    });
    if (answer === 'yes') await this.#signIn.signOut();
  }

  async #loadContact(): Promise<void> {
    const { name = '', contact } = this.#state.brand();
    // Without a brand, the contact belongs to the business, which may have changed.
    if (name && contact) return;
    const reply = await lastValueFrom(this.#settings.getBusinessContact(name));
    const lines = this.#settings.stripData<readonly string[]>(reply);
    // An empty answer leaves the current contact in place. Otherwise a new brand object replaces
    // the old one, which makes `#pages` run again and show the contact page.
    if (lines.length) this.#state.brand.update((brand) => new BrandModel({ ...brand, contact: lines }));
  }
}
