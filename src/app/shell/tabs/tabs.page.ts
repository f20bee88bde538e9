import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { IonTabs } from '@ionic/angular/ion-tabs';
import { addIcons } from 'ionicons';
import {
  calendar,
  calendarOutline,
  card,
  cardOutline,
  people,
  peopleOutline,
  sparkles,
  sparklesOutline,
  storefront,
  storefrontOutline,
} from 'ionicons/icons';
import { ClientConstants } from '@core/constants/client.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { isPageCovered } from '@core/feedback/overlays';
import { BusinessService } from '@core/people/business.service';
import { clientsState } from '@core/people/client-list.state';
import { StorageService } from '@core/session/storage.service';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { BasePage } from '@core/page/base-page';
import { onReturn } from '@core/page/on-return';
import { isEqual } from '@core/records/objects';
import { storeState } from '@app/shop/shop.state';
import { dashboard, dashboardOutline, runner, runnerOutline } from './tab-icons';

addIcons({
  calendar,
  calendarOutline,
  card,
  cardOutline,
  dashboard,
  dashboardOutline,
  people,
  peopleOutline,
  runner,
  runnerOutline,
  sparkles,
  sparklesOutline,
  storefront,
  storefrontOutline,
});

interface Tab {
  readonly key: string;
  /** With soft hyphens, as large text may need two lines. */
  readonly label: string;
  readonly icon: string;
  readonly isShown: () => boolean;
}

/** The main page of signed-in users: the tab bar at the bottom, and the page of the selected tab. */
@Component({
  selector: 'app-tabs',
  imports: [IonIcon, IonTabBar, IonTabButton, IonTabs],
  templateUrl: './tabs.page.html',
  styleUrl: './tabs.page.css',
})
export default class TabsPage extends BasePage {
  readonly #storage = inject(StorageService);
  readonly #business = inject(BusinessService);
  readonly #users = inject(UserService);
  readonly #state = inject(StateService);
  readonly #isClientApp = signal(this.#storage.isClientApp());
  readonly #user = signal(this.#storage.getUser());
  readonly #isSubClient = computed(() => Boolean(this.#user().parent_family_account_id));
  protected readonly selectedTab = signal('dashboard');
  /**
   * Whether the user has just returned to the app. The permissions are then reloaded, as a new one is often the reason
   * for returning.
   */
  readonly #isBack = signal(true);

  readonly #tabs: readonly Tab[] = [
    { key: 'dashboard', label: 'Dash\u00adboard', icon: 'dashboard', isShown: () => true },
    { key: 'calendar', label: 'Calen\u00addar', icon: 'calendar', isShown: () => !this.#isClientApp() },
    { key: 'bookings', label: 'Book\u00adings', icon: 'calendar', isShown: () => this.isAllowBookings() },
    {
      key: 'clients',
      label: 'Clients',
      icon: 'people',
      isShown: () => this.#mayOpen(TrainerConstants.CLIENTS_PERMISSION),
    },
    {
      key: 'services',
      label: 'Ser\u00advices',
      icon: 'sparkles',
      isShown: () => this.#mayOpen(TrainerConstants.SERVICES_PERMISSION),
    },
    {
      key: 'finances',
      label: 'Fi\u00adnances',
      icon: 'card',
      isShown: () => this.#mayOpen(TrainerConstants.FINANCES_PERMISSION),
    },
    { key: 'more', label: 'Train\u00ading', icon: 'runner', isShown: () => this.isAllowTraining() },
    { key: 'payments', label: 'Fi\u00adnances', icon: 'card', isShown: () => this.isAllowFinances() },
    { key: 'stores', label: 'Store', icon: 'storefront', isShown: () => this.isAllowClientStores() },
  ];
  protected readonly tabs = computed(() => {
    // Recalculates the tabs when the stored user changes, as that contains the permissions.
    this.#user();
    return this.#tabs.filter((tab) => tab.isShown());
  });

  constructor() {
    super();
    effect(() => {
      this.#state.globalState.user();
      untracked(() => this.#applyPermissions());
    });
    onReturn(() => {
      this.#isBack.set(true);
      if (this.isOnTop() && navigator.onLine) this.#loadPermissions();
    });
  }

  ngOnEnter(): void {
    this.#isClientApp.set(this.#storage.isClientApp());
    this.#user.set(this.#storage.getUser());
    if (this.#isClientApp()) void this.#users.getClientSettings();
    this.#loadPermissions();
  }

  #loadPermissions(): void {
    const isBack = this.#isBack() && navigator.onLine;
    void (isBack ? this.#users.refreshUserLogined() : this.#users.getUserLogined());
    if (isBack) this.#isBack.set(false);
  }

  /**
   * Cancels the change to another tab if the user taps the current one. The tab bar ignores a tap on the current tab.
   */
  protected stay(tab: string): void {
    if (tab === this.selectedTab() && this.router.currentNavigation())
      void this.router.navigateByUrl(this.router.url);
  }

  /**
   * Called when the user data changes. If the trainer's permissions have changed, reloads the open tab unless a dialog
   * covers it. The route's guard redirects if the tab is no longer allowed.
   */
  #applyPermissions(): void {
    const user = this.#storage.getUser();
    const isSame = isEqual(user.trainer_permissions, this.#user().trainer_permissions);
    this.#user.set(user);
    if (isSame) return;
    // The stored data depends on the previous permissions.
    void this.#storage.setLatestUpdateTime(ClientConstants.CODE, 0);
    this.#state.markStale(this.#state.of(clientsState));
    this.#state.markEventsChanged();
    this.#state.markMoneyChanged();
    if (this.isOnTop() && !isPageCovered())
      void this.router.navigateByUrl(this.router.url, { onSameUrlNavigation: 'reload' });
  }

  isAllowBookings(): boolean {
    const { hide_calendar, hide_classes, hide_sessions } = this.#settings();
    return this.#isClientApp() && !(hide_calendar && hide_classes && hide_sessions);
  }

  isAllowTraining(): boolean {
    const { hide_assessments, hide_nutrition, hide_workout } = this.#settings();
    return this.#isClientApp() && !(hide_assessments && hide_nutrition && hide_workout);
  }

  isAllowFinances(): boolean {
    return this.#isClientApp() && !this.#isSubClient() && !this.#settings().hide_payments;
  }

  isAllowClientStores(): boolean {
    const hasStore = !this.#state.of(storeState).setting().noStoreAvailable;
    return this.#isClientApp() && !this.#isSubClient() && !this.#settings().hide_store && hasStore;
  }

  #settings() {
    return this.#state.globalState.clientSettings();
  }

  #mayOpen(permission: string): boolean {
    return !this.#isClientApp() && this.#business.trainerAllowed(permission);
  }
}
