import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { fullName } from '../core/people.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { earliestToday } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Collection, Stored } from '../core/store.ts';
import { addDays } from '../events/days.ts';
import type { PlanSeries } from './assigned-schedule.ts';

/** A plan as a client has it. */
export interface Copy {
  readonly client_id: string;
  readonly workout_id: string;
  readonly copy_id: string;
}

/** A workout plan that a client has, for one day or for none. */
export interface Assigned extends Copy {
  readonly assigned_date: string | null;
  /** 0 once the business has put it away. */
  readonly is_active: 0 | 1;
  /** Ties together what comes again and again. */
  readonly series: string | null;
  /** The client's program from which it comes. */
  readonly program_assign_id: string | null;
  /** What the client has recorded of it, and what became of each exercise. */
  readonly record_id: string | null;
  readonly marks?: readonly Mark[];
  /** When the client got it. */
  readonly given_at?: string;
}

export interface Mark {
  readonly exercise_id: string;
  readonly status: 'completed' | 'missed';
  readonly batch_id: number;
}

/** How a client's plan goes on. */
export interface AssignedSeries extends PlanSeries, Copy {}

export const assigned = (context: Context): Collection<Assigned> => context.collection('workout_assign');
export const assignedSeries = (context: Context): Collection<AssignedSeries> =>
  context.collection('workout_series');

/** For `sort`; what is for no particular day comes first. */
export const byDay = (one: Pick<Assigned, 'assigned_date'>, other: Pick<Assigned, 'assigned_date'>): number =>
  (one.assigned_date ?? '').localeCompare(other.assigned_date ?? '');

/** What a client had of a plan until it was taken off them. */
export interface TakenOff extends Copy {
  readonly assign_id: string;
}

export const takenOff = (context: Context): Collection<TakenOff> => context.collection('workout_taken_off');

/** Who is doing a workout that is taken off them just then still records what they have done: it is kept what that was. */
export function takeOff(context: Context, gone: readonly Stored<Assigned>[]): void {
  const soon = addDays(earliestToday(context.now), 7);
  for (const { id, client_id, workout_id, copy_id, assigned_date } of gone) {
    assigned(context).remove(id);
    if ((assigned_date ?? '') <= soon)
      takenOff(context).add({ assign_id: id, client_id, workout_id, copy_id });
  }
}

/** What is still to be done: days that are over without it stay as they are, and so does what is recorded. */
export function aheadOf({ now }: Pick<Context, 'now'>): (plan: Assigned) => boolean {
  const today = earliestToday(now);
  return ({ is_active, record_id, assigned_date }) =>
    is_active === 1 && !record_id && (!assigned_date || assigned_date >= today);
}

/** Plans and programs are every trainer's. Who trains by them is for those who look after clients: tells it of a client's id. */
export const trainedBy = (context: Context): ((clientId: string) => boolean) =>
  context.allowed(TrainerConstants.CLIENTS_PERMISSION) ? clientVisibilityTest(context) : () => false;

/** Who has each plan before them, as far as the asker may see them; made once for a whole list. */
export function holdersOf(context: Context): (planId: string) => Stored<Client>[] {
  const [isAhead, sees] = [aheadOf(context), trainedBy(context)];
  const byPlan = Map.groupBy(
    assigned(context).where((plan) => isAhead(plan) && sees(plan.client_id)),
    ({ workout_id }) => workout_id,
  );
  return (planId) =>
    [...new Set(byPlan.get(planId)?.map(({ client_id }) => client_id))]
      .map((id) => context.clients.get(id))
      .sort((one, other) => fullName(one).localeCompare(fullName(other)));
}
