import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import type { Question } from '@core/feedback/alert.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { bulletList, markup } from '@core/records/markup';
import { wordsOf } from '@core/records/show-markup';
import { counted, enumerated } from '@core/records/texts';
import type { ClientReport } from '@app/finances/client-report';
import { ClientReportService } from '@app/finances/client-report.service';
import { type SentRecurringPayment, toRecurringPayment } from '@app/finances/recurring/recurring-payment';
import { RecurringPaymentService } from '@app/finances/recurring/recurring-payment.service';

/**
 * Asks before a client becomes inactive, which signs them out but doesn't end their bookings, packages or
 * payments. Family members with the same status follow their master account.
 */
export function inactiveQuestion(): (client: ClientModel) => Promise<Question> {
  const clients = inject(ClientService);
  const reports = inject(ClientReportService);
  const payments = inject(RecurringPaymentService);
  const reportOf = (id: string) => reports.read(id).catch(() => null);
  return async ({ id, shownName, status, parent_family_account_id: parent }) => {
    const everybody = await clients.getAll().catch(() => []);
    const members = everybody.filter((member) => member.parent_family_account_id === id);
    const followers = members.filter((member) => member.status === status);
    const others = members.filter((member) => ![status, ClientModel.INACTIVE_STATUS].includes(member.status));
    const [report, recurring, ...theirs] = await Promise.all([
      reportOf(id),
      // A family member's recurring payments belong to the master account.
      parent ? [] : runningPayments(payments, id).catch(() => null),
      ...followers.map((member) => reportOf(member.id)),
    ]);
    return {
      header: 'Make inactive',
      message: [
        markup`<b>${shownName}</b> will become inactive and be signed out.`,
        followers.length && markup`<b>${namesOf(followers)}</b> will become inactive too.`,
        others.length &&
          markup`<b>${shownName}</b> will no longer be able to open <b>${namesOf(others)}</b>'s account either.`,
        continuingText(report && parent ? withoutFamily(report, id) : report, recurring, theirs),
        'Are you sure you want to continue?',
      ]
        .filter(Boolean)
        .join('<br/>'),
    };
  };
}

const namesOf = (clients: readonly ClientModel[]) => enumerated(clients.map(({ shownName }) => shownName));

/** Recurring payments with their amounts, except those of memberships, which are listed anyway. */
async function runningPayments(service: RecurringPaymentService, id: string): Promise<readonly string[]> {
  const sent = rowsOf<SentRecurringPayment>(await lastValueFrom(service.getRecurringPayments(id, 0)));
  return sent
    .map(toRecurringPayment)
    .filter(({ isAllowEdit, linkedText }) => isAllowEdit && !linkedText)
    .map(({ name, amount }) => `the payment ${wordsOf(name)} (${amount})`);
}

/**
 * A member's report also contains the family's packages and memberships, and the master account's next
 * payment.
 */
function withoutFamily(report: ClientReport, id: string): ClientReport {
  const isOwn = ({ client_id = id }: { readonly client_id?: string }) => client_id === id;
  const { memberships = [], packages = [] } = report;
  return {
    ...report,
    memberships: memberships.filter(isOwn),
    packages: packages.filter(isOwn),
    next_payment_date: undefined,
  };
}

/**
 * Lists what stays in place. `theirs` are the reports of family members. What couldn't be loaded is null. Without the
 * recurring payments, it names the next payment.
 */
function continuingText(
  report: ClientReport | null,
  recurring: readonly string[] | null,
  theirs: readonly (ClientReport | null)[],
): string {
  if (!report || theirs.includes(null))
    return 'Their bookings, packages, memberships and payments will stay in place until you cancel them.';
  const { memberships = [], packages = [] } = report;
  const { next_payment_amount: amount, next_payment_date: day } = report;
  const bookings = [report, ...theirs].reduce((sum, one) => sum + Number(one?.upcoming_events_count ?? 0), 0);
  const items = [
    bookings && counted(bookings, 'upcoming booking'),
    ...withCounts(
      memberships.map(({ client_membership_name }) => `the membership ${client_membership_name}`),
    ),
    ...withCounts(packages.map(({ package_name }) => `the package ${package_name}`)),
    ...(recurring ?? [day && `the ${amount} payment on ${day}`]),
  ].filter(Boolean);
  const lines = items.map((item) => markup`${item}`);
  return lines.length ? `These will stay in place until you cancel them:${bulletList(lines)}` : '';
}

/** Repeated names become e.g. "2 × the package 10 personal sessions". */
function withCounts(names: readonly string[]): readonly string[] {
  const countOf = (name: string) => names.filter((other) => other === name).length;
  return [...new Set(names)].map((name) => (countOf(name) > 1 ? `${countOf(name)} × ${name}` : name));
}
