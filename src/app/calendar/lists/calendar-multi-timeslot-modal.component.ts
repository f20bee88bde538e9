/*
 * Lists time slots as buttons, each with its text and its trainer's name, and closes the modal
 * with the one tapped. The opener passes slots and trainers separately, and `entries` joins them
 * by trainer id.
 */
import { Component, computed, input } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import type { TrainerModel } from '@core/people/trainer.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import type { BlockFrameModel } from '../block-frame.model';
import { timeslotText } from '../timeslot-text';

/** Asks which of a day's time slots to edit. */
@Component({
  selector: 'app-calendar-multi-timeslot-modal-component',
  imports: [ModalFrameComponent, PlainDirective],
  template: `
    <app-modal-frame title="Select time slot">
      <p class="note">Please select one of the time slots below and continue working</p>
      @for (entry of entries(); track $index) {
        <button type="button" class="row plain" (click)="handle.dismiss({ timeslot: entry.timeslot })">
          <span class="row-body">
            <span class="row-title" [plain]="entry.text"></span>
            <span class="row-text" [plain]="entry.trainer"></span>
          </span>
        </button>
      }
    </app-modal-frame>
  `,
  styles: `
    .note {
      margin: 16px;
    }
  `,
})
export class CalendarMultiTimeslotModalComponent {
  /**
   * A dismissal from a row carries the slot wrapped in an object, so the opener reads `timeslot`
   * from the result.
   */
  readonly handle = injectModal<{ readonly timeslot: BlockFrameModel }>();

  readonly blockFrames = input<readonly BlockFrameModel[]>([]);
  readonly trainers = input<readonly TrainerModel[]>([]);
  /**
   * Each entry keeps the slot object itself next to its texts, so a tap returns the very object
   * that was passed in. The order of the input is kept.
   */
  protected readonly entries = computed(() =>
    this.blockFrames().map((timeslot) => ({
      timeslot,
      text: timeslotText(timeslot),
      trainer: `Trainer: ${this.#nameOf(timeslot.trainer_id)}`,
    })),
  );

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Falls back to the sign for "no trainer" if the id is missing or isn't in the list. The `||`
   * also covers a trainer whose full name is empty, which `??` would let through.
   */
  #nameOf(id: string | null | undefined): string {
    const trainer = this.trainers().find((other) => other.id === id);
    return trainer?.fullName || TrainerConstants.NO_ASSIGNED_TRAINER.sign;
  }
}
