/*
 * Edits a copy of the given date in a modal and hands it back to the opener once it passes the
 * check. The opener's own date changes only if it takes over that result.
 */
import { Component, input, linkedSignal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { trainingDay } from '@core/records/days';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { recordDayError } from '../../assigned-plan';

/** Lets the user choose the date of the workout. */
@Component({
  selector: 'app-qz-workout-client-record-date',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Completed date">
      <app-field label="Completed date" [isShort]="true" [hasError]="errors.has('date')">
        <app-date-control controlId="workout-record-date" [max]="today" [(model)]="date" />
      </app-field>
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class QzWorkoutClientRecordDate {
  readonly handle = injectModal<{ readonly date: string }>();
  readonly recordDate = input('');
  /**
   * Follows the input but can be edited, so `recordDate` keeps the original, which the check below
   * needs as well.
   */
  protected readonly date = linkedSignal(() => this.recordDate());
  protected readonly today = trainingDay();
  protected readonly errors = new FieldErrors(() => ({
    date: recordDayError(this.date(), this.recordDate()),
  }));
  /**
   * If the check fails, `dismiss` isn't reached, and the modal stays open with the field marked.
   */
  protected readonly save = () => this.errors.check() && this.handle.dismiss({ date: this.date() });
}
