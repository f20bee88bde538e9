/*
 * Shows a client's summary in tabs, one part at a time, with a button to the full page for the
 * part. The report, the time of its last update and the active tab are kept in the shared summary
 * state, and a figures helper decides on entry how to load them. The tabs depend on the client's
 * place in the family and on the user's rights, so the stored tab is checked against them each
 * time it is read. Going back avoids the pages that this one links to, which would otherwise lead
 * straight back here.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { Figures } from '@core/data/figures';
import { ClientPage } from '@core/page/client-page';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';
import { ClientReportService } from '@app/finances/client-report.service';
import { clientSummary } from '@app/finances/finances.state';
import { canSeeFinances, maySell } from '../client-rights';
import {
  SummaryBookings,
  SummaryMemberships,
  SummaryPackages,
  SummaryPayments,
  SummaryTraining,
} from './summary-cards';

/**
 * The key is what the state stores as the active tab, the title is what the rights check below
 * compares, and the route is where the details button leads. Changing a title therefore also means
 * changing the hidden lists.
 */
const TABS = [
  { key: 'client_summary_services_tab', title: 'Services', route: '/clients-services/packages' },
  { key: 'client_summary_payments_tab', title: 'Payments', route: '/clients-payments/transactions' },
  { key: 'client_summary_bookings_tab', title: 'Bookings', route: '/clients-events' },
  { key: 'client_summary_training_tab', title: 'Training', route: '/clients-training/workouts' },
] as const;

/** An overview of a client, with links to the page for each part. */
@Component({
  selector: 'app-clients-summary',
  imports: [
    EmptyStateComponent,
    IonContent,
    PageHeaderComponent,
    PullToRefreshComponent,
    RetryComponent,
    SaveFooterComponent,
    SegmentComponent,
    SummaryBookings,
    SummaryMemberships,
    SummaryPackages,
    SummaryPayments,
    SummaryTraining,
  ],
  templateUrl: './clients-summary.page.html',
  styleUrl: './clients-summary.page.css',
})
export default class ClientsSummaryPage extends ClientPage {
  readonly #nav = inject(NavService);
  readonly #reports = inject(ClientReportService);

  readonly #summary = computed(() => this.state.of(clientSummary));
  protected readonly content = viewChild.required(IonContent);
  readonly #canSeeFinances = canSeeFinances();
  protected readonly maySell = maySell();
  protected readonly tabs = computed(() => {
    // The family's master account buys and pays for its members.
    const isMember = Boolean(this.client().parent_family_account_id);
    // Membership is checked first, so a member account loses both tabs even if the user may see
    // finances. Bookings and Training are never hidden, which means there is always a first tab.
    const hidden = isMember ? ['Services', 'Payments'] : this.#canSeeFinances ? [] : ['Payments'];
    return TABS.filter(({ title }) => !hidden.includes(title));
  });
  /**
   * Falls back to the first tab if the stored one is unset or hidden. If Payments is stored and a
   * member account opens, the tabs are Bookings and Training, so Bookings shows.
   */
  protected readonly tab = computed(
    () => this.tabs().find(({ key }) => key === this.#summary().activeTab()) ?? this.tabs()[0],
  );
  /**
   * True only after a load, so the empty notice doesn't appear while the report is still on its
   * way. A missing list counts as empty.
   */
  protected readonly hasNoServices = computed(() => {
    const { packages, memberships } = this.#summary().report();
    return this.#summary().isInit() && !packages?.length && !memberships?.length;
  });

  /**
   * The show step does nothing because the page reads the report from the shared state through
   * computed values.
   */
  protected readonly figures = new Figures({
    name: 'summary',
    time: () => this.#summary().lastestUpdateTime,
    read: () => this.#reports.load(this.client().id),
    show: () => undefined,
  });
  /** False if the first load failed. */
  protected readonly isShown = computed(() => this.#summary().isInit() || !this.figures.hasFailed());

  /** The pages linked here return here, so going back to them would loop. */
  protected readonly onBack = (): unknown => {
    // The first path segment is compared, not the whole route. "/clients-services/packages" gives
    // "/clients-services", so coming from the products tab of that page also counts as one of the
    // linked pages.
    const { previousRoute } = this.state;
    const isOwn = TABS.some(({ route }) => previousRoute.startsWith(`/${route.split('/')[1]}`));
    return isOwn ? this.#nav.navigateBack('/clients-setting') : this.navParams.goBack('/tabs/clients');
  };

  /**
   * Follows the tab in use, including the fallback, so the button can't lead to a hidden part.
   */
  protected readonly goToDetails = (): Promise<boolean> => this.#nav.navigateForward(this.tab().route);

  protected onClientEnter(): Promise<void> {
    return this.figures.enter();
  }

  protected onTabChange(key: string | null): void {
    // The tab is set in the state and not in the page, and tab() reads it from there. A null key
    // selects the first tab.
    this.#summary().activeTab.set(key);
    // The parts share one scroll area, so a new tab would otherwise open at the old position. The
    // scroll takes half a second.
    void this.content().scrollToTop(500);
  }
}
