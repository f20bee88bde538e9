/*
 * Puts a yes-or-no question about removing a plan and hands the answer to whoever opened the
 * modal; nothing is removed here. The choice about later days is bound two-way to a signal, and
 * the `answered` event closes the modal with that signal's current value.
 */
import { Component, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SeriesQuestionComponent } from '@core/ui/series-question/series-question.component';
import { isInSeries } from '../assigned-plan';
import type { ClientPlan } from '../workout-days/day-items';

/**
 * Asks for confirmation before removing a client's plan, and whether to remove later days of its series too.
 */
@Component({
  selector: 'app-remove-recurring-workout',
  imports: [PlainDirective, SeriesQuestionComponent],
  template: `
    <app-series-question
      title="Removal confirmation"
      yes="Remove"
      also="Also remove the related future recurring workout plan assignments"
      [isSeries]="isInSeries(workout())"
      [(isForAll)]="isDeleteRecurring"
      (answered)="answer($event)"
    >
      Are you sure you want to remove this workout from <span [plain]="client().shownName"></span>?
    </app-series-question>
  `,
})
export class RemoveRecurringWorkout {
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm?: true;
    readonly isDeleteRecurring: boolean;
  }>();
  readonly workout = input.required<Pick<ClientPlan, 'is_recurring' | 'assigned_date'>>();
  readonly client = input.required<Pick<ClientModel, 'shownName'>>();

  protected readonly isDeleteRecurring = signal(false);
  protected readonly isInSeries = isInSeries;

  protected answer(isYes: boolean): void {
    const isDeleteRecurring = this.isDeleteRecurring();
    // `isConfirm` is left out, not set to false, when the user declines, because spreading `false`
    // adds no keys. Declining with the series option on gives { dismissed: true,
    // isDeleteRecurring: true }, so a caller must check `isConfirm` before acting on
    // `isDeleteRecurring`.
    void this.handle.dismiss({ dismissed: true, ...(isYes && { isConfirm: true }), isDeleteRecurring });
  }
}
