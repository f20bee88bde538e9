import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { fieldsOf, idOf, idsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { repeatIn } from '../events/series.ts';
import { assignOnce, assignSeries, takeAllBack } from './assigned-days.ts';
import { assigned, holdersOf } from './assigned-record.ts';
import { assignedFrom, assignedRepeat, checkAmount, checkSeries } from './assigned-schedule.ts';
import { mailAssigned } from './plan-mail.ts';
import { plans } from './plan-record.ts';

/** Whom a request means, as far as the asker may see them. */
function clientsIn(request: Fields, context: Context): string[] {
  return [...new Set(idsOf(request['client_ids']))].map((id) => clientFor(context, id).id);
}

export function assignFromForm(request: Fields, context: Context): void {
  const clients = clientsIn(request, context);
  if (!clients.length) throw refuse('Please choose a client.');
  // A client's own copy, which may have been changed for that client, stays what it is on further days.
  const theirs = idOf(request['workout_assign_id']);
  const given = theirs ? recordFor(context, assigned, theirs) : undefined;
  const plan = given?.workout_id ?? plans(context).get(request['workout_id']).id;
  const start = assignedFrom(request['workout_start_date'], context);
  const repeat = start && assignedRepeat(request, start);
  if (start && repeat) checkSeries(clients.length, repeat, start, context);
  mailAssigned(request, context, clients);
  if (start && repeat) assignSeries(context, clients, plan, start, repeat, given?.copy_id);
  else assignOnce(context, clients, plan, start, given?.copy_id);
}

const daysIn = (request: Fields, plan: string) => idsOf(fieldsOf(request['assigned_days'])[plan]);

/** Without days the plan is for no day in particular; else for these week days from today on. */
function assignOnDays(request: Fields, context: Context, clients: readonly string[], plan: string): void {
  const repeat_days = daysIn(request, plan);
  const today = dayOf(context.now);
  if (repeat_days.length)
    assignSeries(
      context,
      clients,
      plan,
      today,
      repeatIn({ repeat_type: RepeatTypes.WEEKLY_TYPE, repeat_days }, today),
    );
  else assignOnce(context, clients, plan, null);
}

const WEEKS_AHEAD = 52;

function plansIn(request: Fields, context: Context, clients: readonly string[]): string[] {
  const found = [...new Set(idsOf(request['workout_ids']))].map((id) => plans(context).get(id).id);
  const days = found.reduce((sum, plan) => sum + new Set(daysIn(request, plan)).size, 0);
  checkAmount(clients.length * days * WEEKS_AHEAD);
  return found;
}

/**
 * Sets who has a plan: who is no longer named loses what is still to be done of it. The days are for those who are new;
 * when nobody is, they can only be meant for those who have it.
 */
export function setHolders(request: Fields, context: Context): void {
  const clients = clientsIn(request, context);
  for (const plan of plansIn(request, context, clients)) {
    const before = holdersOf(context)(plan).map(({ id }) => id);
    for (const id of before.filter((other) => !clients.includes(other))) takeAllBack(context, id, plan);
    const added = clients.filter((id) => !before.includes(id));
    const isForAll = !added.length && daysIn(request, plan).length > 0;
    assignOnDays(request, context, isForAll ? clients : added, plan);
  }
}

export function addPlans(request: Fields, context: Context): void {
  const clients = clientsIn(request, context);
  for (const plan of plansIn(request, context, clients)) assignOnDays(request, context, clients, plan);
}
