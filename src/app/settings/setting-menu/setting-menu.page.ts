import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  businessOutline,
  cardOutline,
  chatbubblesOutline,
  documentTextOutline,
  folderOpenOutline,
  globeOutline,
  helpBuoyOutline,
  logOutOutline,
  notificationsOutline,
  personOutline,
  readerOutline,
  receiptOutline,
  settingsOutline,
  swapHorizontalOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { MessageConstants } from '@core/constants/message.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { EMPTY_REPLY } from '@core/data/reply';
import { DeployComponent } from '@core/device/deploy/deploy.component';
import { LiveUpdate } from '@core/device/live-update';
import { SupportMessenger } from '@core/device/support-messenger';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { SettingService } from '@core/people/setting.service';
import { TrainerService } from '@core/people/trainer.service';
import { FileService } from '@core/photos/file.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { BrandModel } from '@core/session/brand.model';
import type { ExtraAccount } from '@core/session/login-result';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { UserService } from '@core/session/user.service';
import { BasePage } from '@core/page/base-page';
import { toBoolean } from '@core/records/base-model-helpers';
import { profileState } from '@core/session/profile.state';
import { StateService } from '@core/state/state.service';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PhotoControlComponent } from '@core/ui/photo-control/photo-control.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { isDashboardRoute } from '@core/utilities/routes';
import { FamilySwitchComponent } from './family-switch.component';

addIcons({
  businessOutline,
  cardOutline,
  chatbubblesOutline,
  documentTextOutline,
  folderOpenOutline,
  globeOutline,
  helpBuoyOutline,
  logOutOutline,
  notificationsOutline,
  personOutline,
  readerOutline,
  receiptOutline,
  settingsOutline,
  swapHorizontalOutline,
});

/** Who is signed in, and the way to their other accounts and out. */
@Component({
  selector: 'app-setting-menu',
  imports: [
    PlainDirective,
    FamilySwitchComponent,
    IonContent,
    IonIcon,
    MenuListComponent,
    PageHeaderComponent,
    PhotoControlComponent,
  ],
  templateUrl: './setting-menu.page.html',
  styleUrl: './setting-menu.page.css',
})
export default class SettingMenuPage extends BasePage {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #files = inject(FileService);
  readonly #loader = inject(LoaderService);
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

  protected readonly isClientApp = signal(false);
  /** Who may change what holds for the whole business. */
  protected readonly isShowSetting = signal(false);
  protected readonly hasUpdate = signal(false);
  protected readonly user = computed(() => this.#state.globalState.user());
  protected readonly hasContact = computed(
    () => this.isClientApp() && Boolean(this.#state.brand().contact?.length),
  );
  /** In a family the main account pays. */
  protected readonly hasPaymentMethod = computed(
    () => Boolean(this.user().payment_gateway) && !this.user().parent_family_account_id,
  );
  protected readonly extraAccounts = computed(() => {
    const accounts = this.#state.of(profileState).personal.setting()['extra_accounts_list'];
    return Array.isArray(accounts) ? (accounts as readonly ExtraAccount[]) : [];
  });

  protected readonly hasForm = computed(
    () => this.isClientApp() && toBoolean(this.#state.globalState.clientSettings().quests_enabled),
  );

  protected readonly hasSharedItems = computed(
    () => !toBoolean(this.#state.globalState.clientSettings().hide_shared),
  );

  protected readonly entries = computed<readonly MenuEntry[]>(() => [
    this.#page(
      'My Profile',
      'person-outline',
      this.isClientApp() && !this.#state.brand().isSsoLoginEnabled,
      '/setting-personal-settings',
    ),
    this.#page('Client Area', 'globe-outline', this.isShowSetting(), '/setting-client-area'),
    this.#page('Payment Integration', 'card-outline', this.isShowSetting(), '/setting-payment-integration'),
    this.#page('Invoicing', 'receipt-outline', this.isShowSetting(), '/setting-invoice-receipts-tax'),
    this.#page('Other', 'settings-outline', this.isShowSetting(), '/setting-miscellaneous'),
    this.#page('Personal Info', 'reader-outline', this.isClientApp(), '/personal-info'),
    this.#page(
      'Payment Method',
      'card-outline',
      this.isClientApp() && this.hasPaymentMethod(),
      '/setting-payment-methods',
    ),
    this.#page(
      'Shared Items',
      'folder-open-outline',
      this.isClientApp() ? this.hasSharedItems() : this.isShowSetting(),
      this.isClientApp() ? '/shared-documents' : '/setting-shared-documents',
    ),
    this.#page(
      'Communication Preferences',
      'chatbubbles-outline',
      this.isClientApp(),
      '/communication-preferences',
    ),
    this.#page('Client Form', 'document-text-outline', this.hasForm(), '/my-client-form'),
    this.#page(
      'Push Notifications',
      'notifications-outline',
      (this.isClientApp() || this.isShowSetting()) && !this.#state.brand().isPushNotifyDisabled,
      '/setting-push-notifications',
    ),
    {
      label: 'Help',
      icon: 'help-buoy-outline',
      isShown: this.#messenger.isThere && this.isShowSetting(),
      isAction: true,
      open: () => this.#openHelp(),
    },
    this.#page('Business contact info', 'business-outline', this.hasContact(), '/setting-business-contact'),
    { label: 'Sign Out', icon: 'log-out-outline', isAction: true, open: () => this.#signOut() },
  ]);

  /** The page outlives an account switch, so each visit asks again who is here. */
  ngOnEnter(): void {
    const isClient = this.#storage.isClientApp();
    this.isClientApp.set(isClient);
    this.isShowSetting.set(!isClient && this.#business.trainerAllowed(TrainerConstants.SETTINGS_PERMISSION));
    if (isDashboardRoute(this.#state.previousRoute))
      this.#state.mainPreviousRoute = this.#state.previousRoute;
    void this.#users.getUserLogined();
    if (this.#state.isStale(this.#state.of(profileState).personal)) void this.#users.getPersonal(isClient);
    if (isClient) {
      void this.#loadContact();
      void this.#users.getClientSettings();
    }
    void this.#update.isAvailable().then((isAvailable) => this.hasUpdate.set(isAvailable));
  }

  protected readonly back = (): void => {
    void this.#nav.navigateBack(this.#state.mainPreviousRoute || '/tabs/dashboard');
  };

  #page(label: string, icon: string, isShown: boolean, path: string): MenuEntry {
    return { label, icon, isShown, open: () => this.#goto(path) };
  }

  #goto(path: string): void {
    void this.#nav.navigateForward(path);
  }

  protected openExtraAccounts(): void {
    this.#navParams.state = { extraAccounts: this.extraAccounts() };
    this.#goto('/authentication-extra-accounts');
  }

  protected changePhoto(): void {
    const { globalState } = this.#state;
    const isClient = this.isClientApp();
    const { SET_CLIENT_PROFILE_AVATAR, SET_TRAINER_PROFILE_AVATAR } = ImageUploadActions;
    void this.#files.openAvatarActionSheet(
      globalState.user().photo,
      isClient ? SET_CLIENT_PROFILE_AVATAR : SET_TRAINER_PROFILE_AVATAR,
      (photo, isSaved) => {
        globalState.user.update((user) => new UserModel({ ...user, photo }));
        if (!isSaved) return;
        void this.#users.refreshUserLogined();
        if (!isClient) void this.#trainers.updateTrainerLoginedInStorage(globalState.user());
      },
    );
  }

  async #openHelp(): Promise<void> {
    if (!this.#storage.getIntercomHashSaved()) await this.#users.loginIntercom();
    if (this.#storage.getIntercomHashSaved()) await this.#messenger.open();
  }

  protected async update(): Promise<void> {
    await this.#modal.show(DeployComponent, {}, { backdropDismiss: false });
  }

  async #signOut(): Promise<void> {
    const answer = await this.#alert.ask({
      header: 'Sign out confirmation',
      message: 'Are you sure you want to sign out?',
      yes: MessageConstants.OK_BTN,
      no: MessageConstants.CANCEL_BTN,
    });
    if (answer !== 'yes') return;
    const reply = await this.#loader.during(() => lastValueFrom(this.#users.logout()));
    // A session that had ended by itself is on its way out already.
    if (reply !== EMPTY_REPLY) await this.#users.handleAfterLogout();
  }

  async #loadContact(): Promise<void> {
    const { name, contact } = this.#state.brand();
    if (contact || !name) return;
    const reply = await lastValueFrom(this.#settings.getBusinessContact(name));
    const lines = this.#settings.stripData<readonly string[]>(reply);
    if (lines.length) this.#state.brand.update((brand) => new BrandModel({ ...brand, contact: lines }));
  }
}
