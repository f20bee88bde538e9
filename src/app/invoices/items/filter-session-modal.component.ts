/*
 * Edits a copy of the filter it was opened with and returns the result by closing. `selected`
 * seeds `#values`, which fills in defaults, and the controls write to it through `filter`. Saving
 * closes with the edited values and clearing closes with `NO_FILTER`, so the caller's own filter
 * isn't touched while the modal is open.
 */
import { Component, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { NO_FILTER } from './session-filter';
import type { SessionFilter } from './session-filter';

addIcons({ checkmarkOutline });

const ORDER_OPTIONS = [
  { label: 'Oldest to newest', value: 'oldest_to_newest' },
  { label: 'Newest to oldest', value: 'newest_to_oldest' },
] as const;

/** Filters the sessions and classes by date, and sorts them. */
@Component({
  selector: 'app-filter-session-modal',
  imports: [FORM, IonIcon, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Classes/Sessions filter">
      <button slot="end" type="button" class="bar-button" aria-label="Done" (click)="save()">
        <ion-icon name="checkmark-outline" />
      </button>
      <app-field label="From date" [isShort]="true">
        <app-date-control [(model)]="filter.fromDate" />
      </app-field>
      <app-field label="To date" [isShort]="true">
        <app-date-control [(model)]="filter.toDate" />
      </app-field>
      <app-field label="Sort by" [isShort]="true" [isSelect]="true">
        <select [(ngModel)]="filter.sortBy">
          @for (option of orderOptions; track option.value) {
            <option [value]="option.value">{{ option.label }}</option>
          }
        </select>
      </app-field>
      <button type="button" class="action-row" (click)="clear()">Clear Filter</button>
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class FilterSessionModal {
  readonly handle = injectModal<SessionFilter>();

  readonly selected = input(NO_FILTER);
  protected readonly orderOptions = ORDER_OPTIONS;
  /**
   * Both dates become today unless both were set, so a lone `fromDate` is replaced, too. An empty
   * `sortBy` becomes `newest_to_oldest`. Opened with `NO_FILTER` and saved untouched, the modal
   * therefore returns a filter for today, not an empty one.
   */
  readonly #values = linkedSignal<SessionFilter>(() => {
    const { fromDate, toDate, sortBy } = this.selected();
    const today = toDay(now());
    const days = fromDate && toDate ? { fromDate, toDate } : { fromDate: today, toDate: today };
    return { ...days, sortBy: sortBy || 'newest_to_oldest' };
  });
  protected readonly filter = fields(this.#values);

  /**
   * An arrow function, because the footer receives it as a value and `this` has to stay bound.
   */
  protected readonly save = (): unknown => this.handle.dismiss(this.#values());

  protected clear(): void {
    // Passes an object instead of nothing, because the session list ignores a missing result and
    // would keep its old filter.
    void this.handle.dismiss(NO_FILTER);
  }
}
