/*
 * Lists the custom fields of an assessment, with a number input and a menu for each. Typing a
 * value only changes the shared assessment, to be saved later by the parent. Editing or removing a
 * field goes through a dialog or the removal service first, and the outcome is then mirrored in
 * the assessment, matched by id. As these steps wait for the user and the service, they work on
 * the assessment as it is afterwards, not on a copy from before.
 */
import { Component, inject, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline, ellipsisVertical, trashOutline } from 'ionicons/icons';
import type { Choices } from '@core/data/choices';
import { ModalService } from '@core/feedback/modal.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FORM } from '@core/ui/form';
import { type AssessmentCustomField, AssessmentModel, withCustom } from '../assessment.model';
import type { AssessmentMeasurement } from '../assessment.service';
import type { Value } from '../measures';
import { AssessmentCustomFieldModalComponent } from './assessment-custom-field-modal.component';
import { CustomFieldRemoval } from './custom-field-removal';
import { NextFieldDirective } from './next-field.directive';

addIcons({ createOutline, ellipsisVertical, trashOutline });

/**
 * The custom fields. Adding, renaming or removing a field is saved at once, for all clients. The values are saved with
 * the assessment.
 */
@Component({
  selector: 'app-assessment-custom-fields-component',
  imports: [FORM, IonIcon, NextFieldDirective],
  template: `
    <div nextField>
      @for (field of assessment().customs; track field.id) {
        <app-field [isShort]="true">
          <span slot="label" [plain]="field.name"></span>
          <app-number-control
            decimal="true"
            [isExact]="true"
            [canBeEmpty]="true"
            [suffix]="field.measurement"
            [model]="field.value"
            (modelChange)="change(field, $event)"
          />
          <button type="button" class="icon-button" aria-label="More" (click)="openActionsMenu(field)">
            <ion-icon name="ellipsis-vertical" />
          </button>
        </app-field>
      } @empty {
        <p class="info" role="status">No custom fields found</p>
      }
    </div>
  `,
  // Leaves room for the floating button, so that it doesn't cover a field.
  styles: ':host { display: block; padding-bottom: 88px; }',
})
export class AssessmentCustomFieldsComponent {
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #removal = inject(CustomFieldRemoval);

  readonly assessment = model.required<AssessmentModel>();
  readonly measurements = input.required<Choices<AssessmentMeasurement>>();

  /**
   * Works through update, so the value is put into the latest assessment even if another field has
   * changed since the list was drawn.
   */
  protected change(field: AssessmentCustomField, value: Value): void {
    this.assessment.update((assessment) => withCustom(assessment, field, value));
  }

  protected openActionsMenu(field: AssessmentCustomField): void {
    void this.#menu.open(field.name ?? '', [
      { text: 'Edit', icon: 'create-outline', act: () => this.openCustomFieldForm(field) },
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#onDelete(field) },
    ]);
  }

  /**
   * Adds a field if none is given. The dialog gets the whole list object and not just its rows, so
   * it can open while the units are still loading and fill in when they arrive.
   */
  async openCustomFieldForm(field?: AssessmentCustomField): Promise<void> {
    const inputs = { field, measurements: this.measurements() };
    const closed = await this.#modal.openModal(AssessmentCustomFieldModalComponent, inputs);
    // Closed without a result, so nothing was saved and the assessment stays as it is.
    if (!closed) return;
    // The dialog has already removed the field through the service, so only the list in the form
    // is left to update.
    if (closed.isDeleted) this.#removeField(closed.field);
    else this.#setField(closed.field);
  }

  /**
   * The service comes first: if the removal is declined or fails, the field and its value stay in
   * the form.
   */
  async #onDelete(field: AssessmentCustomField): Promise<void> {
    if (await this.#removal.remove(field)) this.#removeField(field);
  }

  /**
   * Matches by id and not by object, because each change to the assessment may have replaced the
   * field's object in the meantime.
   */
  #removeField({ id }: AssessmentCustomField): void {
    this.#updateFields((customs) => customs.filter((other) => other.id !== id));
  }

  /** Adds or changes a field, but keeps its value in the form, which may have been typed since. */
  #setField({ id, name, measurement }: AssessmentCustomField): void {
    // With fields 1 and 2 in the form, a result with id 2 changes the second in place, and one
    // with id 3 is appended without a value. Copying the existing entry first is what keeps its
    // typed value, as the value in the dialog's result may be older.
    this.#updateFields((customs) =>
      customs.some((other) => other.id === id)
        ? customs.map((other) => (other.id === id ? { ...other, name, measurement } : other))
        : [...customs, { id, name, measurement }],
    );
  }

  /**
   * Builds a new model each time, because a signal compares by reference and wouldn't report a
   * change made inside the old one. The given function must likewise return a new list and leave
   * the old one alone.
   */
  #updateFields(change: (customs: AssessmentModel['customs']) => AssessmentModel['customs']): void {
    this.assessment.update(
      (assessment) => new AssessmentModel({ ...assessment, customs: change(assessment.customs) }),
    );
  }
}
