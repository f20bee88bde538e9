/*
 * Shows an input for each girth and writes every change back into the shared assessment as a new
 * record. The entry for the total is recognised by its field name and shown as plain text, so it
 * can't be typed over. The waist-to-hip ratio stays editable and is set directly through the form.
 */
import { Component, model } from '@angular/core';
import { roundMoney } from '@core/records/money';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { type AssessmentField, type AssessmentModel, withGirth } from '../assessment.model';
import { TOTAL_FIELD, type Value, measured } from '../measures';
import { NextFieldDirective } from './next-field.directive';

/** The girths, with their total and the waist-to-hip ratio. */
@Component({
  selector: 'app-assessment-girth-component',
  imports: [FORM, NextFieldDirective],
  template: `
    @let unit = assessment().mea_long;
    <div nextField>
      @for (entry of assessment().girth; track entry.field) {
        @if (entry.field === total) {
          <app-field class="total" [isShort]="true">
            <b slot="label">{{ entry.name }}</b>
            <b>{{ entry.value || 0 }} {{ unit }}</b>
          </app-field>
        } @else {
          <app-field [label]="entry.name" [isShort]="true">
            <app-number-control
              decimal="true"
              [suffix]="unit"
              [model]="entry.value"
              (modelChange)="onGirthChange(entry, $event)"
            />
          </app-field>
        }
      }
      <app-field label="WHR" help="Waist-to-hip ratio" [isShort]="true">
        <app-number-control decimal="true" [model]="ratio()" (modelChange)="form.whr.set($event)" />
      </app-field>
    </div>
  `,
})
export class AssessmentGirthComponent {
  readonly assessment = model.required<AssessmentModel>();
  protected readonly form = fields(this.assessment);
  /**
   * Compared with each entry in the template to tell the total from the girths that can be edited.
   */
  protected readonly total = TOTAL_FIELD;

  /**
   * Rounds only what is shown. The assessment keeps its unrounded ratio until the input reports a
   * change.
   */
  protected ratio(): number {
    return roundMoney(measured(this.assessment().whr));
  }

  /**
   * The girth is handed over with its entry, so one handler serves the whole list.
   */
  protected onGirthChange(entry: AssessmentField, value: Value): void {
    this.assessment.update((assessment) => withGirth(assessment, entry, value));
  }
}
