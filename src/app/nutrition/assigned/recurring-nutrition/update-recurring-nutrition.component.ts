/*
 * Asks for confirmation of a change to a client's plan and hands the answer to whoever opened the
 * modal. The tick for future assignments arrives through a two-way binding, and is read when the
 * question reports yes or no.
 */
import { Component, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SeriesQuestionComponent } from '@core/ui/series-question/series-question.component';
import { NutritionPlanModel } from '../../nutrition-plan.model';

/** Asks before changing a client's plan. */
@Component({
  selector: 'app-update-recurring-nutrition',
  imports: [PlainDirective, SeriesQuestionComponent],
  template: `
    <app-series-question
      title="Update confirmation"
      yes="Update"
      also="Also update the related future recurring nutrition plan assignments"
      [isSeries]="nutrition().is_recurring"
      [(isForAll)]="isRecurring"
      (answered)="answer($event)"
    >
      Are you sure you want to update this nutrition plan for <span [plain]="client().shownName"></span>?
    </app-series-question>
  `,
})
export class UpdateRecurringNutrition {
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm?: true;
    /**
     * Reported after a no as well, so it does not by itself mean that anything is to be updated.
     */
    readonly isRecurring: boolean;
  }>();
  readonly nutrition = input(new NutritionPlanModel());
  readonly client = input<Pick<ClientModel, 'shownName'>>(new ClientModel());
  protected readonly isRecurring = signal(false);

  protected answer(isYes: boolean): void {
    const isRecurring = this.isRecurring();
    // A yes with the box clear gives dismissed true, isConfirm true and isRecurring false; a no
    // leaves isConfirm out altogether.
    void this.handle.dismiss({ dismissed: true, ...(isYes && { isConfirm: true }), isRecurring });
  }
}
