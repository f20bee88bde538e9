import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { aClient } from '../core/list.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { startIn } from '../core/terms.ts';
import { flag, idOf, idsOf, omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { chosenDays, reachOf } from '../events/series.ts';
import type { Repeat } from '../events/series.ts';
import { send } from '../messaging/send.ts';
import { assignedFrom, assignedRepeat, checkSeries } from '../workouts/assigned-schedule.ts';
import { libraryPlan, nutritionPlans, planIn, planRow } from './plan-record.ts';
import type { NutritionPlan } from './plan-record.ts';

interface Copy {
  readonly client_id: string;
  /** The client's own copy. The days of a series share one, until one of them is changed by itself. */
  readonly plan_id: string;
  /** The plan of the business that it was made of. */
  readonly source_id: string;
}

/** A day on which a client has a plan. */
interface AssignedDay extends Copy {
  readonly series: string | null;
  /** Null for no particular day. */
  readonly assigned_date: string | null;
}

interface Series extends Repeat, Copy {
  readonly start: string;
  readonly made_until: string;
}

const assignedDays = (context: Context): Collection<AssignedDay> => context.collection('nutrition_assign');
const assignedSeries = (context: Context): Collection<Series> => context.collection('nutrition_series');

/** Gives clients a plan, for one day or again and again. */
export function assignPlan(request: Fields, context: Context): void {
  const plan = libraryPlan(context, request['nutrition_id']);
  const named = request['client_ids'] ? idsOf(request['client_ids']) : [aClient(request['client_id'])];
  if (!named.length) throw refuse('Please choose a client.');
  const start = assignedFrom(request['nutrition_start_date'], context);
  const schedule = start && assignedRepeat(request, start);
  const ids = new Set(named);
  if (start && schedule) checkSeries(ids.size, schedule, start, context);
  for (const id of ids) {
    const client = clientFor(context, id);
    const plan_id = nutritionPlans(context).add({ ...omit(plan, 'id'), client_id: id }).id;
    const copy = { client_id: id, plan_id, source_id: plan.id };
    const isNew =
      schedule && start ? begin(context, { ...copy, ...schedule, start }) : give(context, copy, [start]);
    if (!isNew) nutritionPlans(context).remove(plan_id);
    if (flag(request['email_training_assigns'])) tell(context, client, plan);
  }
}

function tell(context: Context, client: Stored<Client>, { name }: NutritionPlan): void {
  send(context, client, {
    type: 'email',
    subject: `Your nutrition plan from ${context.business.business_name}`,
    text: asMarkup(`There is a new nutrition plan for you: ${name}. It is attached as a PDF.`),
  });
}

/** Says how many days are new: a second try, or a second series, doesn't double those that the client has. */
function give(
  context: Context,
  { client_id, plan_id, source_id }: Copy,
  days: readonly (string | null)[],
  series: string | null = null,
): number {
  const isSame = (other: AssignedDay) => other.client_id === client_id && other.source_id === source_id;
  const taken = new Set(
    assignedDays(context)
      .where(isSame)
      .map(({ assigned_date }) => assigned_date),
  );
  const free = days.filter((day) => !taken.has(day));
  for (const assigned_date of free)
    assignedDays(context).add({ client_id, plan_id, source_id, series, assigned_date });
  return free.length;
}

/** A series all of whose days the client has already is none: nobody could end it, and it would go on by itself. */
function begin(context: Context, plan: Omit<Series, 'made_until'>): boolean {
  const series = assignedSeries(context).add({ ...plan, made_until: '' });
  const isNew = continueSeries(context, series) > 0;
  if (!isNew) assignedSeries(context).remove(series.id);
  return isNew;
}

/** Adds the days that a series has come to reach, and says how many. */
function continueSeries(context: Context, series: Stored<Series>): number {
  const until = reachOf(series, series.start, context.now);
  if (until <= series.made_until) return 0;
  const days = chosenDays(series, series.start, until).filter((day) => day > series.made_until);
  assignedSeries(context).change(series.id, { made_until: until });
  return give(context, series, days, series.id);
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

/** The day, and with `isSeries` those of its series that come later. */
function daysFrom(
  context: Context,
  day: Stored<AssignedDay>,
  isSeries: boolean,
): readonly Stored<AssignedDay>[] {
  const { id, series, assigned_date } = day;
  if (!isSeries || !series) return [day];
  return assignedDays(context).where(
    (other) =>
      other.id === id || (other.series === series && (other.assigned_date ?? '') > (assigned_date ?? '')),
  );
}

const holdersOf = (context: Context) => [...assignedDays(context).all(), ...assignedSeries(context).all()];

/** A copy goes with the last day that has it. */
function removeUnused(context: Context, clientId: string): void {
  const used = new Set(holdersOf(context).map(({ plan_id }) => plan_id));
  const isUnused = ({ id, client_id }: Stored<NutritionPlan>) => client_id === clientId && !used.has(id);
  for (const { id } of nutritionPlans(context).where(isUnused)) nutritionPlans(context).remove(id);
}

/** Changes what a client has on a day, and on the later ones of its series if that is asked for. */
export function saveCopy(request: Fields, context: Context): undefined {
  context.demand(TrainerConstants.CLIENTS_PERMISSION);
  const client_id = clientFor(context, idOf(request['cid'])).id;
  const day = assignedDays(context).get(request['nutrition_assign_id']);
  if (day.client_id !== client_id) throw refuse('This record no longer exists.');
  const isSeries = Boolean(flag(request['is_recurring']));
  const plan = planIn(request, context, nutritionPlans(context).get(day.plan_id));
  const days = daysFrom(context, day, isSeries);
  const series = isSeries && assignedSeries(context).find(day.series);
  const changed = new Set([...days, ...(series ? [series] : [])].map(({ id }) => id));
  // A copy that nothing else has stays the same one: the client may be about to open it.
  const isOthers = holdersOf(context).some(({ id, plan_id }) => plan_id === day.plan_id && !changed.has(id));
  const { id: plan_id } = isOthers
    ? nutritionPlans(context).add({ ...plan, client_id })
    : nutritionPlans(context).change(day.plan_id, plan);
  for (const { id } of days) assignedDays(context).change(id, { plan_id });
  if (series) assignedSeries(context).change(series.id, { plan_id });
  removeUnused(context, client_id);
}

export function shiftNutrition(request: Fields, context: Context): void {
  const day = assignedDays(context).get(request['recurring_item_id']);
  clientFor(context, day.client_id);
  assignedDays(context).change(day.id, { assigned_date: startIn(request['shift_date'], context) });
}

export function removeNutrition(request: Fields, context: Context): void {
  const client_id = clientFor(context, aClient(request['client_id'])).id;
  const plan_id = idOf(request['nutrition_id']);
  const assigned_date = idOf(request['assigned_date']);
  const [day] = assignedDays(context).where(
    (other) =>
      other.client_id === client_id && other.plan_id === plan_id && other.assigned_date === assigned_date,
  );
  if (!day) throw refuse('This record no longer exists.');
  const isSeries = Boolean(flag(request['is_recurring_deletion']));
  for (const { id } of daysFrom(context, day, isSeries)) assignedDays(context).remove(id);
  const series = isSeries && assignedSeries(context).find(day.series);
  if (series) assignedSeries(context).remove(series.id);
  removeUnused(context, client_id);
}
