/*
 * Loads two independent parts of the client's home page, the payment summary and the purchases,
 * and computes the groups of tiles from the summary and the client settings. Each part is a
 * `Figures` object with its own request and time signal. What the page shows is read from slices
 * of the state service and not from fields of the component, so it can change with the session.
 * The purchases stay hidden until the summary has either loaded or failed.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  barbellOutline,
  bodyOutline,
  bookOutline,
  chevronForward,
  clipboardOutline,
  nutritionOutline,
  receiptOutline,
  repeatOutline,
  walletOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Figures } from '@core/data/figures';
import { payloadOf } from '@core/data/read-reply';
import { BasePage } from '@core/page/base-page';
import { UserService } from '@core/session/user.service';
import { sessionSlice } from '@core/state/slice';
import { StateService } from '@core/state/state.service';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { NavService } from '@core/utilities/nav.service';
import { EventService } from '@app/events/event.service';
import { ClientReportService } from '@app/finances/client-report.service';
import { clientSummary } from '@app/finances/finances.state';
import { ClientPackageModel } from '@app/packages/client-package.model';
import { type ClientMembershipItemModel, membershipCards } from '@app/packages/membership-cards';
import { homeTiles } from './home-tiles';
import { MembershipClientItemSmall } from './membership-client-item-small.component';
import { PackageClientItemSmall } from './package-client-item-small.component';

// `homeTiles` names its icons as text, such as 'barbell-outline', so the icon of a new tile must
// be added here too.
addIcons({
  barbellOutline,
  bodyOutline,
  bookOutline,
  chevronForward,
  clipboardOutline,
  nutritionOutline,
  receiptOutline,
  repeatOutline,
  walletOutline,
});

/**
 * The client's purchases, ready to show. Both lists are empty until loaded.
 */
interface Store {
  readonly memberships: readonly ClientMembershipItemModel[];
  readonly packages: readonly ClientPackageModel[];
}

/** The page stays open when a family switches accounts, but its content must change. */
const ownStore = sessionSlice(() => ({
  purchases: signal<Store>({ memberships: [], packages: [] }),
  time: signal(0),
}));

/**
 * Takes a list or an object with records as its values: [a, b] and { 7: a, 9: b } both give [a,
 * b]. Null, undefined and plain values give an empty list. The records themselves aren't checked.
 */
const valuesOf = (records: unknown): readonly object[] =>
  records && typeof records === 'object' ? Object.values(records) : [];

/** The client's home page: upcoming bookings and plans, payments and purchases. */
@Component({
  selector: 'app-dashboard-client',
  imports: [
    IonContent,
    IonIcon,
    MembershipClientItemSmall,
    PackageClientItemSmall,
    PullToRefreshComponent,
    RetryComponent,
  ],
  templateUrl: './dashboard-client.page.html',
  styleUrl: './dashboard-client.page.css',
})
export default class DashboardClient extends BasePage {
  readonly #events = inject(EventService);
  readonly #nav = inject(NavService);
  readonly #reports = inject(ClientReportService);
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);

  readonly #summary = computed(() => this.#state.of(clientSummary));
  readonly #settings = computed(() => this.#state.globalState.clientSettings());

  readonly #report = new Figures({
    name: 'summary',
    time: () => this.#summary().lastestUpdateTime,
    read: () => this.#reports.load(this.#state.globalState.user().id ?? ''),
    // Nothing to pass on: the page takes the report from the `clientSummary` slice.
    show: () => undefined,
  });
  readonly #store = new Figures<Store>({
    name: 'purchases',
    // Looks up the slice on each call, so that after a switch of accounts the time isn't that of
    // the previous one.
    time: () => this.#state.of(ownStore).time,
    read: async () => {
      // One reply carries both lists. If one is missing, `valuesOf` makes it empty.
      const sent = payloadOf<Readonly<Record<string, unknown>>>(
        await lastValueFrom(this.#events.getDashboardStore()),
      );
      return {
        memberships: membershipCards(valuesOf(sent['memberships']), {
          isActive: false,
          isDebitSuccess: false,
        }),
        packages: valuesOf(sent['packages']).map((held) => new ClientPackageModel(held)),
      };
    },
    show: (store) => this.#state.of(ownStore).purchases.set(store),
  });
  /**
   * Entering and refreshing both run through this list, so a part added here takes part in both.
   */
  protected readonly parts = [this.#report, this.#store];
  protected readonly store = computed(() => this.#state.of(ownStore).purchases());
  /** Shown once the payments above have loaded, so that they don't push the purchases down. */
  protected readonly isStoreShown = computed(
    () =>
      !this.#settings().hide_online_store_purchases && (this.#summary().isInit() || this.#report.hasFailed()),
  );

  /**
   * Until the summary is there, the report is null and the tiles have no numbers. An account with
   * a parent family account counts as a sub-account and gets no payments.
   */
  protected readonly groups = computed(() =>
    homeTiles({
      report: this.#summary().isInit() ? this.#summary().report() : null,
      hidden: this.#settings(),
      isSubAccount: Boolean(this.#state.globalState.user().parent_family_account_id),
    }),
  );

  constructor() {
    super();
    this.enterOnReturn();
  }

  /**
   * Nothing is awaited, so a slow request doesn't hold up the others.
   */
  ngOnEnter(): void {
    void this.#users.getClientSettings();
    for (const part of this.parts) void part.enter();
  }

  /**
   * Includes the settings, because they decide which tiles appear and whether the purchases are
   * shown.
   */
  protected readonly doRefresh = (): Promise<unknown> =>
    Promise.all([this.#users.refreshClientSettings(), ...this.parts.map((part) => part.load())]);

  protected goto(path: string): void {
    void this.#nav.navigateForward(path);
  }
}
