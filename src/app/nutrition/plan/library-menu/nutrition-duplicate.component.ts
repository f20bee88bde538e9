/*
 * Sends the request to copy a plan under a new name and closes with the renamed plan as its
 * result. The name starts empty rather than with that of the source plan. A failed check or a
 * write that isn't stored leaves the modal open with the name as typed.
 */
import { Component, inject, input, signal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { NutritionPlanModel } from '../../nutrition-plan.model';
import { NutritionService } from '../../nutrition.service';

/** Asks for the name of a plan's copy, and saves it. */
@Component({
  selector: 'app-nutrition-duplicate-modal',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="'Duplicate - ' + nutrition().name">
      <app-field label="Name" [hasError]="errors.has('newName')">
        <input type="text" maxlength="255" autocomplete="off" [(ngModel)]="newName" />
      </app-field>
      <app-save-footer slot="foot" text="Duplicate nutrition plan" [save]="save" />
    </app-modal-frame>
  `,
})
export class NutritionDuplicateModal {
  readonly #nutritions = inject(NutritionService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal<{ readonly duplicatedNutrition: NutritionPlanModel }>();

  readonly nutrition = input(new NutritionPlanModel());
  protected readonly newName = signal('');
  /**
   * A name of spaces counts as missing, but an accepted name is sent as typed, without trimming.
   */
  protected readonly errors = new FieldErrors(() => ({
    newName: !this.newName().trim() && 'Enter a nutrition plan name',
  }));

  /**
   * An arrow function, as the footer receives it as a value and calls it without this component as
   * `this`.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // The id stays that of the source plan, as the request names the plan to copy by it.
    const duplicatedNutrition = new NutritionPlanModel({ ...this.nutrition(), name: this.newName() });
    const stored = await this.#writes.runWrite({
      send: () => this.#nutritions.duplicateNutrition(duplicatedNutrition),
      adds: 'nutrition plan',
      ok: 'Nutrition plan duplicated',
      refused: 'An error occurred. Please try again',
    });
    if (stored) await this.handle.dismiss({ duplicatedNutrition });
  };
}
