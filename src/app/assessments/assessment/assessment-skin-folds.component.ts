/*
 * Shows an input in millimetres for each skin fold and writes every change back into the shared
 * assessment as a new record. The total and the average are fields of their own, bound both ways,
 * so the user can enter them directly, for instance when the single folds aren't known.
 */
import { Component, model } from '@angular/core';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { type AssessmentField, type AssessmentModel, withFold } from '../assessment.model';
import type { Value } from '../measures';
import { NextFieldDirective } from './next-field.directive';

/** The skin folds in millimetres, with their total and average. */
@Component({
  selector: 'app-assessment-skin-folds-component',
  imports: [FORM, NextFieldDirective],
  template: `
    <div nextField>
      <div class="form-group">
        @for (entry of assessment().folds; track entry.field) {
          <app-field [label]="entry.name" [isShort]="true">
            <app-number-control
              decimal="true"
              suffix="mm"
              [model]="entry.value"
              (modelChange)="onFoldChange(entry, $event)"
            />
          </app-field>
        }
      </div>
      <div class="form-group">
        <app-field label="Skin Fold Total" [isShort]="true">
          <app-number-control decimal="true" suffix="mm" [(model)]="form.folds_skin_total" />
        </app-field>
        <app-field label="Skin Fold Average" [isShort]="true">
          <app-number-control decimal="true" suffix="mm" [(model)]="form.folds_skin_average" />
        </app-field>
      </div>
    </div>
  `,
})
export class AssessmentSkinFoldsComponent {
  readonly assessment = model.required<AssessmentModel>();
  /**
   * Gives the template a two-way binding for the total and the average, which aren't entries in
   * the list of folds.
   */
  protected readonly form = fields(this.assessment);

  /**
   * Updates from the latest assessment, so that quick changes to different folds don't overwrite
   * each other.
   */
  protected onFoldChange(entry: AssessmentField, value: Value): void {
    this.assessment.update((assessment) => withFold(assessment, entry, value));
  }
}
