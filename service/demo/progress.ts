import { daysBetween } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { assigned } from '../workouts/assigned-record.ts';
import type { Assigned } from '../workouts/assigned-record.ts';
import { completeAsPlanned } from '../workouts/recording.ts';
import { workoutRecords } from '../workouts/workout-record.ts';

const NOTES = [
  'Slept well, everything felt light.',
  'Short on time, fewer breaks.',
  'Knee fine all the way through.',
  'Last set was a fight. Same weight next time.',
] as const;

/** The weight that a client lifted. It rises from week to week, in the steps that plates and dumbbells have. */
function lifted(planned: number, week: number): number {
  const step = planned >= 20 ? 2.5 : 1;
  return Math.max(step, Math.round((planned * (0.8 + week * 0.02)) / step) * step);
}

/** The repetitions that a client did, sometimes one fewer than planned. */
const done = (planned: number, week: number, set: number) =>
  Math.max(1, planned - (set > 0 && (week + set) % 4 === 0 ? 1 : 0));

function progressed(column: string, planned: number, week: number, set: number): number {
  // Later sets are lighter, as they are harder.
  if (column === 'kg' || column === 'Weight') return lifted(planned, week - set * 1.5);
  return column === 'Reps' ? done(planned, week, set) : planned;
}

/** Records nearly all workouts that were planned before today, with steady progress. */
export function addProgress(context: Context): void {
  const today = dayOf(context.now);
  const past = assigned(context).where(
    ({ assigned_date }) => assigned_date !== null && assigned_date < today,
  );
  past.forEach((plan, index) => {
    // Every ninth workout was missed.
    if (index % 9 !== 7) recordWorkout(context, plan, index, today);
  });
}

function recordWorkout(context: Context, plan: Stored<Assigned>, index: number, today: string): void {
  const date = plan.assigned_date ?? today;
  const week = Math.max(0, 11 - Math.floor(daysBetween(date, today) / 7));
  completeAsPlanned(context, plan, date);
  const record = workoutRecords(context).get(assigned(context).get(plan.id).record_id);
  workoutRecords(context).change(record.id, {
    notes: index % 5 === 0 ? (NOTES[(index / 5) % NOTES.length] ?? '') : '',
    sets: Object.fromEntries(
      Object.entries(record.sets).map(([item, sets]) => [
        item,
        sets.map((cells, set) =>
          cells.map(({ name, value }) => ({ name, value: progressed(name, Number(value), week, set) })),
        ),
      ]),
    ),
    older_sets: Object.fromEntries(
      Object.entries(record.older_sets).map(([key, sets]) => [
        key,
        sets.map((row, set) => ({
          ...row,
          values: Object.fromEntries(
            Object.entries(row.values).map(([name, [value = '', ...unit]]) => [
              name,
              [String(progressed(name, Number(value), week, set)), ...unit],
            ]),
          ),
        })),
      ]),
    ),
  });
}
