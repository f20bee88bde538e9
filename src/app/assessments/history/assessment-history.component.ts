/*
 * Shows a paged list of assessments under an optional client banner and a chart. The chart is
 * derived from the rows that the list holds, so it changes along with them. The component loads
 * and opens nothing itself: the page passes in the list and reacts to the events for adding and
 * opening.
 */
import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { DateFormats } from '@core/constants/date-formats';
import type { PagedList } from '@core/data/paged-list';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import type { ClientModel } from '@core/people/client.model';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { FiguresChartComponent } from '@core/ui/chart/figures-chart.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { type ChartType, type HistoryRow, chartPoints, decimalFormat, weightText } from './history-chart';

// Registers the icon under its kebab-case name, which the template uses as "chevron-forward".
addIcons({ chevronForward });

/** A client's assessments, with a chart of their weight or body fat. */
@Component({
  selector: 'app-assessment-history',
  imports: [
    ClientAvatarComponent,
    DateTimePipe,
    FiguresChartComponent,
    IonIcon,
    ListFrameComponent,
    PlainDirective,
    SegmentComponent,
  ],
  template: `
    <app-list-frame
      skeleton="lines"
      picture="assets/img/client_assessment_history_empty.svg"
      text="No assessments found"
      moreText="Loading more assessments..."
      [list]="list()"
      [action]="action()"
      (add)="add.emit()"
    >
      <div slot="above">
        @if (hasBanner()) {
          <div class="banner">
            <app-client-avatar [client]="client()" />
            <h2 [plain]="client().shownName"></h2>
          </div>
        }
        @if (isMeasured()) {
          <app-segment [options]="types" [isSwitch]="true" [(chosen)]="chartType" />
          @if (points().length) {
            <app-figures-chart [points]="points()" [title]="title()" [format]="format()" />
          } @else {
            <p class="none">{{ title() }} hasn't been measured yet.</p>
          }
        }
      </div>
      @for (row of list().rows(); track row.id) {
        <button type="button" class="row plain" (click)="openAssessment.emit(row)">
          <span class="row-body">
            <span class="row-title">{{ row.date | dateTime: dayFormat }}</span>
            <span class="row-text" [plain]="weightText(row)"></span>
          </span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    .banner {
      display: flex;
      align-items: center;
      gap: 12px;
      padding: 14px var(--side) 6px;
    }

    .none {
      padding: 24px var(--side);
      color: var(--text-2);
      text-align: center;
    }

    h2 {
      min-width: 0;
      font: 900 18px/24px var(--ion-font-family);
      overflow-wrap: anywhere;
    }
  `,
})
export class AssessmentHistoryComponent<T extends HistoryRow> {
  /**
   * The row type is generic, so a page gets its own type of row back from openAssessment and needs
   * no cast.
   */
  readonly list = input.required<PagedList<T>>();
  readonly client = input.required<ClientModel>();
  /** Shows the client's name. Not needed if it's already in the page header. */
  readonly hasBanner = input(true);
  /** The text of the add button. Clients have no button. */
  readonly action = input('');
  /**
   * Carries no value, as the page already knows the client.
   */
  readonly add = output<void>();
  readonly openAssessment = output<T>();

  /**
   * The keys are also the values of ChartType: the segment writes the chosen key into chartType,
   * and chartPoints reads it. `as const` keeps them as literal types for isMeasured.
   */
  protected readonly types = [
    { key: 'weight', title: 'Weight' },
    { key: 'fat', title: 'Body fat %' },
  ] as const;
  /** Resets to weight when another client is shown. */
  protected readonly chartType = linkedSignal<string, ChartType | null>({
    source: () => this.client().id,
    // This is only the starting value. The segment can overwrite it through its two-way binding
    // until the next reset.
    computation: () => 'weight',
  });
  /**
   * The type allows a null choice, which is drawn as weight. The title agrees with that, as it
   * says 'Weight' for everything but 'fat'.
   */
  protected readonly points = computed(() => chartPoints(this.list().rows(), this.chartType() ?? 'weight'));
  /**
   * Looks at both types, not just the chosen one. If a client only has body fat values, the chart
   * starts with the text that weight hasn't been measured, and the switch must stay visible to
   * reach the other chart. With no values of either type, the whole section is hidden.
   */
  protected readonly isMeasured = computed(() =>
    this.types.some(({ key }) => chartPoints(this.list().rows(), key).length),
  );
  /**
   * Depends on all points shown, so the labels of one chart share a format.
   */
  protected readonly format = computed(() => decimalFormat(this.points()));
  protected readonly title = computed(() => (this.chartType() === 'fat' ? 'Body fat' : 'Weight'));
  protected readonly dayFormat = DateFormats.FULL_DATE_PIPE;
  /**
   * Templates can only reach members of the class, so the imported function needs a field.
   */
  protected readonly weightText = weightText;
}
