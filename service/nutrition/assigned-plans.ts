import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { requiredClientId, recordFor } from '../core/list.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseStart } from '../core/terms.ts';
import { flag, idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { send } from '../messaging/send.ts';
import {
  advanceSeries,
  daysUntilNow,
  endBefore,
  keptNote,
  passOn,
  LEFT_AS_IS,
  STILL_ASSIGNED,
  startOrContinue,
} from '../series/series-days.ts';
import type { Owner } from '../series/series-days.ts';
import { changesResponse, unchangedResponse } from '../workouts/adapted-plans.ts';
import { byDay, firstEnded, scheduledDay } from '../workouts/assigned-record.ts';
import { requireClients, scheduleIn } from '../workouts/assigned-schedule.ts';
import type { Schedule } from '../workouts/assigned-schedule.ts';
import {
  changedFor,
  describeChange,
  isChanged,
  lackChanges,
  updateDays,
  updatedCopy,
} from './assigned-changes.ts';
import { assignedDays, assignedSeries, daysFrom, daysWith, holdersOf } from './assigned-record.ts';
import type { AssignedDay, Copy, Series } from './assigned-record.ts';
import { planDocument } from './plan-pdf.ts';
import { contentOf, libraryPlan, nutritionPlans, planFor, planRow } from './plan-record.ts';
import type { NutritionPlan } from './plan-record.ts';

/**
 * Assigns a plan to clients, for one day or repeatedly. Updates days that already have the plan, and names those that
 * still differ.
 */
export function assignPlan(request: Fields, context: Context): object {
  const plan = libraryPlan(context, request['nutrition_id']);
  const clients = requireClients(context, request['client_ids'] ?? [request['client_id']]);
  const schedule = scheduleIn(request, request['nutrition_start_date'], clients.length, context);
  const dates = new Set(schedule.days);
  const daysHeldBy = (id: string) =>
    daysWith(context, id, plan.id).filter(({ assigned_date }) => dates.has(assigned_date));
  const changed = new Map(
    clients.flatMap((id) => {
      const copy = daysHeldBy(id).length < dates.size && changedFor(context, id, plan);
      return copy ? [[id, copy] as const] : [];
    }),
  );
  if (request['with_changes'] === 'ask' && changed.size)
    return changesResponse(
      context,
      [...changed].map(([client_id, copy]) => ({ client_id, change: describeChange(context, copy, plan) })),
    );

  const withChanges = flag(request['with_changes']) === 1;
  const kept: (string | null)[] = [];
  const unchanged: string[] = [];
  for (const client_id of clients) {
    const before = daysHeldBy(client_id);
    const ownCopy = withChanges ? changed.get(client_id) : undefined;
    kept.push(...addDays(context, plan, client_id, schedule, ownCopy));
    removeUnused(context, client_id);
    kept.push(...updateDays(context, before, contentOf(plan)));
    if (withChanges && lackChanges(context, client_id, before, plan)) unchanged.push(client_id);
    if (flag(request['email_training_assigns'])) {
      // Send the client's own version, as it may have been changed.
      const [first] = daysHeldBy(client_id).sort(byDay);
      emailPlan(context, clientFor(context, client_id), nutritionPlans(context).get(first?.plan_id));
    }
  }
  return {
    success: true,
    ...keptNote(LEFT_AS_IS, kept),
    ...(withChanges && unchangedResponse(context, unchanged)),
  };
}

/**
 * Gives a client the latest version of a plan on the days that don't have it yet, with the changes in `ownCopy`. Returns
 * those that stay empty, as they were moved or removed alone.
 */
function addDays(
  context: Context,
  plan: Stored<NutritionPlan>,
  client_id: string,
  { days, series }: Schedule,
  ownCopy: NutritionPlan = plan,
): readonly (string | null)[] {
  const latest = { ...updatedCopy(ownCopy, contentOf(plan)), client_id };
  const copy = { client_id, plan_id: nutritionPlans(context).add(latest).id, source_id: plan.id };
  if (series) return startSeries(context, { ...copy, ...series, made_until: '' }, days);
  assignDays(context, copy, days);
  return [];
}

function emailPlan(context: Context, client: Stored<Client>, plan: Stored<NutritionPlan>): void {
  const message = {
    type: 'email',
    subject: `Your nutrition plan from ${context.business.business_name}`,
    text: asMarkup(`You have a new nutrition plan: ${plan.name}. It's attached as a PDF.`),
  } as const;
  send(context, client, message, { attached: planDocument(context, plan, true) });
}

/** Adds the plan to days that don't have it yet, so that a repeated request adds none twice. */
function assignDays(
  context: Context,
  { client_id, plan_id, source_id }: Copy,
  days: readonly (string | null)[],
  series: string | null = null,
): void {
  const taken = new Set(daysWith(context, client_id, source_id).map(({ assigned_date }) => assigned_date));
  for (const assigned_date of days.filter((day) => !taken.has(day)))
    assignedDays(context).add({ client_id, plan_id, source_id, series, assigned_date });
}

/**
 * Starts a series, or continues one that has the same days. Returns its days that stay empty, as they were moved or
 * removed alone.
 */
function startSeries(
  context: Context,
  plan: Series,
  days: readonly (string | null)[],
): readonly (string | null)[] {
  const { client_id, source_id, plan_id } = plan;
  const all = assignedSeries(context);
  const others = all.where((other) => other.client_id === client_id && other.source_id === source_id);
  const present = { others, scheduled: new Set(daysWith(context, client_id, source_id).map(scheduledDay)) };
  const { series, newDays } = startOrContinue(context, all, plan, days, present, { plan_id });
  assignDays(context, series, newDays, series.id);
  const dates = new Set(daysWith(context, client_id, source_id).map(({ assigned_date }) => assigned_date));
  return days.filter((day) => !dates.has(day));
}

export function continueNutrition(context: Context): void {
  for (const series of assignedSeries(context).all()) {
    const days = advanceSeries(context, assignedSeries(context), series);
    if (days.length) assignDays(context, series, days, series.id);
  }
}

/** The days on which a client has a plan, with null for a plan without a day. */
export const nutritionDaysOf = (context: Context, clientId: string) =>
  assignedDays(context)
    .where(({ client_id }) => client_id === clientId)
    .map(({ assigned_date }) => assigned_date);

/** A client's plans, with a row for each day. */
export function plansOf(context: Context, clientId: string): readonly object[] {
  const rows = new Map<string, object>();
  const rowOf = (id: string) => {
    const row = rows.get(id) ?? planRow(context, nutritionPlans(context).get(id));
    rows.set(id, row);
    return row;
  };
  return assignedDays(context)
    .where(({ client_id }) => client_id === clientId)
    .map(({ id, plan_id, series, assigned_date }) => ({
      ...rowOf(plan_id),
      assigned_date,
      nutrition_assign_id: id,
      is_recurring: Number(series !== null),
    }));
}

/**
 * Deletes the client's copies that are no longer assigned to any day. If a plan was removed from the client, the changes
 * made for them are kept for when they get it again.
 */
function removeUnused(context: Context, client_id: string, removed_from?: string): void {
  const used = new Set(holdersOf(context).map(({ plan_id }) => plan_id));
  const all = nutritionPlans(context);
  const unused = all.where((plan) => plan.client_id === client_id && !used.has(plan.id));
  for (const copy of unused.filter((plan) => !plan.removed_from)) {
    if (removed_from && isChanged(copy, all.find(removed_from) ?? copy)) {
      // The latest changes count.
      for (const { id } of unused.filter((plan) => plan.removed_from === removed_from)) all.remove(id);
      all.change(copy.id, { removed_from });
    } else {
      all.remove(copy.id);
    }
  }
}

/** Returns the requested plan. If a day is given, its current plan is returned, as the user's list may be outdated. */
export function requestedPlan(context: Context, planId: unknown, assignId: unknown) {
  const day = idOf(assignId) ? recordFor(context, assignedDays, assignId) : undefined;
  return { day, plan: planFor(context, day?.plan_id ?? planId) };
}

export function shiftNutrition(request: Fields, context: Context): void {
  const day = recordFor(context, assignedDays, request['recurring_item_id']);
  const assigned_date = parseStart(request['shift_date'], context);
  const others = daysWith(context, day.client_id, day.source_id).filter(({ id }) => id !== day.id);
  if (others.some((other) => other.assigned_date === assigned_date))
    throw refuse('The client already has this plan on that day. Please choose another day.');
  assignedDays(context).change(day.id, { assigned_date, series_date: scheduledDay(day) });
}

/** Removes a day or, if requested, also the later ones of its series. Days that another series has too stay. */
export function removeNutrition(request: Fields, context: Context): object {
  const client_id = clientFor(context, requiredClientId(request['client_id'])).id;
  const plan_id = idOf(request['nutrition_id']);
  const assigned_date = idOf(request['assigned_date']);
  const assignId = idOf(request['nutrition_assign_id']);
  const [day] = assignedDays(context).where(
    (other) =>
      other.client_id === client_id &&
      (assignId ? other.id === assignId : other.plan_id === plan_id && other.assigned_date === assigned_date),
  );
  if (!day) throw refuse('This plan no longer exists.');
  const series = flag(request['is_recurring_deletion'])
    ? assignedSeries(context).find(day.series)
    : undefined;
  const own = daysFrom(context, day, series !== undefined);
  if (series) assignedSeries(context).change(series.id, endBefore(series, firstEnded(day)));
  const gone = series ? passOn(assignedDays(context), own, otherSeries(context, series)) : own;
  for (const { id } of gone) assignedDays(context).remove(id);
  // The series has the version for all of its days. What was changed on a single day doesn't count.
  removeUnused(context, client_id, day.series ? undefined : day.source_id);
  const kept = own.filter((other) => !gone.includes(other)).map((other) => other.assigned_date);
  return { success: true, ...keptNote(STILL_ASSIGNED, kept) };
}

/** The client's other series of the same plan. A moved day goes to one of them if the plan isn't on its original date any more. */
function otherSeries(
  context: Context,
  { id, client_id, source_id }: Stored<Series>,
): readonly Owner<AssignedDay>[] {
  const present = new Set(daysWith(context, client_id, source_id).map((day) => day.assigned_date));
  const isNeeded = (day: AssignedDay) =>
    scheduledDay(day) === day.assigned_date || !present.has(scheduledDay(day));
  return assignedSeries(context)
    .where((other) => other.client_id === client_id && other.source_id === source_id && other.id !== id)
    .map((other) => {
      const days = new Set<string | null>(daysUntilNow(other));
      return {
        has: (day) => days.has(scheduledDay(day)) && isNeeded(day),
        fields: { series: other.id },
      };
    });
}
