import { subHours } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { flag, idsOf, longText, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { send } from '../messaging/send.ts';
import { assigned, byDay } from './assigned-record.ts';
import { planPaper } from './plan-pdf.ts';
import { requestedPlan } from './plan-reading.ts';
import { planCopies } from './plan-record.ts';
import type { Plan } from './plan-record.ts';

/** What clients read who get a plan, unless the trainer writes something else. */
export const newPlanText = ({ business }: Context): string =>
  markup`<p>Hello,</p><p>There is a new workout plan for you. You find it attached as a PDF, and in your client area, where you can record what you have done.</p><p>Have a good workout!<br>${business.business_name}</p>`;

/** For a mail to one client about one plan. */
export function planText(request: Fields, context: Context): string {
  const client = clientFor(context, request['client_id']);
  const { name } = requestedPlan(request, context);
  return markup`<p>Hello ${client.first || client.last},</p><p>Here is your workout plan <b>${name}</b>. You find it attached as a PDF.</p><p>Have a good workout!<br>${context.business.business_name}</p>`;
}

function mailPlan(context: Context, clientId: unknown, plan: Plan, body: unknown): boolean {
  const letter = { type: 'email', subject: `Your workout plan: ${plan.name}`, text: longText(body) } as const;
  return send(context, clientFor(context, clientId), letter, { attached: planPaper(context, plan) }) !== null;
}

/** What is mailed is what the client has next, from a day on or for none: it may have been changed for them. */
function heldPlan(context: Context, clientId: string, planId: string, from: string | null): Plan | undefined {
  const [next] = assigned(context)
    .where(
      ({ client_id, workout_id, assigned_date }) =>
        client_id === clientId &&
        workout_id === planId &&
        (from === null ? assigned_date === null : (assigned_date ?? '') >= from),
    )
    .sort(byDay);
  return next && planCopies(context).get(next.copy_id);
}

/** As the form for assigning asks for it. Who has no address is named there, and gets none. */
export function mailAssigned(
  request: Fields,
  context: Context,
  clients: readonly string[],
  given: { readonly plan: string; readonly start: string | null },
): void {
  if (!flag(request['email_training_assigns'])) return;
  const body = flag(request['workout_email_use_body'])
    ? request['workout-sendemail-preview']
    : newPlanText(context);
  for (const id of clients) {
    const plan = heldPlan(context, id, given.plan, given.start) ?? requestedPlan(request, context);
    mailPlan(context, id, plan, body);
  }
}

export function mailOne(request: Fields, context: Context): void {
  if (!mailPlan(context, request['client_id'], requestedPlan(request, context), request['body']))
    throw refuse('No email address has been set for this client');
}

/** Mails a plan to clients who have it; with "newly" to those alone who have just got it. */
export function mailMany(request: Fields, context: Context): void {
  const plan = text(request['workout_id']);
  const since = request['emailing_mass_mode'] === 'all' ? '' : timeOf(subHours(context.now, 1));
  const holders = new Set(
    assigned(context)
      .where(({ workout_id, given_at = '' }) => workout_id === plan && given_at >= since)
      .map(({ client_id }) => client_id),
  );
  const today = dayOf(context.now);
  for (const id of idsOf(request['clients'])) {
    if (!holders.has(id)) continue;
    const theirs = heldPlan(context, id, plan, today) ?? heldPlan(context, id, plan, null);
    mailPlan(context, id, theirs ?? requestedPlan({ workout_id: plan }, context), request['body']);
  }
}
