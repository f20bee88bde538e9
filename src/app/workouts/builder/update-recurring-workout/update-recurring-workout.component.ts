/*
 * Wraps the shared series question for updating a client's plan and turns its yes or no into the
 * modal's result. The tick for later days is bound both ways to a local signal, which is read once
 * an answer arrives. The update itself is left to the opener.
 */
import { Component, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SeriesQuestionComponent } from '@core/ui/series-question/series-question.component';
import { isInSeries } from '../../assigned-plan';
import type { QzPlan } from '../plan-form';

/**
 * Asks for confirmation before changing a client's copy of a plan, and whether to change later days of its
 * series too.
 */
@Component({
  selector: 'app-update-recurring-workout',
  imports: [PlainDirective, SeriesQuestionComponent],
  template: `
    <app-series-question
      title="Update confirmation"
      yes="Update"
      also="Also update the related future recurring workout plan assignments"
      [isSeries]="isInSeries(workout())"
      [(isForAll)]="isRecurring"
      (answered)="answer($event)"
    >
      Are you sure you want to update this workout for <span [plain]="client().shownName"></span>?
    </app-series-question>
  `,
})
export class UpdateRecurringWorkout {
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm?: true;
    readonly isRecurring: boolean;
  }>();
  readonly workout = input<QzPlan>({});
  readonly client = input<Pick<ClientModel, 'shownName'>>(new ClientModel());

  protected readonly isRecurring = signal(false);
  /**
   * Templates reach only members of the class, so the imported function is exposed here.
   */
  protected readonly isInSeries = isInSeries;

  protected answer(isYes: boolean): void {
    const isRecurring = this.isRecurring();
    // Spreading `false` adds nothing, so a no gives `dismissed` and `isRecurring` without
    // `isConfirm`. `isRecurring` may be true even then, so check `isConfirm` first.
    void this.handle.dismiss({ dismissed: true, ...(isYes && { isConfirm: true }), isRecurring });
  }
}
