import type { Context } from '../core/context.ts';
import { dayOf, earliestToday } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { addDays, daysBetween } from '../events/days.ts';
import { assigned, takeOff } from './assigned-record.ts';
import type { Assigned, Copy } from './assigned-record.ts';
import { daysWith, give, isAdapted, renewHeld } from './assigned-days.ts';
import { copyOf, plans } from './plan-record.ts';
import { programAssigns } from './program-record.ts';
import type { ProgramAssign, ProgramDay } from './program-record.ts';
import { addRestDay, restDays } from './rest-days.ts';

/**
 * Makes the days of a client's program, as far as they are not before `from`, dated plans and rest days: as `own` has them for that
 * client, the others as the library has them now. Returns what the client has on them already, and keeps as it is.
 */
export function giveDays(
  context: Context,
  program: Stored<ProgramAssign>,
  { from = '', own = [] }: { readonly from?: string; readonly own?: readonly Copy[] } = {},
): readonly Assigned[] {
  const { id, client_id, start_date, start_day, weeks } = program;
  const taken = new Map<string, Set<string | null>>();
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
        const days = taken.get(workout_id) ?? daysWith(context, client_id, workout_id);
        const adapted = own.find((plan) => plan.client_id === client_id && plan.workout_id === workout_id);
        const given = { client_id, workout_id, copy_id: adapted?.copy_id ?? copyOf(context, workout_id) };
        if (days.has(assigned_date)) {
          kept.push(...renewHeld(context, given, new Set([assigned_date])));
          continue;
        }
        taken.set(workout_id, days.add(assigned_date));
        give(context, { ...given, assigned_date, program_assign_id: id });
      }
    });
  return kept;
}

/** What a client still has to do of a program. */
export function comingOf(context: Context, programId: string): Stored<Assigned>[] {
  const today = earliestToday(context.now);
  return assigned(context).where(
    ({ program_assign_id, record_id, assigned_date }) =>
      program_assign_id === programId && !record_id && (assigned_date ?? '') >= today,
  );
}

/** What two programs of a client both have on a day is there once. When one of them ends, it goes over to the other. */
function handOver(context: Context, programId: string): void {
  const { client_id } = programAssigns(context).get(programId);
  const others = programAssigns(context).where(
    (other) => other.client_id === client_id && other.id !== programId && !other.is_archived,
  );
  const heirOf = (date: string | null, has: (day: ProgramDay) => boolean) =>
    others.find(({ weeks, start_date, start_day }) => {
      const day = date && date >= start_date && weeks.flat()[start_day - 1 + daysBetween(start_date, date)];
      return day && has(day);
    });
  for (const { id, is_active, workout_id, assigned_date } of comingOf(context, programId)) {
    const heir = is_active && heirOf(assigned_date, ({ plan_ids }) => plan_ids.includes(workout_id));
    if (heir) assigned(context).change(id, { program_assign_id: heir.id });
  }
  for (const { id, assigned_day } of comingRest(context, programId)) {
    const heir = heirOf(assigned_day, ({ is_rest_day }) => is_rest_day === 1);
    if (heir) restDays(context).change(id, { program_assign_id: heir.id });
  }
}

function comingRest(context: Context, programId: string) {
  const today = earliestToday(context.now);
  return restDays(context).where((day) => day.program_assign_id === programId && day.assigned_day >= today);
}

function takeRestDays(context: Context, programId: string): void {
  for (const { id } of comingRest(context, programId)) restDays(context).remove(id);
}

export function takeDays(context: Context, programId: string): void {
  handOver(context, programId);
  takeOff(context, comingOf(context, programId));
  takeRestDays(context, programId);
}

/** The client sees what is left of it as archived. */
export function archiveProgram(context: Context, programId: string): void {
  handOver(context, programId);
  for (const { id } of comingOf(context, programId)) assigned(context).change(id, { is_active: 0 });
  takeRestDays(context, programId);
  programAssigns(context).change(programId, { is_archived: 1 });
}

/** A client's program has been changed: what is over stays as it was, and so does a plan that was changed for the client. */
export function renewDays(context: Context, program: Stored<ProgramAssign>): readonly Assigned[] {
  const adapted = comingOf(context, program.id).filter(({ copy_id }) => isAdapted(context, copy_id));
  takeDays(context, program.id);
  if (program.is_archived) return [];
  const kept = giveDays(context, program, { from: dayOf(context.now) });
  const present = comingOf(context, program.id);
  const still = adapted.flatMap(({ workout_id, assigned_date, copy_id }) => {
    const day = present.find(
      (plan) => plan.workout_id === workout_id && plan.assigned_date === assigned_date,
    );
    return day ? assigned(context).change(day.id, { copy_id }) : [];
  });
  return [...kept, ...still];
}

/** How long a client's program takes, and how much of that is left. */
export function lengthOf({ weeks, start_date, start_day }: ProgramAssign, now: Date) {
  const days = weeks.length * 7 - (start_day - 1);
  const left = days - daysBetween(start_date, dayOf(now));
  return {
    program_weeks_duration: weeks.length,
    program_duration_days: days,
    program_remaining_days: Math.min(days, Math.max(0, left)),
  };
}
