import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { fieldsOf, flag, idOf, idsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { repeatIn } from '../events/series.ts';
import { adaptedPlans, tellAdapted, tellUnchanged } from './adapted-plans.ts';
import { assignPlan, daysWith, heldBy, lackChanges, takeAllBack } from './assigned-days.ts';
import { assigned, holdersOf } from './assigned-record.ts';
import type { Assigned } from './assigned-record.ts';
import { checkAmount, clientsIn, receiversIn, repeated, scheduleIn } from './assigned-schedule.ts';
import { mailAssigned } from './plan-mail.ts';
import { copyOf, plans } from './plan-record.ts';

export function assignFromForm(request: Fields, context: Context): object {
  const clients = receiversIn(context, request['client_ids']);
  // A client's own copy, which may have been changed for that client, stays what it is on further days.
  const theirs = idOf(request['workout_assign_id']);
  const given = theirs ? recordFor(context, assigned, theirs) : undefined;
  const plan = given?.workout_id ?? plans(context).get(request['workout_id']).id;
  const schedule = scheduleIn(request, request['workout_start_date'], clients.length, context);
  const { days, series } = schedule;
  const [day = null] = days;
  const getsMore = (id: string) => series !== undefined || !daysWith(context, id, plan).has(day);
  const adapted = given ? [] : adaptedPlans(context, clients.filter(getsMore), [plan]);
  if (request['with_changes'] === 'ask' && adapted.length) return tellAdapted(context, adapted);
  const own = flag(request['with_changes']) ? adapted : [];
  const kept = assignPlan(
    context,
    clients,
    plan,
    schedule,
    (id) => given?.copy_id ?? own.find(({ client_id }) => client_id === id)?.copy_id ?? copyOf(context, plan),
  );
  // Who keeps the only day as it is has got nothing.
  const got = clients.filter((id) => series || !kept.some(({ client_id }) => client_id === id));
  mailAssigned(request, context, got, { plan, start: series?.start ?? day });
  if (!flag(request['with_changes'])) return keptDays(kept);
  const isMeant = ({ assigned_date }: Assigned) => days.includes(assigned_date);
  const unchanged = clients.filter((id) => lackChanges(context, heldBy(context, id, plan).filter(isMeant)));
  return { ...keptDays(kept), ...tellUnchanged(context, unchanged) };
}

/** Tells on how many days clients keep what they have. */
const keptDays = ({ length }: readonly Assigned[]) => ({ success: true, kept_days: length });

const daysIn = (request: Fields, plan: string) => idsOf(fieldsOf(request['assigned_days'])[plan]);

/** Without days the plan is for no day in particular; else for these week days from today on. */
function assignOnDays(
  request: Fields,
  context: Context,
  clients: readonly string[],
  plan: string,
): readonly Assigned[] {
  const repeat_days = daysIn(request, plan);
  if (!repeat_days.length) return assignPlan(context, clients, plan, { days: [null] });
  const today = dayOf(context.now);
  const weekly = repeatIn({ repeat_type: RepeatTypes.WEEKLY_TYPE, repeat_days }, today);
  return assignPlan(context, clients, plan, repeated(weekly, today, context));
}

const WEEKS_AHEAD = 52;

function plansIn(request: Fields, context: Context, clients: readonly string[]): string[] {
  const found = [...new Set(idsOf(request['workout_ids']))].map((id) => plans(context).get(id).id);
  const days = found.reduce((sum, plan) => sum + new Set(daysIn(request, plan)).size, 0);
  checkAmount(clients.length * days * WEEKS_AHEAD);
  return found;
}

/**
 * Sets who has a plan: who is no longer named loses what is still to be done of it. Days are for everybody who is named; without
 * any, only those get it who are new.
 */
export function setHolders(request: Fields, context: Context): object {
  const clients = clientsIn(context, request['client_ids']);
  const kept: Assigned[] = [];
  for (const plan of plansIn(request, context, clients)) {
    const before = holdersOf(context)(plan).map(({ id }) => id);
    for (const id of before.filter((other) => !clients.includes(other))) takeAllBack(context, id, plan);
    const isForAll = daysIn(request, plan).length > 0;
    const meant = clients.filter((id) => isForAll || !before.includes(id));
    kept.push(...assignOnDays(request, context, meant, plan));
  }
  return keptDays(kept);
}

export function addPlans(request: Fields, context: Context): object {
  const clients = clientsIn(context, request['client_ids']);
  const found = plansIn(request, context, clients);
  return keptDays(found.flatMap((plan) => assignOnDays(request, context, clients, plan)));
}
