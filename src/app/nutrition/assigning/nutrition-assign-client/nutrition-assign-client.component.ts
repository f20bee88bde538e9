/*
 * Starts from a given plan and collects the clients who are to get it, a schedule and an email
 * choice. The chosen clients feed the error check, the note about missing email addresses and the
 * request. The assigning service checks and sends the form, and its answer decides whether the
 * modal closes.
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
import { NutritionPlanModel } from '../../nutrition-plan.model';
import { NutritionAssigningService } from '../nutrition-assigning.service';
import { NutritionEmailComponent } from '../nutrition-email.component';

/** Assigns a nutrition plan to several clients. */
@Component({
  selector: 'app-nutrition-assign-client-modal',
  imports: [
    ClientsFieldComponent,
    ModalFrameComponent,
    NutritionEmailComponent,
    RecurringAssignmentForm,
    SaveFooterComponent,
  ],
  template: `
    <app-modal-frame [title]="nutrition().name">
      <app-clients-field label="Clients assignment" [hasError]="errors.has('clients')" [(chosen)]="clients" />
      <app-recurring-assignment [errors]="errors" [(assignment)]="assignment" />
      <app-nutrition-email [clients]="clients()" [(isOn)]="isEmailed" />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class NutritionAssignClientModal {
  readonly #assigning = inject(NutritionAssigningService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  readonly nutrition = input(new NutritionPlanModel());

  /**
   * Replaced as a whole by the clients field through its two-way binding; the array itself is
   * read-only.
   */
  protected readonly clients = signal<readonly ClientModel[]>([]);
  /**
   * A start is required but none is passed in here, unlike in the form for one client, which
   * passes today.
   */
  protected readonly assignment = signal(newAssignment({ isStartRequired: true, repeat: true }));
  protected readonly isEmailed = signal(false);
  /**
   * An empty selection counts as an error under clients, the key that the template asks for.
   */
  protected readonly errors = new FieldErrors(() =>
    assignmentErrors(this.assignment(), { clients: !this.clients().length }),
  );

  protected readonly save = async (): Promise<void> => {
    // Sends client_ids, a list, even for a single client; the form for one client sends client_id
    // instead. Choosing clients 4 and 9 gives their two ids in the order of the selection.
    const isAssigned = await this.#assigning.assign(
      { client_ids: this.clients().map(({ id }) => id), nutrition_id: this.nutrition().id },
      {
        name: this.nutrition().name,
        assignment: this.assignment(),
        isEmailed: this.isEmailed(),
        errors: this.errors,
      },
    );
    // The result tells the opener that something changed; without success the modal stays open for
    // another try.
    if (isAssigned) await this.handle.dismiss({ isUpdate: true });
  };
}
