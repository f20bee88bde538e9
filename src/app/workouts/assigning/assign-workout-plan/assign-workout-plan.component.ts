/*
 * Collects a plan, a recurring assignment and an email choice for one client, and hands all three
 * to AssigningService on save. The workout input seeds the plan signal, which the selection dialog
 * can then replace. The child components write their edits back into the assignment and email
 * signals, so save reads the latest values from there. The same errors object marks fields in the
 * template and goes to the service, whose check decides whether a request is sent.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { FieldErrors } from '@core/ui/field/field-errors';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { assignmentErrors, newAssignment } from '@core/ui/recurring-assignment/recurring-assignment';
import { RecurringAssignmentForm } from '@core/ui/recurring-assignment/recurring-assignment.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { AssignedPlan } from '../../assigned-plan';
import { AssigningService } from '../assigning.service';
import { ChosenPlanComponent } from '../chosen-plan/chosen-plan.component';
import { NO_EMAIL } from '../plan-email/plan-email';
import { PlanEmailComponent } from '../plan-email/plan-email.component';
import { WorkoutSelection } from '../workout-selection/workout-selection.component';

/** Assigns a plan to one client. */
@Component({
  selector: 'app-assign-workout-plan',
  imports: [
    ChosenPlanComponent,
    ModalFrameComponent,
    PlanEmailComponent,
    RecurringAssignmentForm,
    SaveFooterComponent,
  ],
  template: `
    <app-modal-frame title="Assign workout plan">
      <app-chosen-plan
        label="Workout plan"
        placeholder="Select workout..."
        [name]="plan()?.name"
        [hasError]="errors.has('workout_id')"
        (choose)="choose()"
      />
      <app-recurring-assignment [errors]="errors" [(assignment)]="assignment" />
      <app-plan-email [plan]="plan()" [clients]="clients()" [(email)]="email" />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class AssignWorkoutPlan {
  readonly #assigning = inject(AssigningService);
  readonly #modal = inject(ModalService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  readonly client = input(new ClientModel());
  /** The initial plan. May be the client's own copy, with changes. */
  readonly workout = input<AssignedPlan>();

  /**
   * A list because the email part takes several clients. With this one entry, its notice about a
   * missing address leaves out the name.
   */
  protected readonly clients = computed(() => [this.client()]);
  /**
   * Can be set by hand, but a later change of the workout input replaces the plan that the user
   * has picked.
   */
  protected readonly plan = linkedSignal<AssignedPlan | undefined>(() => this.workout());
  protected readonly assignment = signal(newAssignment());
  protected readonly email = signal(NO_EMAIL);
  /**
   * While no plan is set, workout_id is true and counts as an error. The template looks it up
   * under the same key.
   */
  protected readonly errors = new FieldErrors(() =>
    assignmentErrors(this.assignment(), { workout_id: !this.plan() }),
  );

  protected async choose(): Promise<void> {
    const choice = await this.#modal.openModal(WorkoutSelection, { selectedWorkoutId: this.plan()?.id });
    // Closing the selection without a choice keeps the current plan.
    if (choice) this.plan.set(choice.selectedWorkout);
  }

  /**
   * An arrow function in a field, because the template passes it to the footer as a plain value
   * and it must keep its this.
   */
  protected readonly save = async (): Promise<void> => {
    const isAssigned = await this.#assigning.assign(
      {
        client_ids: [this.client().id],
        workout_id: this.plan()?.id,
        workout_assign_id: this.plan()?.assign_id,
      },
      { name: this.plan()?.name, assignment: this.assignment(), email: this.email(), errors: this.errors },
    );
    // After a false result the dialog stays open with its input, so the user can correct it and
    // save again.
    if (isAssigned) await this.handle.dismiss({ isUpdate: true });
  };
}
