/*
 * Collects a plan, a schedule and an email choice for one client, and hands them to the assigning
 * service. Each part of the form writes to its own signal, and the error checks read those
 * signals. The plan comes from a second modal opened on top of this one. Saving closes the modal
 * only if the service reports success.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { FieldErrors } from '@core/ui/field/field-errors';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { assignmentErrors, newAssignment } from '@core/ui/recurring-assignment/recurring-assignment';
import { RecurringAssignmentForm } from '@core/ui/recurring-assignment/recurring-assignment.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ChosenPlanComponent } from '@app/workouts/assigning/chosen-plan/chosen-plan.component';
import type { NutritionPlanModel } from '../../nutrition-plan.model';
import { NutritionAssigningService } from '../nutrition-assigning.service';
import { NutritionEmailComponent } from '../nutrition-email.component';
import { NutritionSelection } from '../nutrition-selection/nutrition-selection.component';

/** Assigns a nutrition plan to one client. */
@Component({
  selector: 'app-assign-nutrition',
  imports: [
    ChosenPlanComponent,
    ModalFrameComponent,
    NutritionEmailComponent,
    RecurringAssignmentForm,
    SaveFooterComponent,
  ],
  template: `
    <app-modal-frame title="Assign nutrition plan">
      <app-chosen-plan
        label="Nutrition"
        placeholder="Select nutrition..."
        [name]="plan()?.name"
        [hasError]="errors.has('nutrition_id')"
        (choose)="choose()"
      />
      <app-recurring-assignment [errors]="errors" [(assignment)]="assignment" />
      <app-nutrition-email [clients]="clients()" [(isOn)]="isEmailed" />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class AssignNutrition {
  readonly #assigning = inject(NutritionAssigningService);
  readonly #modal = inject(ModalService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  readonly client = input(new ClientModel());

  /**
   * The email switch takes a list, so the one client is wrapped in an array.
   */
  protected readonly clients = computed(() => [this.client()]);
  /**
   * Null until a plan is chosen, which counts as an error under nutrition_id.
   */
  protected readonly plan = signal<NutritionPlanModel | null>(null);
  /**
   * The schedule begins with today as its start date, and a start is required.
   */
  protected readonly assignment = signal(
    newAssignment({ startDate: toDay(now()), isStartRequired: true, repeat: true }),
  );
  protected readonly isEmailed = signal(false);
  /**
   * The missing plan is checked along with the schedule, so one check covers the whole form.
   */
  protected readonly errors = new FieldErrors(() =>
    assignmentErrors(this.assignment(), { nutrition_id: !this.plan() }),
  );

  protected async choose(): Promise<void> {
    // Passes the current choice along so that the selection can mark it and put it first.
    const choice = await this.#modal.openModal(NutritionSelection, { selectedNutritionId: this.plan()?.id });
    // Closing the selection without a choice gives no result, and the earlier plan then stays.
    if (choice) this.plan.set(choice.selectedNutrition);
  }

  /**
   * Handed to the footer as a value, so it is an arrow function that keeps its this.
   */
  protected readonly save = async (): Promise<void> => {
    // The plan's id and name may be undefined here. The service runs the error checks before it
    // builds a request, so a form without a plan is refused there.
    const isAssigned = await this.#assigning.assign(
      { client_id: this.client().id, nutrition_id: this.plan()?.id },
      {
        name: this.plan()?.name,
        assignment: this.assignment(),
        isEmailed: this.isEmailed(),
        errors: this.errors,
      },
    );
    // A failed or refused assignment leaves the modal and its values as they are.
    if (isAssigned) await this.handle.dismiss({ isUpdate: true });
  };
}
