/*
 * Shows the key figures and the monthly payments as two parts that load and fail independently.
 * Entering the page reads the user's permissions and then enters both parts. Each part requests
 * its data, takes the payload out of the reply and puts it into a signal of the dashboard's
 * summary state, from which the template passes it to the summary component.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { lastValueFrom } from 'rxjs';
import { Figures } from '@core/data/figures';
import { payloadOf } from '@core/data/read-reply';
import { BasePage } from '@core/page/base-page';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { StateService } from '@core/state/state.service';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { EventService } from '@app/events/event.service';
import { dashboardState } from '../dashboard.state';
import { type BusinessReport, paymentMonths } from './business-report';
import { DashboardTrainerSummaryComponent } from './dashboard-trainer-summary.component';

/**
 * The one field of the chart reply that is read here, with amounts by month under keys like
 * "2026-03". If it is absent, paymentMonths returns empty lists.
 */
interface Charts {
  readonly payments_recorded?: Readonly<Record<string, unknown>>;
}

/** Key figures and payments of the business. */
@Component({
  selector: 'app-dashboard-summary',
  imports: [DashboardTrainerSummaryComponent, IonContent, PullToRefreshComponent, RetryComponent],
  template: `
    <ion-content #content>
      <app-pull-to-refresh slot="fixed" [load]="doRefresh" />
      <app-retry [lists]="parts()" />
      <app-dashboard-trainer-summary-component
        [report]="summary().report()"
        [hasReportFailed]="report.hasFailed()"
        [chart]="summary().chart()"
        [hasChartFailed]="chart.hasFailed()"
        [parentContent]="content"
        [isAllowFinances]="isAllowFinances()"
        [isAllowClients]="isAllowClients()"
      />
    </ion-content>
  `,
})
export default class DashboardSummaryPage extends BasePage {
  readonly #business = inject(BusinessService);
  readonly #events = inject(EventService);
  readonly #state = inject(StateService);

  protected readonly summary = computed(() => this.#state.of(dashboardState).summary);
  /**
   * False until the page is entered, so the chart is left out of the parts offered for a retry
   * until the permission is known.
   */
  protected readonly isAllowFinances = signal(false);
  protected readonly isAllowClients = signal(false);

  protected readonly report = new Figures({
    name: 'summary',
    time: () => this.summary().lastestReportUpdateTime,
    // lastValueFrom rejects if the request fails or ends without a value, so the promise doesn't
    // stay open in either case.
    read: async () => payloadOf<BusinessReport>(await lastValueFrom(this.#events.getSummaryReport())),
    show: (report) => this.summary().report.set(report),
  });
  protected readonly chart = new Figures({
    name: 'recorded payments',
    time: () => this.summary().lastestChartUpdateTime,
    read: async () => payloadOf<Charts>(await lastValueFrom(this.#events.getDashboardChart())),
    // The reply is converted before it is stored, so the state holds the values and labels that
    // the chart needs and not the raw amounts.
    show: ({ payments_recorded }) => this.summary().chart.set(paymentMonths(payments_recorded)),
  });
  /** Users who can't see finances don't need to see errors about payments. */
  protected readonly parts = computed(() =>
    this.isAllowFinances() ? [this.report, this.chart] : [this.report],
  );

  constructor() {
    super();
    this.enterOnReturn();
  }

  ngOnEnter(): void {
    this.isAllowFinances.set(this.#business.trainerAllowed(TrainerModel.FINANCES_PERMISSION));
    this.isAllowClients.set(this.#business.trainerAllowed(TrainerModel.CLIENTS_PERMISSION));
    // Not awaited, so that neither part holds up the other. The chart is entered even without the
    // permission for finances, which just keeps it out of the retry list.
    for (const part of [this.report, this.chart]) void part.enter();
  }

  /**
   * An arrow function, as the template hands it over as a value and it must keep its "this". It
   * resolves once both parts have loaded.
   */
  protected readonly doRefresh = (): Promise<unknown> => Promise.all([this.report.load(), this.chart.load()]);
}
