/*
 * Emails invoices, at once or when their time has come. `readSendTime` turns the editor's choice
 * into either an immediate email or a `send_at` to store, and `sendDueInvoices` later picks up the
 * stored ones. Both ways end in `send`, which builds the document, mails it and only then records
 * the invoice as sent.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { readDay, flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { invoices, totalOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { send as mail } from '../messaging/send.ts';
import { contentOf, withCurrentItems } from './current-invoice.ts';
import { documentOf, issuedAt } from './document.ts';
import { paidOf } from './used-payments.ts';
import { invoiceDocument } from './view.ts';

/** Emails an invoice. Returns false if that isn't possible, for example if the client has no address. */
export function send(context: Context, stored: Stored<Invoice>): boolean {
  const current = withCurrentItems(context)(stored);
  // A paid invoice keeps the business's details. Others ask for money, so they get the latest.
  const isPaid = paidOf(context, current).paid >= totalOf(current);
  // If the invoice isn't fully paid, or has no earlier issue to keep, it takes a new id from the
  // store.
  const sent = (isPaid && issuedAt(context, current)) || Number(context.service.store.nextId());
  // A copy that already counts as sent, for the document to be built from. The stored invoice
  // stays as it is until the email has gone out.
  const invoice = { ...current, is_sent_mail: 1, sent } as const;
  const client = context.clients.find(invoice.client_id);
  const document = documentOf(context, invoice);
  const dueText = document.paid || document.pending ? ` Amount due: ${context.price(document.due)}.` : '';
  const message = {
    type: 'email',
    subject: `Invoice #${invoice.prefix}${invoice.number} from ${context.business.business_name}`,
    text: markup`Your invoice for ${context.price(document.total)} is attached.${dueText}`,
  } as const;
  const attached = invoiceDocument(context, document);
  // Returns before anything is recorded, so `send_at` is still set after a failure.
  if (!client || !mail(context, client, message, { attached })) return false;
  invoices(context).change(invoice.id, {
    is_sent_mail: 1,
    sent,
    mailed: contentOf(invoice),
    send_at: null,
  });
  return true;
}

/** Sends scheduled invoices whose time has come. */
export function sendDueInvoices(context: Context): void {
  const now = timeOf(context.now);
  // A failed invoice loses its schedule, or else each later run would try it again.
  for (const invoice of invoices(context).where(({ send_at }) => send_at !== null && send_at <= now))
    if (!send(context, invoice)) invoices(context).change(invoice.id, { send_at: null });
}

export const isScheduled = (request: Fields) =>
  request['email_option'] === InvoiceConstants.SEND_EMAIL_SCHEDULE;

/** Reads when to email an invoice: now, at a scheduled time, or not at all. */
export function readSendTime(
  request: Fields,
  context: Context,
): { readonly isNow: boolean; readonly send_at: string | null } {
  // The null also removes an earlier schedule when the invoice is saved.
  if (!flag(request['email_to_client'])) return { isNow: false, send_at: null };
  const send_at = isScheduled(request) ? readDay(request['scheduletime']) : '';
  if (isScheduled(request) && !send_at) throw refuse('Please choose when to email the invoice.');
  // Only a time later than now is kept as a schedule. One that is equal or has passed means
  // sending now.
  return send_at > timeOf(context.now) ? { isNow: false, send_at } : { isNow: true, send_at: null };
}
