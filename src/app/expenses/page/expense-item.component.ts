/*
 * Draws one expense as a row with its category, price, dates, and whatever trainer, supplier and
 * description it has. The parent passes the expense in and decides what happens when the title is
 * pressed, as the row only emits `open`. Rows without a category still get a title, because that
 * title is also the button that opens them.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { ellipsisVertical } from 'ionicons/icons';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import type { ExpenseModel } from '../expense.model';

addIcons({ ellipsisVertical });

/** A row with an expense, or with a recurring expense and its schedule. */
@Component({
  selector: 'app-expense-item',
  imports: [DateTimePipe, IonIcon, PlainDirective, PricePipe],
  template: `
    @let row = expense();
    <div class="row-body">
      <div class="first">
        <button
          type="button"
          class="row-title row-opener"
          [plain]="row.category?.name || 'No category'"
          (click)="open.emit()"
        ></button>
        <span class="amount">{{ row.amount | price }}</span>
      </div>
      <div class="row-text parts">
        @for (part of when(); track part) {
          <span>{{ part }}</span>
        }
      </div>
      @if (row.is_upcoming && row.nextDate) {
        <div class="row-text">
          Next due <b>{{ row.nextDate | dateTime }}</b>
        </div>
      }
      <div class="row-text parts">
        @if (row.trainer) {
          <span>Trainer <b [plain]="row.trainer.fullName"></b></span>
        }
        @if (row.supplier) {
          <span>Supplier <b [plain]="row.supplier"></b></span>
        }
      </div>
      @if (row.description) {
        <div class="row-text">Description <b [plain]="row.description"></b></div>
      }
    </div>
    <ion-icon class="row-icon" name="ellipsis-vertical" />
  `,
  styles: `
    .first {
      display: flex;
      flex-wrap: wrap;
      align-items: flex-start;
      justify-content: space-between;
      column-gap: 12px;
    }
  `,
  styleUrl: '../../core/ui/record-row.css',
  host: { class: 'row plain' },
})
export class ExpenseItemComponent {
  /**
   * Injected as well as used in the template, because `when` formats its dates in code.
   */
  readonly #dates = inject(DateTimePipe);
  readonly expense = input.required<ExpenseModel>();
  readonly open = output<void>();

  /**
   * The parts of the line under the title. A plain expense gives just its date. A recurring one
   * that starts on day A and ends on day B gives "A - B" and then its schedule.
   */
  protected readonly when = computed(() => {
    const { is_upcoming, date, repeat_end, schedule } = this.expense();
    // The end date counts only for a recurring expense. If it has none, the span holds the start
    // alone and the join below adds no dash.
    const span = [date, ...(is_upcoming && repeat_end ? [repeat_end] : [])].map((day) =>
      this.#dates.transform(day),
    );
    if (!is_upcoming) return span;
    // Empty parts are dropped, so an expense without a schedule leaves no blank span in the row.
    return [span.join(' - '), schedule].filter(Boolean);
  });
}
