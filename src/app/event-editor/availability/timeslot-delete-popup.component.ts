/*
 * Offers a switch and two buttons, and hands the choice to the opener through `handle`. Both
 * buttons report the state of the switch, but only Delete adds `isConfirm`, so the opener has to
 * check that before it acts on `isDeleteRecurring`. The text under the switch follows its state.
 */
import { Component, input, signal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

/** Asks whether to delete only one time slot of a series, or the future ones too. Doesn't send the request. */
@Component({
  selector: 'app-timeslot-delete-popup-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame title="Remove availability" [answers]="answers" [close]="back">
      <p>Would you like to remove this single {{ type() }} time window, or remove all future ones as well?</p>
      <app-switch-field [label]="'Also remove future recurring ' + type() + '?'" [(isOn)]="isDeleteRecurring">
        @if (isDeleteRecurring() ? keptBookings().all : keptBookings().one; as text) {
          <p slot="under" class="form-note" [innerHTML]="text | safe"></p>
        }
      </app-switch-field>
    </app-popup-frame>
  `,
})
export class TimeslotDeletePopupComponent {
  /**
   * `isConfirm` is either true or absent, never false.
   */
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm?: true;
    readonly isDeleteRecurring: boolean;
  }>();
  /** "Available" or "Unavailable". */
  readonly type = input('');
  /** Texts about the trainer's bookings at this time. */
  readonly keptBookings = input({ one: '', all: '' });
  /**
   * Off at first, so future slots are only removed if the user asks for it.
   */
  protected readonly isDeleteRecurring = signal(false);

  /**
   * Must stay above `answers`: fields are initialised in order, and `answers` reads it at once.
   */
  protected readonly back = () =>
    this.handle.dismiss({ dismissed: true, isDeleteRecurring: this.isDeleteRecurring() });
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: this.back },
    {
      text: 'Delete',
      isMain: true,
      // Reads the switch when tapped. A value taken while the list is built would always be false.
      act: () =>
        this.handle.dismiss({
          dismissed: true,
          isConfirm: true,
          isDeleteRecurring: this.isDeleteRecurring(),
        }),
    },
  ];

  constructor() {
    closeWithPage(this.handle);
  }
}
