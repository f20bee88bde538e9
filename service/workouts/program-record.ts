import { addDays } from '../../src/app/core/records/plain-days.ts';
import { WorkoutConstants } from '../../src/app/workouts/workout.constants.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection } from '../core/store.ts';
import { fieldsOf, flag, longText, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { requiredName } from '../core/list.ts';
import { entryKey } from './assigned-record.ts';
import { listOf } from './plan-items.ts';
import { plans } from './plan-record.ts';

/** One day of a program: a rest day, workouts, or free. */
export interface ProgramDay {
  readonly is_rest_day: 0 | 1;
  readonly plan_ids: readonly string[];
}

export interface Program {
  readonly program_name: string;
  readonly program_description: string;
  /** Seven days each. */
  readonly weeks: readonly (readonly ProgramDay[])[];
}

/** A client's own copy of a program. */
export interface ProgramAssign extends Program {
  readonly client_id: string;
  readonly program_id: string;
  readonly start_date: string;
  /** The program day on which the client starts, counted from 1 across all weeks. */
  readonly start_day: number;
  readonly is_archived: 0 | 1;
  /** Set if it was changed for this client. */
  readonly is_adapted?: 1;
}

export const programs = (context: Context): Collection<Program> => context.collection('workout_program');
export const programAssigns = (context: Context): Collection<ProgramAssign> =>
  context.collection('program_assign');

interface ProgramEntry {
  readonly assigned_date: string;
  /** "rest" for a rest day. */
  readonly workout_id: string;
}

/** The workouts and rest days of a client's program, by their `entryKey`. */
export const entriesOf = ({
  weeks,
  start_date,
  start_day,
}: ProgramAssign): ReadonlyMap<string, ProgramEntry> =>
  new Map(
    weeks
      .flat()
      .slice(start_day - 1)
      .flatMap(({ is_rest_day, plan_ids }, number) => {
        const assigned_date = addDays(start_date, number);
        const ids = [...(is_rest_day ? ['rest'] : []), ...plan_ids];
        return ids.map((id) => [entryKey(assigned_date, id), { assigned_date, workout_id: id }] as const);
      }),
  );

const MAX = { weeks: WorkoutConstants.MAX_PROGRAM_WEEKS, plans: 20 } as const;

function dayIn(value: unknown, context: Context): ProgramDay {
  const { is_rest_day, workouts_day } = fieldsOf(value);
  if (flag(is_rest_day)) return { is_rest_day: 1, plan_ids: [] };
  const ids = listOf(text(workouts_day).split(','), MAX.plans, 'workouts in a day').map(text);
  // A plan may have been deleted while the program was open.
  return { is_rest_day: 0, plan_ids: [...new Set(ids)].filter((id) => plans(context).find(id)) };
}

export function programIn(request: Fields, context: Context): Program {
  const { program_name, program_description } = fieldsOf(request['program_details']);
  const weeks = listOf(request['week_days'], MAX.weeks, 'weeks');
  if (!weeks.length) throw refuse('Please add a week.');
  return {
    program_name: requiredName(program_name),
    program_description: longText(program_description),
    weeks: weeks.map((week) => {
      const days = listOf(week, 7, 'days in a week');
      return Array.from({ length: 7 }, (_, index) => dayIn(days[index], context));
    }),
  };
}
