import { Injectable, inject } from '@angular/core';
import type { FieldErrors } from '@core/ui/field/field-errors';
import {
  type RecurringAssignment,
  toAssignmentRequest,
} from '@core/ui/recurring-assignment/recurring-assignment';
import { WorkoutService } from '../workout.service';
import { type PlanEmail, toEmailRequest } from './plan-email/plan-email';
import { planAssigner } from './plan-assigner';

/** The form for assigning a plan to clients. */
interface AssigningForm {
  /** The plan's name. */
  readonly name: string | undefined;
  readonly assignment: RecurringAssignment;
  readonly email: PlanEmail;
  readonly errors: FieldErrors;
}

@Injectable({ providedIn: 'root' })
export class AssigningService {
  readonly #workouts = inject(WorkoutService);
  readonly #assignPlan = planAssigner();

  /**
   * Assigns a plan to clients if the form is complete. Returns false if it wasn't assigned; the user has
   * already seen why.
   */
  async assign(
    target: {
      readonly client_ids: readonly (string | undefined)[];
      readonly workout_id: string | undefined;
      /** Set to assign more days of a client's own copy. */
      readonly workout_assign_id?: string;
    },
    { name, assignment, email, errors }: AssigningForm,
  ): Promise<boolean> {
    if (!errors.check()) return false;
    const request = { ...target, ...toAssignmentRequest(assignment, 'workout'), ...toEmailRequest(email) };
    const assigned = await this.#assignPlan({
      adds: `${name} assignment`,
      ok: 'Workout plan has been assigned',
      send: (answers) => this.#workouts.setWorkoutRecurring({ ...request, ...answers }),
    });
    return Boolean(assigned);
  }
}
