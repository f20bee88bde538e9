import type { Context } from '../core/context.ts';
import { dayOf, earliestToday } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { addDays, daysBetween } from '../events/days.ts';
import { assigned, removeAssigned } from './assigned-record.ts';
import type { Assigned, Copy } from './assigned-record.ts';
import { assignedDates, addAssigned, isAdapted, replaceCopies } from './assigned-days.ts';
import { copyOf, plans } from './plan-record.ts';
import { programAssigns } from './program-record.ts';
import type { ProgramAssign, ProgramDay } from './program-record.ts';
import { addRestDay, restDays } from './rest-days.ts';

/**
 * Creates the workouts and rest days of a client's program, starting at `from`. Plans in `own` keep the
 * client's changes; the others get the library's current version. Returns the days that the client already
 * had and that keep their version.
 */
export function addProgramDays(
  context: Context,
  program: Stored<ProgramAssign>,
  { from = '', own = [] }: { readonly from?: string; readonly own?: readonly Copy[] } = {},
): readonly Assigned[] {
  const { id, client_id, start_date, start_day, weeks } = program;
  const datesByPlan = new Map<string, Set<string | null>>();
  const kept: Assigned[] = [];
  weeks
    .flat()
    .slice(start_day - 1)
    .forEach(({ is_rest_day, plan_ids }, number) => {
      const assigned_date = addDays(start_date, number);
      if (assigned_date < from) return;
      if (is_rest_day) addRestDay(context, client_id, assigned_date, id);
      for (const workout_id of plan_ids) {
        if (!plans(context).find(workout_id)) continue;
        const days = datesByPlan.get(workout_id) ?? assignedDates(context, client_id, workout_id);
        const adapted = own.find((plan) => plan.client_id === client_id && plan.workout_id === workout_id);
        const copy = { client_id, workout_id, copy_id: adapted?.copy_id ?? copyOf(context, workout_id) };
        if (days.has(assigned_date)) {
          kept.push(...replaceCopies(context, copy, new Set([assigned_date])));
          continue;
        }
        datesByPlan.set(workout_id, days.add(assigned_date));
        addAssigned(context, { ...copy, assigned_date, program_assign_id: id });
      }
    });
  return kept;
}

/** Upcoming workouts of a client's program that aren't recorded. */
export function upcomingOf(context: Context, programId: string): Stored<Assigned>[] {
  const today = earliestToday(context.now);
  return assigned(context).where(
    ({ program_assign_id, record_id, assigned_date }) =>
      program_assign_id === programId && !record_id && (assigned_date ?? '') >= today,
  );
}

/**
 * If two programs of a client have the same workout or rest day on a date, it exists only once. When one
 * program ends, the day moves to the other.
 */
function handOver(context: Context, programId: string): void {
  const { client_id } = programAssigns(context).get(programId);
  const others = programAssigns(context).where(
    (other) => other.client_id === client_id && other.id !== programId && !other.is_archived,
  );
  const otherProgramWith = (date: string | null, has: (day: ProgramDay) => boolean) =>
    others.find(({ weeks, start_date, start_day }) => {
      const day = date && date >= start_date && weeks.flat()[start_day - 1 + daysBetween(start_date, date)];
      return day && has(day);
    });
  for (const { id, is_active, workout_id, assigned_date } of upcomingOf(context, programId)) {
    const next =
      is_active && otherProgramWith(assigned_date, ({ plan_ids }) => plan_ids.includes(workout_id));
    if (next) assigned(context).change(id, { program_assign_id: next.id });
  }
  for (const { id, assigned_day } of upcomingRestDays(context, programId)) {
    const next = otherProgramWith(assigned_day, ({ is_rest_day }) => is_rest_day === 1);
    if (next) restDays(context).change(id, { program_assign_id: next.id });
  }
}

function upcomingRestDays(context: Context, programId: string) {
  const today = earliestToday(context.now);
  return restDays(context).where((day) => day.program_assign_id === programId && day.assigned_day >= today);
}

function removeRestDays(context: Context, programId: string): void {
  for (const { id } of upcomingRestDays(context, programId)) restDays(context).remove(id);
}

export function removeDays(context: Context, programId: string): void {
  handOver(context, programId);
  removeAssigned(context, upcomingOf(context, programId));
  removeRestDays(context, programId);
}

/** Archives a program. Its remaining workouts stay visible to the client as archived. */
export function archiveProgram(context: Context, programId: string): void {
  handOver(context, programId);
  for (const { id } of upcomingOf(context, programId)) assigned(context).change(id, { is_active: 0 });
  removeRestDays(context, programId);
  programAssigns(context).change(programId, { is_archived: 1 });
}

/**
 * Updates the upcoming days after a client's program was changed. Plans that were changed for the client keep
 * their changes.
 */
export function updateDays(context: Context, program: Stored<ProgramAssign>): readonly Assigned[] {
  const adapted = upcomingOf(context, program.id).filter(({ copy_id }) => isAdapted(context, copy_id));
  removeDays(context, program.id);
  if (program.is_archived) return [];
  const kept = addProgramDays(context, program, { from: dayOf(context.now) });
  const present = upcomingOf(context, program.id);
  const restored = adapted.flatMap(({ workout_id, assigned_date, copy_id }) => {
    const day = present.find(
      (plan) => plan.workout_id === workout_id && plan.assigned_date === assigned_date,
    );
    return day ? assigned(context).change(day.id, { copy_id }) : [];
  });
  return [...kept, ...restored];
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
