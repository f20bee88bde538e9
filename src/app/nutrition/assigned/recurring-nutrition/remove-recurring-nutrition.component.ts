/*
 * Puts a yes or no question about a client's plan and closes with the answer. The question
 * component writes the checkbox state into a signal through a two-way binding, then reports yes or
 * no, and both go into one result for the opener.
 */
import { Component, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SeriesQuestionComponent } from '@core/ui/series-question/series-question.component';
import { NutritionPlanModel } from '../../nutrition-plan.model';

/** Asks before removing a plan from a client. */
@Component({
  selector: 'app-remove-recurring-nutrition',
  imports: [PlainDirective, SeriesQuestionComponent],
  template: `
    <app-series-question
      title="Removal confirmation"
      yes="Remove"
      also="Also remove the related future recurring nutrition plan assignments"
      [isSeries]="nutrition().is_recurring"
      [(isForAll)]="isDeleteRecurring"
      (answered)="answer($event)"
    >
      Are you sure you want to remove this nutrition plan from <span [plain]="client().shownName"></span>?
    </app-series-question>
  `,
})
export class RemoveRecurringNutrition {
  readonly handle = injectModal<{
    readonly dismissed: true;
    /**
     * Present only after a yes, so it has to be tested before isDeleteRecurring is used.
     */
    readonly isConfirm?: true;
    readonly isDeleteRecurring: boolean;
  }>();
  readonly nutrition = input(new NutritionPlanModel());
  readonly client = input<Pick<ClientModel, 'shownName'>>(new ClientModel());
  protected readonly isDeleteRecurring = signal(false);

  protected answer(isYes: boolean): void {
    const isDeleteRecurring = this.isDeleteRecurring();
    // Spreading false adds no key: a no with the box ticked gives dismissed true and
    // isDeleteRecurring true, but no isConfirm.
    void this.handle.dismiss({ dismissed: true, ...(isYes && { isConfirm: true }), isDeleteRecurring });
  }
}
