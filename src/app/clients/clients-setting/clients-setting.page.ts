/*
 * Builds the menu of links for the open client from the user's rights and from whether the client
 * is a member of a family account. Following a link navigates, and some targets also get the
 * client through the navigation state. The family switch looks up another account, makes it the
 * open client and keeps the same family list, so the menu changes without leaving the page. Going
 * back first sets the client list to the tab that holds this client. Most of the work started on
 * entry runs in the background, so the menu can show at once.
 */
import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  barbellOutline,
  calendarOutline,
  cardOutline,
  chatbubbleOutline,
  chevronForward,
  clipboardOutline,
  cloudUploadOutline,
  createOutline,
  documentTextOutline,
  peopleOutline,
  personOutline,
  pieChartOutline,
  readerOutline,
  shuffleOutline,
  sparklesOutline,
  trashOutline,
} from 'ionicons/icons';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { ClientPage } from '@core/page/client-page';
import { clientsState } from '@core/people/client-list.state';
import { PlainDirective } from '@core/pipes/plain.directive';
import { UserService } from '@core/session/user.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { clientFamily } from '../clients.state';
import { AvatarHeader } from '../avatar-header/avatar-header.component';
import { mayChangeStatus, canSeeFinances, canSeePaymentMethod } from '../client-rights';
import { familyList } from '../clients-family-account/family-list';
import { FamilySelectComponent } from '../clients-family-account/family-select.component';

// Icons are registered globally under kebab-case names, such as "person-outline" for
// personOutline. A link with an icon that isn't registered here depends on another page having
// registered it.
addIcons({
  barbellOutline,
  calendarOutline,
  cardOutline,
  chatbubbleOutline,
  chevronForward,
  clipboardOutline,
  cloudUploadOutline,
  createOutline,
  documentTextOutline,
  peopleOutline,
  personOutline,
  pieChartOutline,
  readerOutline,
  shuffleOutline,
  sparklesOutline,
  trashOutline,
});

/** The menu of a client, with a switch to other family members. */
@Component({
  selector: 'app-clients-setting',
  imports: [AvatarHeader, FamilySelectComponent, IonContent, IonIcon, PageHeaderComponent, PlainDirective],
  templateUrl: './clients-setting.page.html',
  styleUrl: './clients-setting.page.css',
})
export default class ClientsSettingPage extends ClientPage {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #toast = inject(ToastService);
  readonly #users = inject(UserService);
  readonly #canSeeFinances = canSeeFinances();
  readonly #canSeePaymentMethod = canSeePaymentMethod();

  protected readonly family = familyList();
  readonly #mayChangeStatus = mayChangeStatus();
  /**
   * Removal needs both the right to change a status and an inactive client, so an active client
   * has to be made inactive first.
   */
  protected readonly canRemove = computed(
    () => this.#mayChangeStatus && this.client().status === ClientModel.INACTIVE_STATUS,
  );
  /**
   * Recomputed when the client or the user changes, so switching to a family member updates the
   * menu in place. Of the twelve links, a member account loses Services, Messaging, Finances and
   * Family Accounts and keeps eight.
   */
  protected readonly links = computed(() => {
    // The master account buys, pays and gets the messages for the whole family.
    const isOnOwnAccount = !this.client().parent_family_account_id;
    // Needs the user's right as well as a flag on the signed-in user, which the call to
    // getUserLogined on entry is there to renew.
    const hasPaymentMethod =
      this.#canSeePaymentMethod && Boolean(this.state.globalState.user().has_clientpay_no_paypal);
    // A link without isShown counts as shown, so only conditional links need the property. The
    // filter at the end applies this default.
    return [
      { label: 'Info', icon: 'person-outline', route: '/clients-info' },
      { label: 'Summary', icon: 'pie-chart-outline', route: '/clients-summary' },
      {
        label: 'Services',
        icon: 'sparkles-outline',
        route: '/clients-services',
        isShown: isOnOwnAccount,
      },
      { label: 'Bookings', icon: 'calendar-outline', route: '/clients-events' },
      { label: 'Training', icon: 'barbell-outline', route: '/clients-training' },
      {
        label: 'Assessments',
        icon: 'clipboard-outline',
        route: '/client-assessments?returnUrl=clients-setting',
        passesClient: true,
      },
      {
        label: 'Messaging',
        icon: 'chatbubble-outline',
        route: '/clients-messaging',
        isShown: isOnOwnAccount,
      },
      {
        label: 'Finances',
        icon: 'card-outline',
        route: '/clients-payments',
        isShown: isOnOwnAccount && (this.#canSeeFinances || hasPaymentMethod),
      },
      { label: 'Client Form', icon: 'document-text-outline', route: '/clients-form' },
      {
        label: 'Family Accounts',
        icon: 'people-outline',
        route: '/clients-family-account',
        isShown: isOnOwnAccount,
      },
      { label: 'Notes', icon: 'reader-outline', route: '/clients-notes' },
      { label: 'Uploads', icon: 'cloud-upload-outline', route: '/clients-document-photos' },
    ].filter(({ isShown = true }) => isShown);
  });

  /** Opens the client list at the tab with this client. */
  protected readonly back = (): unknown => {
    // Runs on leaving: finds the tab, selects it in the shared list state and passes it on in the
    // navigation state.
    const { activeTab } = this.state.of(clientsState);
    const isOwnStatus = ({ key }: { readonly key: string }) => key === this.client().status;
    // The tab keys are client statuses. A status without a tab of its own leaves the list at the
    // tab it already had.
    const status = ClientModel.STATUS_ARRAY.find(isOwnStatus)?.key ?? activeTab();
    activeTab.set(status);
    // Clears the client but keeps the other navigation values, so the list doesn't receive this
    // client as a parameter.
    this.navParams.state = { ...this.navParams.state, client: undefined, status };
    return this.#nav.navigateBack('/clients-list');
  };

  constructor() {
    super();
    this.reloadOnReturn(() => this.#clients.refreshOpenClient());
  }

  protected async onClientEnter(): Promise<void> {
    // Whether the business takes online payments may have changed.
    void this.#users.getUserLogined();
    // Not awaited, so a slow reply doesn't hold up the family accounts below.
    void this.#clients.refreshOpenClient();
    // The family list is fetched again only after something marked it stale. On other entries the
    // loaded accounts are reused.
    if (this.state.isStale(this.state.of(clientFamily))) await this.family.refresh();
  }

  protected edit(): void {
    // Replaces the whole navigation state, unlike follow(), which keeps the other values. The
    // details page then gets the client and nothing left over from earlier pages.
    this.navParams.state = { client: this.client() };
    void this.#nav.navigateForward('/clients-details');
  }

  protected follow({ route, passesClient }: { route: string; passesClient?: boolean }): void {
    // Only the Assessments link sets passesClient. Its route also carries a returnUrl, which names
    // this page.
    if (passesClient) this.navParams.state = { ...this.navParams.state, client: this.client() };
    void this.#nav.navigateForward(route);
  }

  protected async switchTo(otherId: string): Promise<void> {
    // Remembers which client was open when the search began, for the check after it.
    const { id } = this.client();
    // A failed search and an account that isn't found both end as undefined, so one message covers
    // both.
    const chosen = await this.#loader.during(() => this.#find(otherId)).catch(() => undefined);
    // The search can take a while. If the user has moved to another client or page by then, the
    // late result must not change the open client.
    if (this.client().id !== id || !this.isOnTop()) return;
    if (chosen) {
      // Taken before the client changes and shown again afterwards. The accounts are the same for
      // each member, so the switch can go on offering them without another load.
      const accounts = this.family.found();
      this.#clients.refreshCurrentClientManage(chosen);
      this.family.show(accounts);
    } else this.#toast.danger('Unable to open this account');
  }

  protected remove(): void {
    void this.#clients.onDelete(this.client().id);
  }

  /**
   * Looks in the stored clients first, which avoids a full refresh in the usual case.
   */
  async #find(id: string): Promise<ClientModel | undefined> {
    const cached = await this.#clients.getByIdAsync(id);
    if (cached) return cached;
    // The account may be newer than the phone's client list.
    await this.#clients.refreshStorage();
    // The second lookup sees the refreshed list. If the account is still missing, this gives
    // undefined and switchTo() shows the error.
    return this.#clients.getByIdAsync(id);
  }
}
