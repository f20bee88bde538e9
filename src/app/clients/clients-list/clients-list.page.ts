/*
 * Lists the clients of one status at a time, with a search and with families that expand on
 * demand. The clients, the active tab and the search text live in the shared `clientsState`, so
 * they outlast the page. A `PagedList` loads into that state, narrows the clients to the tab and
 * searches their names and emails. Expanding a family fetches only the ids of its members, and
 * their rows are taken from the clients already loaded.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronDown, chevronForward, chevronUp } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { shouldRefresh } from '@core/data/refresh-timing';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import { ClientDetailsModel, ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { refetchIfNotFound } from '@core/people/missing-client';
import { BasePage } from '@core/page/base-page';
import { clientsState } from '@core/people/client-list.state';
import { now } from '@core/records/clock';
import { PlainDirective } from '@core/pipes/plain.directive';
import { StateService } from '@core/state/state.service';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { ClientRecordService } from '../client-record.service';

addIcons({ chevronDown, chevronForward, chevronUp });

/** The clients by status. Families expand below their master account. */
@Component({
  selector: 'app-clients-list',
  imports: [
    PlainDirective,
    ClientAvatarComponent,
    HelpTipDirective,
    IonIcon,
    ListFrameComponent,
    PageHeaderComponent,
    SearchBarComponent,
    SegmentComponent,
  ],
  templateUrl: './clients-list.page.html',
  styleUrl: './clients-list.page.css',
})
export default class ClientsListPage extends BasePage {
  readonly #clients = inject(ClientService);
  readonly #records = inject(ClientRecordService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);

  protected readonly frame = viewChild.required(ListFrameComponent);
  protected readonly tabs = ClientModel.STATUS_ARRAY;
  protected readonly slice = computed(() => this.#state.of(clientsState));
  protected readonly list = new PagedList<ClientModel>({
    slice: this.slice,
    load: ({ isRefresh }) => this.#load(isRefresh),
    arrange: (clients) => this.#clients.getByStatus(clients, this.slice().activeTab()),
    // The separator keeps a search from matching across name and email.
    textOf: ({ full_name, email }) => [full_name, email].join('\0'),
  });

  /** Names the tab, as users would otherwise add an inactive client again. */
  protected readonly emptyText = computed(() => {
    // With no clients loaded at all, the length 0 makes `tab` falsy and the text ends after "No
    // client found". Otherwise the title of the active tab follows.
    const { items, activeTab } = this.slice();
    const tab = items().length && this.tabs.find(({ key }) => key === activeTab());
    return `No client found${tab ? ` under ${tab.title}` : ''}`;
  });

  /** The client whose family is expanded. */
  protected readonly familyIdActive = signal<string | null>(null);
  /**
   * Null until the reply for the expanded family arrives, whereas an empty set means that the
   * family has no other members.
   */
  readonly #familyIds = signal<ReadonlySet<string> | null>(null);
  protected readonly familyMembers = computed(() => {
    const ids = this.#familyIds();
    if (!ids) return [];
    // Also finds members added since the ids were fetched. With family 5 expanded and the ids 7
    // and 8, a new client 9 whose parent is 5 appears without expanding the family again.
    const isNew = (client: ClientModel) => client.parent_family_account_id === this.familyIdActive();
    return this.slice()
      .items()
      .filter((client) => ids.has(client.id) || isNew(client));
  });

  protected readonly back = (): unknown => this.#nav.navigateBack('/tabs/clients');

  constructor() {
    super();
    // A new page starts with the active clients, but keeps the search text left in the shared
    // state.
    this.slice().activeTab.set(ClientModel.ACTIVE_STATUS);
    this.list.text.set(this.slice().searchStr());
    const { text, isEmpty } = this.list;
    const { isInit: isLoaded, hasFailed } = this.slice();
    refetchIfNotFound({ text, isEmpty, isLoaded, hasFailed }, async () => {
      await this.list.refresh();
      // Turns the failure flag into a rejection, so that a failed read isn't taken for a finished
      // one in which the client is still missing.
      if (hasFailed()) throw new Error('The clients could not be read');
    });
  }

  /** Returning from a client shows the list as it was. */
  async ngOnEnter(): Promise<void> {
    // Splits the requested tab from the rest of the state, which is written back without it: `{
    // status, date }` leaves `{ date }`. Otherwise each return to the page would switch the tab
    // again.
    const { status, ...others } = this.#navParams.state ?? {};
    if (status) this.slice().activeTab.set(status as string);
    // Applies to this visit only.
    this.#navParams.state = others;
    // Has to be read before `enter`, which loads the list. The age check is then made only on the
    // visit that loaded it.
    const isFirst = !this.list.isLoaded();
    await this.list.enter();
    if (isFirst) await this.#refreshIfOld();
  }

  /** The dashboard already counts clients who signed up after the phone stored its list. */
  async #refreshIfOld(): Promise<void> {
    const age = AppConstants.TIME_REFRESH_15MINS - (await this.#clients.getFreshTime());
    if (shouldRefresh(this.slice(), now() - age)) await this.list.refresh();
  }

  /**
   * A null status keeps the current tab and only scrolls to the top.
   */
  protected chooseTab(status: string | null): void {
    if (status) this.slice().activeTab.set(status);
    this.frame().scrollToTop();
  }

  /**
   * The shared state keeps the text for the next time the page is created, while `list.text`
   * filters the rows now.
   */
  protected search(text: string): void {
    this.slice().searchStr.set(text);
    this.list.text.set(text);
  }

  /**
   * At most one family is expanded, as opening another replaces the id. The old ids are cleared at
   * once, so that they don't show up below the new family while its reply is loading.
   */
  protected async toggleFamily({ id }: ClientModel): Promise<void> {
    const isOpening = this.familyIdActive() !== id;
    this.familyIdActive.set(isOpening ? id : null);
    this.#familyIds.set(null);
    if (!isOpening) return;
    const reply = await this.#loader.during(() => lastValueFrom(this.#records.getFamilyAccounts(id)));
    // Drops a reply that comes too late. If family 5 is opened and then family 8, the reply for 5
    // finds 8 active and is ignored.
    if (this.familyIdActive() !== id) return;
    const members = rowsOf<ClientModel>(reply).map((member) => member.id);
    // The expanded client has a row of its own already, so it is left out of its members.
    this.#familyIds.set(new Set(members.filter((member) => member !== id)));
  }

  protected open(client: ClientModel): void {
    // Comes before navigating, as the next page works on whichever client is current.
    this.#clients.refreshCurrentClientManage(client);
    void this.#nav.navigateForward('/clients-setting');
  }

  protected add(): void {
    // A client without an id makes the details page add one instead of editing.
    this.#navParams.state = { client: new ClientDetailsModel() };
    void this.#nav.navigateForward('/clients-details');
  }

  async #load(isRefresh: boolean): Promise<readonly ClientModel[]> {
    // Has to come before `getAll`, or a refresh could return the stored clients unchanged. An
    // ordinary load skips it and makes do with the phone's copy.
    if (isRefresh) await this.#clients.refreshStorageTime(ClientModel.CODE);
    const clients = await this.#clients.getAll();
    // The list is as old as the phone's copy.
    this.slice().timeRefresh.set(await this.#clients.getFreshTime());
    return clients;
  }
}
