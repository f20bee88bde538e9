/*
 * Edits the plan and nutrition in larger text boxes. They are the same client fields as in the
 * assessments tab, so text typed in one tab appears in the other.
 */
import { Component, model } from '@angular/core';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import type { ClientForm } from './client-form';

/** The client's plan and nutrition, on a tab of their own. */
@Component({
  selector: 'app-clients-plan-nutrition-component',
  imports: [FORM],
  template: `
    <app-field label="Plan">
      <textarea rows="4" placeholder="Enter plan here" [(ngModel)]="fields.plan"></textarea>
    </app-field>
    <app-field label="Nutrition">
      <textarea rows="4" placeholder="Enter nutrition here" [(ngModel)]="fields.nutrition"></textarea>
    </app-field>
  `,
})
export class ClientsPlanNutritionComponent {
  readonly client = model.required<ClientForm>();
  protected readonly fields = fields(this.client);
}
