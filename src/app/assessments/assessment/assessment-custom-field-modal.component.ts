/*
 * A dialog that adds a custom field, or changes or removes one that has an id. The name and unit
 * start from the given field and are edited in local signals, so nothing reaches the opener until
 * the service has accepted the change. Saving checks the name, asks for confirmation if the field
 * exists, sends it and then closes with the resulting field. Removal closes with the same kind of
 * result plus a mark, and it is up to the opener to apply either one to its assessment.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import type { Choices } from '@core/data/choices';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { markup } from '@core/records/markup';
import { isEmpty } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { AssessmentCustomField } from '../assessment.model';
import { type AssessmentMeasurement, AssessmentService } from '../assessment.service';
import { CustomFieldRemoval } from './custom-field-removal';

addIcons({ trashOutline });

/** Adds, changes or removes a custom field for all clients. */
@Component({
  selector: 'app-assessment-custom-field-modal-component',
  imports: [FORM, IonIcon, ModalFrameComponent, RetryComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="(field().id ? 'Update' : 'Add') + ' custom field'">
      @if (field().id) {
        <button slot="end" type="button" class="bar-button" aria-label="Remove" (click)="remove()">
          <ion-icon name="trash-outline" />
        </button>
      }
      <app-retry [lists]="[measurements()]" />
      <app-field label="Field name" [hasError]="errors.has('name')">
        <input type="text" maxlength="255" [(ngModel)]="name" />
      </app-field>
      <app-field label="Field type" [isShort]="true" [isSelect]="true">
        <select [(ngModel)]="measurement">
          @for (unit of measurements().rows(); track unit.id) {
            <option [value]="unit.id">{{ unit.name }}</option>
          }
        </select>
      </app-field>
      <app-save-footer slot="foot" [disabled]="!measurements().isLoaded()" [save]="onSave" />
    </app-modal-frame>
  `,
})
export class AssessmentCustomFieldModalComponent {
  readonly #assessments = inject(AssessmentService);
  readonly #removal = inject(CustomFieldRemoval);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly field: AssessmentCustomField; readonly isDeleted?: true }>();
  /**
   * The default has no id, and a field without an id is treated as one to add.
   */
  readonly field = input<AssessmentCustomField>({});
  /** May still be loading. */
  readonly measurements = input.required<Choices<AssessmentMeasurement>>();

  protected readonly name = linkedSignal(() => this.field().name ?? '');
  /**
   * Starts with the unit of the field, or with the first unit if the field has none or its unit is
   * no longer listed: with units 1 and 2, a field with unit 5 starts at 1. It is undefined until
   * the units arrive and is then worked out again, which also replaces an earlier choice.
   */
  protected readonly measurement = linkedSignal(() => {
    const units = this.measurements().rows();
    return (units.find(({ id }) => id === this.field().measurement) ?? units[0])?.id;
  });
  /**
   * The service wants the name of the unit as well as its id, so the chosen id is looked up again
   * here.
   */
  readonly #unit = computed(() =>
    this.measurements()
      .rows()
      .find(({ id }) => id === this.measurement()),
  );
  protected readonly errors = new FieldErrors(() => ({
    name: isEmpty(this.name()) && 'Please enter custom field name',
  }));

  protected readonly onSave = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const { id } = this.field();
    // Starts from the given field, so its id and value are kept, and only the trimmed name and the
    // unit are replaced.
    const field = { ...this.field(), name: this.name().trim(), measurement: this.measurement() };
    const message = markup`If you update '${field.name}', it will also be updated for all other<br/>client assessments that may be using this field and have previous data stored. Are you sure you want to update this?`;
    const saved = await this.#writes.runWrite({
      ...(id ? { ask: { header: 'Update Custom Field', message } } : { adds: 'custom field' }),
      send: () => this.#assessments.saveCustomField(field, this.#unit()?.name),
      ok: `Custom field has been ${id ? 'changed' : 'added'}`,
      refused: 'Unable to change custom field',
      ignoresServiceText: true,
    });
    // The dialog stays open with the input in place, so the user can try again.
    if (!saved) return;
    // An added field gets its id from the reply, as text, because the opener compares ids
    // strictly: 17 becomes '17'. If the reply has no new id, the field keeps the one it had.
    await this.handle.dismiss({ field: { ...field, id: saved['new_id'] ? String(saved['new_id']) : id } });
  };

  /**
   * Closes only after a successful removal. The mark tells the opener to take the field out
   * instead of updating it.
   */
  protected async remove(): Promise<void> {
    const field = this.field();
    if (await this.#removal.remove(field)) await this.handle.dismiss({ field, isDeleted: true });
  }
}
