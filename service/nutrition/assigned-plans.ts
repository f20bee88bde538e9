import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { requiredClientId, recordFor } from '../core/list.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { startIn } from '../core/terms.ts';
import { flag, idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { send } from '../messaging/send.ts';
import { tellChanges, tellUnchanged } from '../workouts/adapted-plans.ts';
import { byDay } from '../workouts/assigned-record.ts';
import { daysToMake, receiversIn, scheduleIn } from '../workouts/assigned-schedule.ts';
import { changedFor, changeOf, isChanged, renew } from './assigned-changes.ts';
import { assignedDays, assignedSeries, daysFrom, daysWith, holdersOf } from './assigned-record.ts';
import type { Copy, Series } from './assigned-record.ts';
import { withChange } from './plan-change.ts';
import { planPaper } from './plan-pdf.ts';
import { contentOf, libraryPlan, nutritionPlans, planFor, planRow } from './plan-record.ts';
import type { NutritionPlan } from './plan-record.ts';

/**
 * Gives clients a plan, for one day or again and again. Days on which they have it already get it as it is by now; says how many
 * of them differ all the same.
 */
export function assignPlan(request: Fields, context: Context): object {
  const plan = libraryPlan(context, request['nutrition_id']);
  const clients = receiversIn(context, request['client_ids'] ?? [request['client_id']]);
  const { days, series } = scheduleIn(request, request['nutrition_start_date'], clients.length, context);
  const dates = new Set(days);
  const heldBy = (id: string) =>
    daysWith(context, id, plan.id).filter(({ assigned_date }) => dates.has(assigned_date));
  const changed = new Map(
    clients.flatMap((id) => {
      const copy = heldBy(id).length < dates.size && changedFor(context, id, plan);
      return copy ? [[id, copy] as const] : [];
    }),
  );
  if (request['with_changes'] === 'ask' && changed.size)
    return tellChanges(
      context,
      [...changed].map(([client_id, copy]) => ({ client_id, change: changeOf(context, copy, plan) })),
    );
  const content = contentOf(plan);
  const there = new Set(clients.flatMap(heldBy).map(({ id }) => id));
  let kept_days = 0;
  for (const client_id of clients) {
    const before = heldBy(client_id);
    const own = flag(request['with_changes']) ? changed.get(client_id) : undefined;
    const given = own ? withChange(contentOf(own), own.made_of ?? content, content) : content;
    const plan_id = nutritionPlans(context).add({ ...given, client_id, made_of: content }).id;
    const copy = { client_id, plan_id, source_id: plan.id };
    const isNew = series ? begin(context, { ...copy, ...series, made_until: '' }) : give(context, copy, days);
    if (!isNew) nutritionPlans(context).remove(plan_id);
    kept_days += renew(context, before, content);
    if (!flag(request['email_training_assigns'])) continue;
    // It may have been changed for them.
    const [first] = heldBy(client_id).sort(byDay);
    tell(context, clientFor(context, client_id), nutritionPlans(context).get(first?.plan_id));
  }
  if (!flag(request['with_changes'])) return { success: true, kept_days };
  const isAsGiven = (id: string) =>
    changedFor(context, id, plan) !== undefined &&
    heldBy(id).some((day) => there.has(day.id) && !isChanged(nutritionPlans(context).get(day.plan_id), plan));
  return { success: true, kept_days, ...tellUnchanged(context, clients.filter(isAsGiven)) };
}

function tell(context: Context, client: Stored<Client>, plan: Stored<NutritionPlan>): void {
  const letter = {
    type: 'email',
    subject: `Your nutrition plan from ${context.business.business_name}`,
    text: asMarkup(`There is a new nutrition plan for you: ${plan.name}. It is attached as a PDF.`),
  } as const;
  send(context, client, letter, { attached: planPaper(context, plan, true) });
}

/** Says how many days are new: a second try, or a second series, doesn't double those that the client has. */
function give(
  context: Context,
  { client_id, plan_id, source_id }: Copy,
  days: readonly (string | null)[],
  series: string | null = null,
): number {
  const taken = new Set(daysWith(context, client_id, source_id).map(({ assigned_date }) => assigned_date));
  const free = days.filter((day) => !taken.has(day));
  for (const assigned_date of free)
    assignedDays(context).add({ client_id, plan_id, source_id, series, assigned_date });
  return free.length;
}

/** A series all of whose days the client has already is none: nobody could end it, and it would go on by itself. */
function begin(context: Context, plan: Series): boolean {
  const series = assignedSeries(context).add(plan);
  const isNew = continueSeries(context, series) > 0;
  if (!isNew) assignedSeries(context).remove(series.id);
  return isNew;
}

/** Says how many days are new. */
function continueSeries(context: Context, series: Stored<Series>): number {
  const days = daysToMake(context, assignedSeries(context), series);
  return days.length && give(context, series, days, series.id);
}

export function continueNutrition(context: Context): void {
  for (const series of assignedSeries(context).all()) continueSeries(context, series);
}

/** On which days a client has a plan; null for one that is for no particular day. */
export const nutritionDaysOf = (context: Context, clientId: string) =>
  assignedDays(context)
    .where(({ client_id }) => client_id === clientId)
    .map(({ assigned_date }) => assigned_date);

/** What a client was given, a row for each day. */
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

/** A copy goes with the last day that has it. */
function removeUnused(context: Context, clientId: string): void {
  const used = new Set(holdersOf(context).map(({ plan_id }) => plan_id));
  const isUnused = ({ id, client_id }: Stored<NutritionPlan>) => client_id === clientId && !used.has(id);
  for (const { id } of nutritionPlans(context).where(isUnused)) nutritionPlans(context).remove(id);
}

/** The plan that is asked for. Whoever names a day gets what it has by now: their list may be older. */
export function requestedPlan(context: Context, planId: unknown, assignId: unknown) {
  const day = idOf(assignId) ? recordFor(context, assignedDays, assignId) : undefined;
  return { day, plan: planFor(context, day?.plan_id ?? planId) };
}

export function shiftNutrition(request: Fields, context: Context): void {
  const day = recordFor(context, assignedDays, request['recurring_item_id']);
  const assigned_date = startIn(request['shift_date'], context);
  const others = daysWith(context, day.client_id, day.source_id).filter(({ id }) => id !== day.id);
  if (others.some((other) => other.assigned_date === assigned_date))
    throw refuse('The client already has this plan on that day. Please choose another one.');
  assignedDays(context).change(day.id, { assigned_date });
}

export function removeNutrition(request: Fields, context: Context): void {
  const client_id = clientFor(context, requiredClientId(request['client_id'])).id;
  const plan_id = idOf(request['nutrition_id']);
  const assigned_date = idOf(request['assigned_date']);
  const assignId = idOf(request['nutrition_assign_id']);
  const [day] = assignedDays(context).where(
    (other) =>
      other.client_id === client_id &&
      (assignId ? other.id === assignId : other.plan_id === plan_id && other.assigned_date === assigned_date),
  );
  if (!day) throw refuse('This record no longer exists.');
  const isSeries = Boolean(flag(request['is_recurring_deletion']));
  for (const { id } of daysFrom(context, day, isSeries)) assignedDays(context).remove(id);
  const series = isSeries && assignedSeries(context).find(day.series);
  if (series) assignedSeries(context).remove(series.id);
  removeUnused(context, client_id);
}
