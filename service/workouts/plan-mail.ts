import { subHours } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { flag, idsOf, longText, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { send } from '../messaging/send.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { assigned, byDay } from './assigned-record.ts';
import { planDocument } from './plan-pdf.ts';
import { requestedPlan } from './plan-reading.ts';
import { planCopies } from './plan-record.ts';
import type { Plan } from './plan-record.ts';

/** The default email about a new plan. */
export function newPlanText(context: Context): string {
  const { disabled, hide_workout } = clientArea(context);
  const online =
    disabled || hide_workout ? '' : ", and it's in your client area, where you can record your workouts";
  return markup`<p>Hello,</p><p>You have a new workout plan. It's attached as a PDF${online}.</p><p>Enjoy your workout!<br>${context.business.business_name}</p>`;
}

/** The default email for sending one client a plan. */
export function planText(request: Fields, context: Context): string {
  const client = clientFor(context, request['client_id']);
  const { name } = requestedPlan(request, context);
  return markup`<p>Hello ${client.first || client.last},</p><p>Here is your workout plan <b>${name}</b>. It's attached as a PDF.</p><p>Enjoy your workout!<br>${context.business.business_name}</p>`;
}

function mailPlan(context: Context, clientId: unknown, plan: Plan, body: unknown): boolean {
  const message = {
    type: 'email',
    subject: `Your workout plan: ${plan.name}`,
    text: longText(body),
  } as const;
  const client = clientFor(context, clientId);
  const sent = send(context, client, message, { attached: planDocument(context, plan) });
  return sent !== null;
}

/**
 * The client's next copy of a plan, from this day on, or undated if null. It may have been changed for the
 * client.
 */
function nextCopy(context: Context, clientId: string, planId: string, from: string | null): Plan | undefined {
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

/**
 * Emails the plan if the form asks for it. Clients without an email address are skipped, as the form names
 * them.
 */
export function mailAssigned(
  request: Fields,
  context: Context,
  clients: readonly string[],
  assignment: { readonly plan: string; readonly start: string | null },
): void {
  if (!flag(request['email_training_assigns'])) return;
  const body = flag(request['workout_email_use_body'])
    ? request['workout-sendemail-preview']
    : newPlanText(context);
  for (const id of clients) {
    const plan = nextCopy(context, id, assignment.plan, assignment.start) ?? requestedPlan(request, context);
    mailPlan(context, id, plan, body);
  }
}

export function mailOne(request: Fields, context: Context): void {
  const isSent = mailPlan(context, request['client_id'], requestedPlan(request, context), request['body']);
  if (!isSent) throw refuse('No email address has been set for this client');
}

/**
 * Emails a plan to the chosen clients who have it; in "newly" mode, only if they got it within the last hour.
 */
export function mailMany(request: Fields, context: Context): void {
  const plan = text(request['workout_id']);
  const since = request['emailing_mass_mode'] === 'all' ? '' : timeOf(subHours(context.now, 1));
  const assignedClients = new Set(
    assigned(context)
      .where(({ workout_id, given_at = '' }) => workout_id === plan && given_at >= since)
      .map(({ client_id }) => client_id),
  );
  const today = dayOf(context.now);
  for (const id of idsOf(request['clients'])) {
    if (!assignedClients.has(id)) continue;
    const copy = nextCopy(context, id, plan, today) ?? nextCopy(context, id, plan, null);
    mailPlan(context, id, copy ?? requestedPlan({ workout_id: plan }, context), request['body']);
  }
}
