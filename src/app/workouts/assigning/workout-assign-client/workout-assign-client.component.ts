/*
 * Collects clients, a schedule and an optional email in three signals that the child forms edit
 * through two-way bindings. The chosen clients also feed the email part. `save` bundles the
 * signals for the assigning service and closes the modal once that reports success.
 */
import { Component, inject, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientsFieldComponent } from '@core/people/clients-field.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { assignmentErrors, newAssignment } from '@core/ui/recurring-assignment/recurring-assignment';
import { RecurringAssignmentForm } from '@core/ui/recurring-assignment/recurring-assignment.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { WorkoutModel } from '../../workout.model';
import { AssigningService } from '../assigning.service';
import { NO_EMAIL } from '../plan-email/plan-email';
import { PlanEmailComponent } from '../plan-email/plan-email.component';

/** Assigns a plan to several clients at once. */
@Component({
  selector: 'app-workout-assign-client-modal',
  imports: [
    ClientsFieldComponent,
    ModalFrameComponent,
    PlanEmailComponent,
    RecurringAssignmentForm,
    SaveFooterComponent,
  ],
  template: `
    <app-modal-frame [title]="workout().name">
      <app-clients-field [hasError]="errors.has('clients')" [(chosen)]="clients" />
      <app-recurring-assignment [errors]="errors" [(assignment)]="assignment" />
      <app-plan-email [plan]="workout()" [clients]="clients()" [(email)]="email" />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class WorkoutAssignClientModal {
  readonly #assigning = inject(AssigningService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  /**
   * The default gives the template and `save` a plan to read when no input is passed.
   */
  readonly workout = input<Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'>>(new WorkoutModel());

  protected readonly clients = signal<readonly ClientModel[]>([]);
  protected readonly assignment = signal(newAssignment());
  protected readonly email = signal(NO_EMAIL);
  /**
   * The schedule's own errors, plus `clients`, which is true while nobody is chosen. Choosing one
   * client makes it false.
   */
  protected readonly errors = new FieldErrors(() =>
    assignmentErrors(this.assignment(), { clients: !this.clients().length }),
  );

  /**
   * Checks nothing itself: `errors` goes along to `assign`, together with the values that it
   * covers.
   */
  protected readonly save = async (): Promise<void> => {
    // Only the ids of the clients are sent, in the order chosen; the name, schedule, email and
    // errors travel separately from the request's ids.
    const isAssigned = await this.#assigning.assign(
      { client_ids: this.clients().map(({ id }) => id), workout_id: this.workout().id },
      { name: this.workout().name, assignment: this.assignment(), email: this.email(), errors: this.errors },
    );
    // Without success the modal stays open and the entries are kept.
    if (isAssigned) await this.handle.dismiss({ isUpdate: true });
  };
}
