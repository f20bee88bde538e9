/*
 * Turns the values of an assigning form into a request and sends it through the shared plan
 * assigner. Both the form for one client and the one for several use it, so checks, messages and
 * the change mark are the same for both.
 */
import { Injectable, inject } from '@angular/core';
import type { FieldErrors } from '@core/ui/field/field-errors';
import {
  type RecurringAssignment,
  toAssignmentRequest,
} from '@core/ui/recurring-assignment/recurring-assignment';
import { planAssigner } from '@app/workouts/assigning/plan-assigner';
import { TrainingService } from '@app/workouts/training.service';
import { NutritionService } from '../nutrition.service';

/** The form to assign a nutrition plan. */
interface AssigningForm {
  /** The plan's name. */
  readonly name: string | undefined;
  readonly assignment: RecurringAssignment;
  readonly isEmailed: boolean;
  readonly errors: FieldErrors;
}

/**
 * Either one client or a list, each under its own field name in the request.
 */
type Recipients = { readonly client_id: string } | { readonly client_ids: readonly string[] };

@Injectable({ providedIn: 'root' })
export class NutritionAssigningService {
  readonly #nutritions = inject(NutritionService);
  readonly #training = inject(TrainingService);
  readonly #assignPlan = planAssigner();

  /** Assigns a plan if the form is valid. Resolves to false if that failed; the user has then seen an error message. */
  async assign(
    recipients: Recipients & { readonly nutrition_id: string | undefined },
    { name, assignment, isEmailed, errors }: AssigningForm,
  ): Promise<boolean> {
    if (!errors.check()) return false;
    // Later spreads win: a schedule field would replace a recipient field of the same name. The
    // email switch is sent as 1 or 0.
    const request = {
      ...recipients,
      ...toAssignmentRequest(assignment, 'nutrition'),
      email_training_assigns: Number(isEmailed),
    };
    const assigned = await this.#assignPlan({
      adds: `${name} assignment`,
      ok: 'Nutrition plan has been assigned',
      // The answers come last, so they override fields of the same name in the request.
      send: (answers) => this.#nutritions.setNutritionRecurring({ ...request, ...answers }),
    });
    if (!assigned) return false;
    // Marked only after success, so a failed assignment does not make other data reload.
    this.#training.markChanged();
    return true;
  }
}
