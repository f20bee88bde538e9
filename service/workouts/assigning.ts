/*
 * Gives workout plans to clients, either one plan on the dates of a form or several plans at once
 * by weekday. Both routes end in assignPlan, which hands back the days it left as they were, and
 * these go into the response. The form route can stop to ask about changes made for single clients
 * before it writes anything, and it mails the clients who got something new. The weekday routes
 * look up all plans and check the total amount first, then work through them plan by plan.
 */
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { fieldsOf, flag, idOf, idsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { repeatIn } from '../series/repeat.ts';
import { keptNote, LEFT_AS_IS } from '../series/series-days.ts';
import { adaptedPlans, lackClientChanges, listAdaptedChanges, unchangedResponse } from './adapted-plans.ts';
import { assignPlan, unassignAll } from './assigned-days.ts';
import { assigned, assignedDates, assignedOf, clientsByPlan } from './assigned-record.ts';
import type { Assigned } from './assigned-record.ts';
import {
  checkAmount,
  clientsIn,
  requireClients,
  repeatingSchedule,
  scheduleIn,
} from './assigned-schedule.ts';
import { mailAssigned } from './plan-mail.ts';
import { copyOf, plans } from './plan-record.ts';

export function assignFromForm(request: Fields, context: Context): object {
  const clients = requireClients(context, request['client_ids']);
  // More days of a client's own copy keep the changes made for that client.
  const assignId = idOf(request['workout_assign_id']);
  // Set only when the form adds days to an assignment that a client already has. Its plan then
  // wins over workout_id in the request, and its copy is used for the new days.
  const existing = assignId ? recordFor(context, assigned, assignId) : undefined;
  const plan = existing?.workout_id ?? plans(context).get(request['workout_id']).id;
  const schedule = scheduleIn(request, request['workout_start_date'], clients.length, context);
  const { days, series } = schedule;
  const [day = null] = days;
  // A series counts as new for everyone. A single day, or null for an undated plan, is new only if
  // the client doesn't have this plan on it yet, so nobody is asked about changes for a day that
  // won't be added.
  const getsNewDays = (id: string) => series !== undefined || !assignedDates(context, id, plan).has(day);
  const adapted = existing ? [] : adaptedPlans(context, clients.filter(getsNewDays), [plan]);
  // Has to come before assignPlan: the answer to 'ask' is just the list, with nothing assigned or
  // mailed. If no client has changes, the same request carries on and assigns the plan.
  if (request['with_changes'] === 'ask' && adapted.length) return listAdaptedChanges(context, adapted);

  // After 'ask' the code gets here only with an empty list, so the copies of clients come into
  // play only when the request says yes to them.
  const own = flag(request['with_changes']) ? adapted : [];
  // Picks the version for one client: the copy of the existing assignment, else the client's own
  // changed copy, else a copy of the plan in the library.
  const copyFor = (id: string) =>
    existing?.copy_id ?? own.find(({ client_id }) => client_id === id)?.copy_id ?? copyOf(context, plan);
  const kept = assignPlan(context, clients, plan, schedule, copyFor);
  // A client who keeps their version on the only day didn't get anything new.
  const receivers = clients.filter((id) => series || !kept.some(({ client_id }) => client_id === id));
  // Comes after assignPlan because the receivers depend on what was kept. The start is null for an
  // undated plan.
  mailAssigned(request, context, receivers, { plan, start: series?.start ?? day });

  if (!flag(request['with_changes'])) return assignedResponse(kept);
  const isScheduled = ({ assigned_date }: Assigned) => days.includes(assigned_date);
  // Looks only at the assignments on the days just scheduled, so the client's other days with this
  // plan don't affect the answer.
  const unchanged = clients.filter((id) =>
    lackClientChanges(context, assignedOf(context, id, plan).filter(isScheduled)),
  );
  return { ...assignedResponse(kept), ...unchangedResponse(context, unchanged) };
}

/** Names the days that stay as they are. */
export const assignedResponse = (kept: readonly Pick<Assigned, 'assigned_date'>[]): object => ({
  success: true,
  ...keptNote(
    LEFT_AS_IS,
    kept.map(({ assigned_date }) => assigned_date),
  ),
});

/**
 * The weekdays are stored by plan id, so each plan in one request can have its own. A plan without
 * an entry is treated like one without weekdays.
 */
const daysIn = (request: Fields, plan: string) => idsOf(fieldsOf(request['assigned_days'])[plan]);

/** Assigns a plan weekly on the requested weekdays, starting today, or undated if there are none. */
function assignOnDays(
  request: Fields,
  context: Context,
  clients: readonly string[],
  plan: string,
): ReturnType<typeof assignPlan> {
  const repeat_days = daysIn(request, plan);
  // The single null stands for one assignment without a date; an empty list would hold no day at
  // all.
  if (!repeat_days.length) return assignPlan(context, clients, plan, { days: [null] });
  const today = dayOf(context.now);
  const weekly = repeatIn({ repeat_type: RepeatTypes.WEEKLY_TYPE, repeat_days }, today);
  return assignPlan(context, clients, plan, repeatingSchedule(weekly, today, context));
}

const WEEKS_AHEAD = 52;

/**
 * Runs before the callers change anything, so an unknown plan or too large a request is met before
 * the first plan is assigned.
 */
function plansIn(request: Fields, context: Context, clients: readonly string[]): string[] {
  const found = [...new Set(idsOf(request['workout_ids']))].map((id) => plans(context).get(id).id);
  // Repeated weekdays count once, and plans without weekdays add nothing. For 3 clients and two
  // plans on 2 and 3 weekdays, the amount checked is 3 * 5 * 52 = 780.
  const days = found.reduce((sum, plan) => sum + new Set(daysIn(request, plan)).size, 0);
  checkAmount(clients.length * days * WEEKS_AHEAD);
  return found;
}

/**
 * Replaces the clients of a plan. Clients who are no longer listed lose their upcoming workouts. Weekdays
 * apply to all listed clients; without any, only new clients get the plan.
 */
export function replaceClients(request: Fields, context: Context): object {
  const clients = clientsIn(context, request['client_ids']);
  const kept: Pick<Assigned, 'assigned_date'>[] = [];
  for (const plan of plansIn(request, context, clients)) {
    // Read before anyone is unassigned, as the list is needed twice. With a and b before and b and
    // c requested, a loses the plan; then c alone gets it if there are no weekdays, or b and c if
    // there are.
    const before = clientsByPlan(context)(plan).map(({ id }) => id);
    for (const id of before.filter((other) => !clients.includes(other))) unassignAll(context, id, plan);
    const isForAll = daysIn(request, plan).length > 0;
    const receivers = clients.filter((id) => isForAll || !before.includes(id));
    kept.push(...assignOnDays(request, context, receivers, plan));
  }
  return assignedResponse(kept);
}

/**
 * Unlike replaceClients, this takes the plan from nobody, and listed clients who already have it
 * are passed to assignPlan as well.
 */
export function addPlans(request: Fields, context: Context): object {
  const clients = clientsIn(context, request['client_ids']);
  const kept: Pick<Assigned, 'assigned_date'>[] = [];
  for (const plan of plansIn(request, context, clients))
    kept.push(...assignOnDays(request, context, clients, plan));
  return assignedResponse(kept);
}
