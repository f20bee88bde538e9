/*
 * Shows the current day of a plan item, lets the user pick another one, and sends the move. The
 * caller's `item` fields pass through unread, so the same form can serve different types of plan.
 * `save` checks the date, skips the request if nothing changed, and closes the modal with a result
 * only after a successful move.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { toDay } from '@core/records/days';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { WorkoutService } from '../../workout.service';

/** Moves one day of a client's plan. The other days of its series stay. */
@Component({
  selector: 'app-shift-date',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Shift assigned date">
      <dl class="facts">
        <div>
          <dt>{{ label() }}</dt>
          <dd [plain]="name()"></dd>
        </div>
      </dl>
      <app-field label="Assigned date" [isShort]="true" [hasError]="errors.has('date')">
        <app-date-control controlId="date" [model]="date()" (modelChange)="date.set(toDay($event))" />
      </app-field>
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ShiftDateComponent {
  readonly #handle = injectModal<{ readonly isUpdate: true }>();
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  readonly label = input.required<string>();
  readonly name = input.required<string>();
  readonly day = input<string | null>();
  /** The request fields that identify the plan and its type. */
  readonly item = input.required<object>();

  /**
   * Starts from `day` and can be edited, but is reset whenever the `day` input changes.
   */
  protected readonly date = linkedSignal(() => toDay(this.day()));
  /**
   * A cleared date is an error, so `save` stops before it sends anything.
   */
  protected readonly errors = new FieldErrors(() => ({ date: !this.date() }));
  protected readonly toDay = toDay;

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const shift_date = this.date();
    // Both sides go through `toDay`, so they compare as days. Reopening 3 May and saving 3 May
    // closes the modal without a request or a result.
    if (shift_date === toDay(this.day())) return void (await this.#handle.dismiss());
    const moved = await this.#writes.runWrite({
      // `shift_date` comes last, so it wins over a field of that name in `item`.
      send: () => this.#workouts.shiftTrainingItem({ ...this.item(), shift_date }),
      ok: 'Moved to new day',
    });
    // If the write fails, the modal stays open with the chosen date.
    if (moved) await this.#handle.dismiss({ isUpdate: true });
  };
}
