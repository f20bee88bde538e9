/*
 * Adapts a nutrition plan to the shared date form of the workouts, which gets the name, the
 * current day and a description of the item.
 */
import { Component, computed, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ShiftDateComponent } from '@app/workouts/assigning/shift-assigned-date/shift-date.component';
import { NutritionPlanModel } from '../../nutrition-plan.model';

/** Moves a client's plan to another day. */
@Component({
  selector: 'app-shift-assigned-date-nutrition-modal',
  imports: [ShiftDateComponent],
  template: `
    <app-shift-date
      label="Nutrition name"
      [name]="nutrition().name"
      [day]="nutrition().assigned_date"
      [item]="item()"
    />
  `,
})
export class ShiftAssignedDateNutritionModal {
  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly nutrition = input(new NutritionPlanModel());
  /**
   * The id is that of the assignment, not of the plan, as one plan can be assigned more than once.
   */
  protected readonly item = computed(() => ({
    is_nutrition_item: true,
    recurring_item_id: this.nutrition().nutrition_assign_id,
  }));
}
