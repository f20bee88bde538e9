/*
 * Lets the user pick a date and sends it either as a new rest day or as the new date of an
 * existing one. The optional `restDay` input decides both the wording and the request. The picked
 * date flows through `#day`, which the error check and both requests share, and the modal closes
 * with a result only after a successful write.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { toDay } from '@core/records/days';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { RestDay } from '../../workout-days/day-items';
import { WorkoutService } from '../../workout.service';

/** Adds a rest day for a client, or moves one. */
@Component({
  selector: 'app-add-rest-day-modal',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="restDay() ? 'Shift Rest Day' : 'Add Rest Day'">
      <app-field label="Date" [isShort]="true" [hasError]="errors.has('date')">
        <app-date-control controlId="date" [(model)]="date" />
      </app-field>
      <app-save-footer slot="foot" [text]="restDay() ? 'Save' : 'Add'" [save]="save" />
    </app-modal-frame>
  `,
})
export class AddRestDayModal {
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  readonly client = input.required<{ readonly id: string }>();
  /** The rest day to move. If absent, a new one is added. */
  readonly restDay = input<RestDay>();

  /**
   * Starts with the rest day's current date, or empty for a new one. It can be edited, but a
   * change of the `restDay` input sets it back.
   */
  protected readonly date = linkedSignal(() => this.restDay()?.assigned_day);
  readonly #day = computed(() => toDay(this.date()));
  /**
   * A date that `toDay` can't turn into a day counts as an error, so `save` stops before any
   * request.
   */
  protected readonly errors = new FieldErrors(() => ({ date: !this.#day() }));

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // Read once, so that the request and the success message agree on whether this is a move or an
    // addition.
    const restDay = this.restDay();
    const saved = await this.#writes.runWrite({
      send: () =>
        restDay
          ? this.#workouts.shiftRestDay(restDay.id, this.#day())
          : this.#workouts.addRestDay(this.client().id, this.#day()),
      ok: `Rest date has been ${restDay ? 'updated' : 'added'}`,
    });
    if (saved) await this.handle.dismiss({ isUpdate: true });
  };
}
