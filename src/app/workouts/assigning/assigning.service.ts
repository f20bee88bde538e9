import { Injectable, inject } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { AlertService } from '@core/feedback/alert.service';
import type { FieldErrors } from '@core/ui/field/field-errors';
import {
  type RecurringAssignment,
  keptDaysText,
  toAssignmentRequest,
} from '@core/ui/recurring-assignment/recurring-assignment';
import { TrainingService } from '../training.service';
import { WorkoutService } from '../workout.service';
import { type PlanEmail, toEmailRequest } from './plan-email/plan-email';
import { planGiver } from './plan-giver';

/** What a trainer fills in to give a plan to clients. */
interface AssigningForm {
  /** Of the plan. */
  readonly name: string | undefined;
  readonly assignment: RecurringAssignment;
  readonly email: PlanEmail;
  readonly errors: FieldErrors;
}

@Injectable({ providedIn: 'root' })
export class AssigningService {
  readonly #alert = inject(AlertService);
  readonly #training = inject(TrainingService);
  readonly #workouts = inject(WorkoutService);
  readonly #give = planGiver();

  /** Gives clients a plan, once the form is complete. Tells whether they have it now; the user has been told why not. */
  async assign(
    whom: {
      readonly client_ids: readonly (string | undefined)[];
      readonly workout_id: string | undefined;
      /** A client has this plan already, and gets that copy for further days. */
      readonly workout_assign_id?: string;
    },
    { name, assignment, email, errors }: AssigningForm,
  ): Promise<boolean> {
    if (!errors.check()) return false;
    const request = { ...whom, ...toAssignmentRequest(assignment, 'workout'), ...toEmailRequest(email) };
    const assigned = await this.#give({
      adds: `assignment of ${name}`,
      ok: 'Workout plan has been assigned',
      send: (given) => this.#workouts.setWorkoutRecurring({ ...request, ...given }),
    });
    if (!assigned) return false;
    this.#training.markChanged();
    this.tellKept(assigned);
    return true;
  }

  /** Some clients may have the plan on some of the days already, and not all of those take it as it is now. */
  tellKept(answer: ServerRecord): void {
    const kept = keptDaysText(answer, 'What is recorded, or was changed for a client, stays.');
    if (kept) void this.#alert.info(kept);
  }
}
