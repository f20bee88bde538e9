import { daysBetween } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { passOn } from '../series/series-days.ts';
import { isAdapted, replaceCopies } from './adapted-plans.ts';
import { addAll, otherOwners, presentKeys } from './assigned-days.ts';
import { assigned, entryKey, removeAssigned, scheduledKey, switchCopy } from './assigned-record.ts';
import type { Assigned, Copy } from './assigned-record.ts';
import { copyOf, plans } from './plan-record.ts';
import { entriesOf, programAssigns } from './program-record.ts';
import type { ProgramAssign } from './program-record.ts';
import { addRestDay, restDays } from './rest-days.ts';
import type { RestDay } from './rest-days.ts';

/**
 * Creates the workouts and rest days of a client's program, starting at `from`. Plans in `own` keep the
 * client's changes; the others get the library's current version. Entries in `known` were created before, so they are
 * left as they are, even if they were moved or removed since. Returns the days that the client already had and that keep
 * their version.
 */
export function addProgramDays(
  context: Context,
  program: Stored<ProgramAssign>,
  { from = '', own = [], known = new Set() }: ProgramOptions = {},
): readonly Assigned[] {
  const { id, client_id } = program;
  const present = presentKeys(context, client_id);
  const kept: Assigned[] = [];
  const added: (Copy & Partial<Assigned>)[] = [];
  for (const [key, { assigned_date, workout_id }] of entriesOf(program)) {
    if (assigned_date < from || known.has(key)) continue;
    if (workout_id === 'rest') addRestDay(context, client_id, assigned_date, id);
    if (!plans(context).find(workout_id)) continue;
    const adapted = own.find((plan) => plan.client_id === client_id && plan.workout_id === workout_id);
    const copy = { client_id, workout_id, copy_id: adapted?.copy_id ?? copyOf(context, workout_id) };
    if (present.has(key)) kept.push(...replaceCopies(context, copy, new Set([assigned_date])));
    else added.push({ ...copy, assigned_date, program_assign_id: id });
  }
  addAll(context, added);
  return kept;
}

interface ProgramOptions {
  readonly from?: string;
  readonly own?: readonly Copy[];
  readonly known?: Pick<ReadonlySet<string>, 'has'>;
}

/** Upcoming workouts of a client's program that aren't recorded. */
export function upcomingOf(context: Context, programId: string): Stored<Assigned>[] {
  const today = dayOf(context.now);
  return assigned(context).where(
    ({ program_assign_id, record_id, assigned_date }) =>
      program_assign_id === programId && !record_id && (assigned_date ?? '') >= today,
  );
}

function upcomingRestDays(context: Context, programId: string): Stored<RestDay>[] {
  const today = dayOf(context.now);
  return restDays(context).where((day) => day.program_assign_id === programId && day.assigned_day >= today);
}

const restKey = ({ series_date, assigned_day }: RestDay) => entryKey(series_date ?? assigned_day, 'rest');

/**
 * Takes days out of a client's program. Those that another series or program has too stay, as part of that one. Returns
 * the other workouts, which must be removed or archived.
 */
function release(
  context: Context,
  { id, client_id }: Stored<ProgramAssign>,
  workouts: readonly Stored<Assigned>[],
  rest: readonly Stored<RestDay>[],
): readonly Stored<Assigned>[] {
  const programs = programAssigns(context)
    .where((other) => other.client_id === client_id && other.id !== id && !other.is_archived)
    .map((other) => {
      const entries = entriesOf(other);
      return {
        has: (day: RestDay) => entries.has(restKey(day)),
        fields: { program_assign_id: other.id },
      };
    });
  for (const day of passOn(restDays(context), rest, programs)) restDays(context).remove(day.id);

  const active = workouts.filter(({ is_active }) => is_active);
  const archived = workouts.filter(({ is_active }) => !is_active);
  return [...passOn(assigned(context), active, otherOwners(context, client_id, id)), ...archived];
}

export function removeDays(context: Context, program: Stored<ProgramAssign>): void {
  const [workouts, rest] = [upcomingOf(context, program.id), upcomingRestDays(context, program.id)];
  removeAssigned(context, release(context, program, workouts, rest));
}

/** Archives a program. Its remaining workouts stay visible to the client as archived. */
export function archiveProgram(context: Context, program: Stored<ProgramAssign>): void {
  const [workouts, rest] = [upcomingOf(context, program.id), upcomingRestDays(context, program.id)];
  for (const { id } of release(context, program, workouts, rest))
    assigned(context).change(id, { is_active: 0 });
  programAssigns(context).change(program.id, { is_archived: 1 });
}

/**
 * Adds to the upcoming days what a client's program has gained since `before`, and removes what it has lost. Days that
 * were moved, removed or changed for the client stay that way. New days have the client's versions in `own`. Returns the
 * moved and changed days, and those that the client already had.
 */
export function updateDays(
  context: Context,
  before: ProgramAssign,
  program: Stored<ProgramAssign>,
  own?: readonly Copy[],
): readonly Assigned[] {
  if (program.is_archived) return [];
  const wanted = entriesOf(program);
  const [workouts, rest] = [upcomingOf(context, program.id), upcomingRestDays(context, program.id)];
  // Days that were moved or changed are still there after the program has lost them, and must not be added again.
  const known = new Set([...entriesOf(before).keys(), ...workouts.map(scheduledKey), ...rest.map(restKey)]);
  const isOwn = (day: Assigned) => Boolean(day.series_date) || isAdapted(context, day.copy_id);
  const lost = workouts.filter((day) => !wanted.has(scheduledKey(day)) && !isOwn(day));
  const lostRest = rest.filter((day) => !wanted.has(restKey(day)) && !day.series_date);
  removeAssigned(context, release(context, program, lost, lostRest));
  const kept = addProgramDays(context, program, { from: dayOf(context.now), known, own });
  const present = upcomingOf(context, program.id);
  for (const day of present)
    if (!isAdapted(context, day.copy_id) && plans(context).find(day.workout_id))
      switchCopy(context, day, copyOf(context, day.workout_id));
  return [...kept, ...present.filter((day) => isOwn(day) && known.has(scheduledKey(day)))];
}

export function lengthOf({ weeks, start_date, start_day }: ProgramAssign, now: Date) {
  const days = weeks.length * 7 - (start_day - 1);
  const left = days - daysBetween(start_date, dayOf(now));
  return {
    program_weeks_duration: weeks.length,
    program_duration_days: days,
    program_remaining_days: Math.min(days, Math.max(0, left)),
  };
}
