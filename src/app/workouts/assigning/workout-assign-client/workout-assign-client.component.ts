import { Component, computed, inject, input, signal } from '@angular/core';
import { Choices } from '@core/data/choices';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ClientSelectionComponent } from '@core/people/client-selection/client-selection.component';
import { ClientService } from '@core/people/client.service';
import { selectedCount } from '@core/records/selection-summary';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { assignmentFaults, newAssignment } from '@core/ui/recurring-assignment/recurring-assignment';
import { RecurringAssignmentForm } from '@core/ui/recurring-assignment/recurring-assignment.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { WorkoutModel } from '../../workout.model';
import { AssigningService } from '../assigning.service';
import { NO_EMAIL } from '../plan-email/plan-email';
import { PlanEmailComponent } from '../plan-email/plan-email.component';

/** Gives a plan to any number of clients at once. */
@Component({
  selector: 'app-workout-assign-client-modal',
  imports: [FORM, ModalFrameComponent, PlanEmailComponent, RecurringAssignmentForm, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="workout().name">
      <app-link-field
        label="Clients"
        [value]="count()"
        [hasError]="errors.has('assignedClientIds')"
        (follow)="openClientSelection()"
      />
      <app-recurring-assignment [errors]="errors" [(assignment)]="assignment" />
      <app-plan-email [plan]="workout()" [clients]="chosen()" [(email)]="email" />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class WorkoutAssignClientModal {
  readonly #assigning = inject(AssigningService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  readonly workout = input<Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'>>(new WorkoutModel());

  readonly #all = new Choices('clients', () => this.#clients.getAll());
  readonly #clients = inject(ClientService);
  readonly #assignedClientIds = signal<readonly string[]>([]);
  protected readonly chosen = computed(() => {
    const ids = new Set(this.#assignedClientIds());
    return this.#all.rows().filter(({ id }) => ids.has(id));
  });
  protected readonly count = computed(() => selectedCount(this.#assignedClientIds().length, 'client'));
  protected readonly assignment = signal(newAssignment());
  protected readonly email = signal(NO_EMAIL);
  protected readonly errors = new FieldErrors(() =>
    assignmentFaults(this.assignment(), { assignedClientIds: !this.#assignedClientIds().length }),
  );

  constructor() {
    void this.#all.load();
  }

  protected async openClientSelection(): Promise<void> {
    if (!this.#all.isLoaded()) await this.#loader.duringVisit(() => this.#all.load());
    if (!this.#all.isLoaded()) return;
    const choice = await this.#modal.openModal(ClientSelectionComponent, {
      clients: this.#all.rows(),
      selectedIds: this.#assignedClientIds(),
    });
    if (choice?.clients) this.#all.rows.set(choice.clients);
    if (choice?.isChanges) this.#assignedClientIds.set(choice.selectedIds ?? []);
  }

  protected readonly save = async (): Promise<void> => {
    const isAssigned = await this.#assigning.assign(
      { client_ids: this.#assignedClientIds(), workout_id: this.workout().id },
      { assignment: this.assignment(), email: this.email(), errors: this.errors },
    );
    if (isAssigned) await this.handle.dismiss({ isUpdate: true });
  };
}
