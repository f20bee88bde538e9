/*
 * Draws a text box for each entry of `GOALS` and binds it to the client field of that name, so
 * edits reach the parent's form through the `client` model.
 */
import { Component, model } from '@angular/core';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import type { ClientForm } from './client-form';

/** The client's goals, and what to consider in training. */
@Component({
  selector: 'app-clients-assessments-component',
  imports: [FORM],
  template: `
    @for (row of rows; track row.name) {
      <app-field [label]="row.label">
        <textarea rows="1" [(ngModel)]="fields[row.name]"></textarea>
      </app-field>
    }
  `,
})
export class ClientsAssessmentsComponent {
  readonly client = model.required<ClientForm>();
  protected readonly fields = fields(this.client);
  protected readonly rows = GOALS;
}

/**
 * `as const` keeps the names as literal types, which lets them index a client's fields with type
 * checking.
 */
export const GOALS = [
  { name: 'goals', label: 'Goals' },
  { name: 'injuries', label: 'Injuries' },
  { name: 'medical_conditions', label: 'Medical Conditions' },
  { name: 'plan', label: 'Plan' },
  { name: 'nutrition', label: 'Nutrition' },
] as const;
