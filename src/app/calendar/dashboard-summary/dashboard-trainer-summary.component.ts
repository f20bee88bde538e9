/*
 * Derives the summary's figure tiles from the report and two permissions, and decides what a tap
 * on each tile does. The tiles are a computed signal, so they follow changes of these inputs
 * without further calls. A tap either scrolls the parent page's content or navigates forward. The
 * client tiles share one target page and tell it which status to show through `NavParamsService`.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { IonContent } from '@ionic/angular/ion-content';
import { ClientConstants } from '@core/constants/client.constants';
import { PricePipe } from '@core/pipes/price.pipe';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { BusinessReport, PaymentMonths } from './business-report';
import { DashboardSummaryChartComponent } from './dashboard-summary-chart.component';

/** A tile for each key figure, which opens its details, and a chart of the year's payments. */
@Component({
  selector: 'app-dashboard-trainer-summary-component',
  imports: [DashboardSummaryChartComponent],
  templateUrl: './dashboard-trainer-summary.component.html',
  styleUrl: './dashboard-trainer-summary.component.css',
})
export class DashboardTrainerSummaryComponent {
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #price = inject(PricePipe);

  readonly report = input<BusinessReport | null>(null);
  /** Hides the loading placeholders. */
  readonly hasReportFailed = input(false);
  readonly chart = input<PaymentMonths | null>(null);
  readonly hasChartFailed = input(false);
  /**
   * The scrolling element belongs to the parent page, so it has to be passed in for
   * `scrollToRevenueGraph`.
   */
  readonly parentContent = input.required<IonContent>();
  readonly isAllowFinances = input(false);
  readonly isAllowClients = input(false);

  protected readonly tiles = computed(() => {
    // Without a report the tiles still appear, with undefined figures, because every field is then
    // read from an empty object.
    const report = this.report() ?? {};
    // Having finances but not clients, for example, leaves three tiles: Revenue, Bookings and
    // Outstanding. With neither permission only Bookings remains.
    const [hasMoney, hasClients] = [this.isAllowFinances(), this.isAllowClients()];
    const money = (amount: unknown) => this.#price.transform(amount as string);
    return [
      {
        picture: 'revenue',
        title: 'Revenue',
        value: money(report.earned_this_month),
        note: 'This month',
        isShown: hasMoney,
        open: () => this.scrollToRevenueGraph(),
      },
      {
        picture: 'booking',
        title: 'Bookings',
        value: report.bookings_this_month,
        note: 'This month',
        isShown: true,
        open: () => this.goto('/tabs/calendar'),
      },
      {
        picture: 'balance',
        title: 'Outstanding',
        value: money(report.total_owing_reconciled),
        isShown: hasMoney,
        open: () => this.goto('/finances/balances'),
      },
      {
        picture: 'clients',
        title: 'Active clients',
        value: report.clients_active,
        isShown: hasClients,
        open: () => this.gotoClientList(ClientConstants.ACTIVE_STATUS),
      },
      {
        picture: 'lead',
        title: 'Lead clients',
        value: report.clients_waiting,
        isShown: hasClients,
        open: () => this.gotoClientList(ClientConstants.LEAD_STATUS),
      },
    ].filter(({ isShown }) => isShown);
  });

  protected scrollToRevenueGraph(): void {
    // Scrolls to the very end within 500 ms, so it reveals the chart only as long as that stays
    // last in the parent's content.
    void this.parentContent().scrollToBottom(500);
  }

  protected goto(path: string): void {
    void this.#nav.navigateForward(path);
  }

  protected gotoClientList(status: string): void {
    // Set before navigating, so that the status is in place when the list page opens.
    this.#navParams.state = { status };
    this.goto('/clients-list');
  }
}
