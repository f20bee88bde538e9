/*
 * Displays the parts of a client's summary: packages, memberships, and figures about payments,
 * bookings and training. Nothing is loaded here. Each component reads the report from the shared
 * `clientSummary` state through a computed signal, which is null until `isInit` is true. Packages
 * and memberships draw their own rows, with a skeleton while waiting. The other three only map the
 * report to figures, and `SummaryFigures` hands these, or null, to `app-figures`, which has its
 * own placeholders.
 */
import { Component, Directive, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { cubeOutline, ribbonOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { format, toDay } from '@core/records/days';
import { StateService } from '@core/state/state.service';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { nextPaymentLabel } from '@app/finances/client-report';
import type { ClientReport } from '@app/finances/client-report';
import { clientSummary } from '@app/finances/finances.state';
import { type Figure, FiguresComponent } from './figures.component';

// The templates refer to these icons by name, as `cube-outline` and `ribbon-outline`, so they must
// be registered before a card renders.
addIcons({ cubeOutline, ribbonOutline });

/** A part of the open client's report. */
@Directive()
abstract class SummaryCard {
  readonly #state = inject(StateService);
  /** Null until loaded. */
  protected readonly report = computed(() => {
    const { isInit, report } = this.#state.of(clientSummary);
    // A report that is set while `isInit` is still false isn't shown yet. The signal is computed
    // again as soon as `isInit` changes.
    return isInit() ? report() : null;
  });
}

/**
 * A count of 0 is displayed, as in "Sessions: 0", while a missing or empty one leaves its part
 * out. The expiry date comes from the field named `0`. A loaded report without packages renders
 * nothing, as the skeleton only stands for a report that is null.
 */
@Component({
  selector: 'app-summary-packages',
  imports: [IonIcon, PlainDirective, SkeletonComponent],
  template: `
    @if (report(); as report) {
      @for (held of report.packages; track $index) {
        <article class="card-row">
          <span class="tile blue"><ion-icon name="cube-outline" /></span>
          <div class="card-body">
            <div class="kind">PACKAGE</div>
            <div class="line">
              <h2 class="card-title" [plain]="held.package_name"></h2>
              <span class="cost">{{ held.cost }}</span>
            </div>
            @if (held['0']) {
              <div class="row-text" [plain]="'Expiry date: ' + held['0']"></div>
            }
            <div class="row-text parts">
              @if (held.sessions || held.sessions === 0) {
                <span [plain]="'Sessions: ' + held.sessions"></span>
              }
              @if (held.classes || held.classes === 0) {
                <span [plain]="'Classes: ' + held.classes"></span>
              }
            </div>
          </div>
        </article>
      }
    } @else {
      <app-skeleton kind="menu" [count]="1" />
    }
  `,
  styleUrl: './summary-cards.css',
})
export class SummaryPackages extends SummaryCard {}

/**
 * A missing date or duration leaves just its label, as `?? ''` keeps the word "undefined" out of
 * the text. `payment` is set as HTML, while the other fields go through `plain`.
 */
@Component({
  selector: 'app-summary-memberships',
  imports: [IonIcon, PlainDirective, SafePipe, SkeletonComponent],
  template: `
    @if (report(); as report) {
      @for (held of report.memberships; track $index) {
        <article class="card-row">
          <span class="tile green"><ion-icon name="ribbon-outline" /></span>
          <div class="card-body">
            <div class="kind">MEMBERSHIP</div>
            <div class="line">
              <h2 class="card-title" [plain]="held.client_membership_name"></h2>
              <span class="cost" [innerHTML]="held.payment | safe"></span>
            </div>
            <div class="row-text parts">
              <span [plain]="'Start: ' + (held.date ?? '')"></span>
              <span [plain]="'Duration: ' + (held.duration ?? '')"></span>
            </div>
            @if (held.sessions) {
              <div class="row-text"><strong>Sessions</strong>&ngsp;<span [plain]="held.sessions"></span></div>
            }
            @if (held.classes) {
              <div class="row-text"><strong>Classes</strong>&ngsp;<span [plain]="held.classes"></span></div>
            }
          </div>
        </article>
      }
    } @else {
      <app-skeleton kind="menu" [count]="1" />
    }
  `,
  styleUrl: './summary-cards.css',
})
export class SummaryMemberships extends SummaryCard {}

/**
 * Subclasses only say how a report becomes figures. They needn't handle null, as `figuresOf` isn't
 * called before the report is there.
 */
@Directive()
abstract class SummaryFigures extends SummaryCard {
  protected readonly figures = computed(() => {
    const report = this.report();
    // Null must be passed on as it is: `app-figures` shows placeholders for null, but no cells at
    // all for an empty array.
    return report && this.figuresOf(report);
  });
  protected abstract figuresOf(report: ClientReport): readonly Figure[];
}

@Component({
  selector: 'app-summary-payments',
  imports: [FiguresComponent],
  template: `<app-figures [figures]="figures()" />`,
})
export class SummaryPayments extends SummaryFigures {
  /**
   * The first three cells are fixed, and the next three appear only if they have a value.
   * "Transactions" is therefore the fourth cell at the earliest and the seventh at the latest.
   */
  protected figuresOf(report: ClientReport): readonly Figure[] {
    // Debt and credit share the balance cell. With "$5.00" due and "$20.00" in credit, the value
    // is "$5.00 $20.00", the label "Amount due In credit", and the cell is marked as due. An
    // amount of "$0.00" is also a non-empty text, so it is displayed, and `isBalanced` decides
    // that it reads "Balanced" without the mark.
    const { amountdue, amountcredit, isBalanced, on_its_way, last_payment_date, next_payment_date } = report;
    return [
      { value: report.total_paid, label: 'Total paid' },
      { value: report.owing_reconciled, label: 'Total charged' },
      {
        value: [amountdue, amountcredit].filter(Boolean).join(' '),
        label: [amountdue && (isBalanced ? 'Balanced' : 'Amount due'), amountcredit && 'In credit']
          .filter(Boolean)
          .join(' '),
        isDue: Boolean(amountdue) && !isBalanced,
      },
      ...(on_its_way ? [{ value: on_its_way, label: 'On its way' }] : []),
      ...(last_payment_date ? [{ value: last_payment_date, label: 'Last payment' }] : []),
      ...(next_payment_date ? [{ value: next_payment_date, label: nextPaymentLabel(report) }] : []),
      { value: report.total_transactions, label: 'Transactions' },
    ];
  }
}

@Component({
  selector: 'app-summary-bookings',
  imports: [FiguresComponent],
  template: `<app-figures [figures]="figures()" />`,
})
export class SummaryBookings extends SummaryFigures {
  protected figuresOf(report: ClientReport): readonly Figure[] {
    // The counts can be text, so they are converted before they are added: "3" and "2" give 5, not
    // "32". A missing count adds 0. The spelling `clases` is that of the report's field.
    const { total_booking_sessions: sessions, total_booking_clases: classes } = report;
    // The text below the label depends on its booking. Without the booking it is left out, even if
    // the report contains it.
    const { last_booking: last, next_booking: next } = report;
    return [
      { value: sessions, label: 'Sessions' },
      { value: classes, label: 'Classes' },
      { value: Number(sessions ?? 0) + Number(classes ?? 0), label: 'Total bookings' },
      {
        value: dateText(last),
        label: 'Last booking',
        under: last ? report.last_booking_under_text : undefined,
      },
      {
        value: dateText(next),
        label: 'Next booking',
        under: next ? report.next_booking_under_text : undefined,
      },
      { value: report.upcoming_events_count, label: 'Upcoming' },
    ];
  }
}

@Component({
  selector: 'app-summary-training',
  imports: [FiguresComponent],
  template: `<app-figures [figures]="figures()" />`,
})
export class SummaryTraining extends SummaryFigures {
  /**
   * Missing counts are left to `app-figures`, which displays 0, whereas a missing date becomes "-"
   * here.
   */
  protected figuresOf(report: ClientReport): readonly Figure[] {
    return [
      { value: report.workout_assigns, label: 'Assigned workouts' },
      { value: report.nutrition_assigns, label: 'Assigned nutrition plans' },
      { value: report.assessments_count, label: 'Assessments completed' },
      { value: dateText(report.last_assessment), label: 'Last assessment' },
    ];
  }
}

/**
 * Takes either a text that is ready to display or an object with a date. "Yesterday" stays as it
 * is, and "2026-03-05 10:00:00" becomes "05, Mar 2026".
 */
function dateText(moment: ClientReport['last_booking']): string {
  if (typeof moment === 'string') return moment || '-';
  // Without a booking, `toDay` gets undefined and the formatted result is falsy, which leads to
  // "-".
  return format('dd, MMM yyyy', toDay(moment?.date)) || '-';
}
