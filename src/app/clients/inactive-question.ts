import { inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import type { Question } from '@core/feedback/alert.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { markup } from '@core/records/markup';
import { wordsOf } from '@core/records/show-markup';
import { counted } from '@core/records/texts';
import type { ClientReport } from '@app/finances/client-report';
import { ClientReportService } from '@app/finances/client-report.service';
import { type SentRecurringPayment, toRecurringPayment } from '@app/finances/recurring/recurring-payment';
import { RecurringPaymentService } from '@app/finances/recurring/recurring-payment.service';

/**
 * Asks before a client becomes inactive, which signs them out but doesn't end their bookings, packages or
 * payments.
 */
export function inactiveQuestion(): (client: ClientModel) => Promise<Question> {
  const clients = inject(ClientService);
  const reports = inject(ClientReportService);
  const payments = inject(RecurringPaymentService);
  return async ({ id, shownName, parent_family_account_id: parent }) => {
    const [report, families, recurring] = await Promise.all([
      reports.read(id).catch(() => null),
      clients.getFamilies().catch(() => null),
      // Those of a member are the master account's.
      parent ? [] : runningPayments(payments, id).catch(() => null),
    ]);
    const family = families?.get(id ?? '');
    return {
      header: 'Make inactive',
      message: [
        markup`Make <b>${shownName}</b> inactive and sign them out?`,
        family && markup`<br/>Their login will also stop working for <b>${family}</b>.`,
        continuingText(report && parent ? withoutFamily(report, id) : report, recurring),
      ].join(''),
    };
  };
}

/** Recurring payments with their amounts, except those of memberships, which are listed anyway. */
async function runningPayments(service: RecurringPaymentService, id: string): Promise<readonly string[]> {
  const sent = rowsOf<SentRecurringPayment>(await lastValueFrom(service.getRecurringPayments(id, 0)));
  return sent
    .map(toRecurringPayment)
    .filter(({ isAllowEdit, linkedText }) => isAllowEdit && !linkedText)
    .map(({ name, amount }) => `${wordsOf(name)} (${amount})`);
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

/** What couldn't be loaded is null. Without the recurring payments, it names the next payment. */
function continuingText(report: ClientReport | null, recurring: readonly string[] | null): string {
  if (!report)
    return '<br/>Their bookings, packages, memberships and payments will continue until you end them.';
  const { upcoming_events_count, memberships = [], packages = [] } = report;
  const { next_payment_amount: amount, next_payment_date: day } = report;
  const bookings = Number(upcoming_events_count ?? 0);
  const items = [
    bookings && counted(bookings, 'upcoming booking'),
    ...withCounts(memberships.map(({ client_membership_name }) => client_membership_name)),
    ...withCounts(packages.map(({ package_name }) => package_name)),
    ...(recurring ?? [day && `the ${amount} payment on ${day}`]),
  ].filter(Boolean);
  return items.length ? markup`<br/>This will continue until you end it: <b>${items.join(', ')}</b>.` : '';
}

/** Repeated names become e.g. "2 × 10 personal sessions". */
function withCounts(names: readonly (string | undefined)[]): readonly (string | undefined)[] {
  const countOf = (name?: string) => names.filter((other) => other === name).length;
  return [...new Set(names)].map((name) => (countOf(name) > 1 ? `${countOf(name)} × ${name}` : name));
}
