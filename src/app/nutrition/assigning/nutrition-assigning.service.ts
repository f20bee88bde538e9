import { Injectable, inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import type { FieldErrors } from '@core/ui/field/field-errors';
import {
  type RecurringAssignment,
  keptDaysText,
  toAssignmentRequest,
} from '@core/ui/recurring-assignment/recurring-assignment';
import { planGiver } from '@app/workouts/assigning/plan-giver';
import { TrainingService } from '@app/workouts/training.service';
import { NutritionService } from '../nutrition.service';

/** What a trainer fills in to give a nutrition plan to clients. */
interface AssigningForm {
  /** Of the plan. */
  readonly name: string | undefined;
  readonly assignment: RecurringAssignment;
  readonly isEmailed: boolean;
  readonly errors: FieldErrors;
}

type Receivers = { readonly client_id: string } | { readonly client_ids: readonly string[] };

@Injectable({ providedIn: 'root' })
export class NutritionAssigningService {
  readonly #alert = inject(AlertService);
  readonly #nutritions = inject(NutritionService);
  readonly #training = inject(TrainingService);
  readonly #give = planGiver();

  /** Gives clients a plan, once the form is complete. Tells whether they have it now; the user has been told why not. */
  async assign(
    whom: Receivers & { readonly nutrition_id: string | undefined },
    { name, assignment, isEmailed, errors }: AssigningForm,
  ): Promise<boolean> {
    if (!errors.check()) return false;
    const request = {
      ...whom,
      ...toAssignmentRequest(assignment, 'nutrition'),
      email_training_assigns: Number(isEmailed),
    };
    const assigned = await this.#give({
      adds: `assignment of ${name}`,
      ok: 'Nutrition plan has been assigned',
      send: (given) => this.#nutritions.setNutritionRecurring({ ...request, ...given }),
    });
    if (!assigned) return false;
    this.#training.markChanged();
    const kept = keptDaysText(assigned, 'What is over, or was changed for a client, stays.');
    if (kept) void this.#alert.info(kept);
    return true;
  }
}
