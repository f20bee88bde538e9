/*
 * Shows the facts of one class and turns the client's tap into a modal result. The event, its
 * display texts and the booking info come in as required inputs and are merged into a single list
 * of label and value pairs, which the template renders in order. Both booking buttons go through
 * the same method, which closes the modal with a confirmation. Booking itself is left to whoever
 * opened the popup and reads that result.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { barbellOutline, peopleOutline } from 'ionicons/icons';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import type { BookingPermissionModel } from '../booking/booking-permission.model';
import type { EventDisplay } from '../event-row/event-display';
import type { EventModel } from '../event.model';

addIcons({ barbellOutline, peopleOutline });

/** Asks a client who taps a recurring class whether to book one date or several. */
@Component({
  selector: 'app-event-book-class-options-component',
  imports: [IonIcon, PlainDirective, PopupFrameComponent],
  template: `
    <app-popup-frame title="Class options" [answers]="answers">
      <dl class="facts">
        @for (fact of facts(); track $index) {
          <div>
            <dt>{{ fact[0] }}</dt>
            <dd [plain]="fact[1]"></dd>
          </div>
        }
      </dl>
      <div class="ways">
        <button type="button" (click)="choose(false)"><ion-icon name="barbell-outline" />Book class</button>
        <button type="button" (click)="choose(true)">
          <ion-icon name="people-outline" />Book multiple classes
        </button>
      </div>
    </app-popup-frame>
  `,
  styles: `
    .ways {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
      margin-top: 16px;
    }

    button {
      display: flex;
      flex-direction: column;
      gap: 6px;
      align-items: center;
      padding: 16px 8px;
      border-radius: 14px;
      background: var(--fill);
      font: 700 15px/20px var(--ion-font-family);
      text-align: center;
    }

    ion-icon {
      color: var(--brand-ink);
      font-size: 28px;
    }
  `,
})
export class EventBookClassOptionsComponent {
  readonly #price = inject(PricePipe);
  /**
   * The result type allows isMultiBooking to be true or absent, never false, so callers can test
   * it by truthiness. Closing without a result means that nothing was chosen.
   */
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm: true;
    readonly isMultiBooking?: true;
  }>();
  readonly event = input.required<EventModel>();
  readonly eventDisplay = input.required<EventDisplay>();
  readonly bookingInfo = input.required<BookingPermissionModel>();

  /**
   * Recomputed when any of the three inputs changes. Name and time are unconditional. Location,
   * spaces left and cost are added in that order, each under its own condition.
   */
  protected readonly facts = computed((): readonly (readonly [string, string])[] => {
    const { date, end, cost } = this.event();
    const { title, locationName } = this.eventDisplay();
    const { class_details, event_cost } = this.bookingInfo();
    // class_details may be missing. The empty object then leaves all three settings undefined, so
    // the line about spaces is skipped and the price isn't hidden.
    const { display_class_left_spaces, left_spaces_title, hide_schedule_rate } = class_details ?? {};
    const time = [date, end].map((one) => format('h:mm a', one, DATE_TIME_PATTERN)).join(' - ');
    const facts: [string, string][] = [
      ['Name:', title],
      ['Time:', time],
    ];
    if (locationName) facts.push(['Location:', locationName]);
    // Needs both the setting and a text. The label is empty, so the text stands alone in its row.
    if (display_class_left_spaces && left_spaces_title) facts.push(['', left_spaces_title]);
    // The price may have changed since the list was loaded.
    const price = event_cost ?? cost;
    // As ?? replaces just null and undefined, an event_cost of 0 wins over a cost of 20, and the
    // falsy price then drops the row. Without an event_cost, the 20 is formatted and shown.
    return hide_schedule_rate || !price ? facts : [...facts, ['Cost:', this.#price.transform(price)]];
  });
  protected readonly answers: readonly PopupAnswer[] = [{ text: 'Cancel', act: () => this.handle.dismiss() }];

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Spreading false adds no key, so choose(false) dismisses with { dismissed: true, isConfirm:
   * true }, and choose(true) adds isMultiBooking: true.
   */
  protected choose(isMultiBooking: boolean): void {
    void this.handle.dismiss({ dismissed: true, isConfirm: true, ...(isMultiBooking && { isMultiBooking }) });
  }
}
