import { format } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import type { StoredFile } from '../core/files.ts';
import { pdfOf } from '../core/pdf.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fullName } from '../clients/client-record.ts';
import { messages } from '../messaging/message-record.ts';
import { paymentCategories } from '../settings/lists.ts';
import type { Payment } from './ledger.ts';
import { titleOf } from './payment-types.ts';

/** Whom a receipt is for: some clients need their company on it. */
const payerOf = (client: Client) =>
  (client.business_name_receipt_enabled && client.client_business_name) || fullName(client);

const INDENT = 130;
/** As many signs as fit beside the labels. */
const wrapped = (text: string) => text.match(/.{1,64}(?:\s|$)|\S{64}/g) ?? [];

export function receiptOf(context: Context, payment: Stored<Payment>): Omit<StoredFile, 'name'> {
  const { business_name, address, city, state, zip, phone } = context.business;
  const price = context.price(payment.amount);
  const row = (label: string, ...texts: readonly string[]) =>
    texts.filter(Boolean).map((text, place) => [
      { text: place ? '' : label, isBold: true },
      { text, left: INDENT },
    ]);
  const title = `Payment ${payment.id}.pdf`;
  const content = pdfOf(title, [
    [{ text: business_name, size: 20, isBold: true }],
    [{ text: [address, city, state, zip].filter(Boolean).join(', ') }],
    [{ text: phone }],
    [],
    [
      { text: 'Receipt', size: 16, isBold: true },
      { text: price, size: 16, isBold: true, isRight: true },
    ],
    [],
    ...row('Receipt number', payment.id),
    ...row('Payment date', format(dateOf(payment.date), 'd MMMM yyyy')),
    ...row('Received from', payerOf(context.clients.get(payment.client_id))),
    ...row('Payment type', titleOf(payment.type)),
    ...row('Category', paymentCategories(context).find(payment.category_id)?.name ?? ''),
    ...row('Notes', ...payment.notes.split(/\s*\n\s*/).flatMap(wrapped)),
    ...row('Refunded', payment.refunded ? context.price(payment.refunded_amount) : ''),
  ]);
  return { type: 'application/pdf', title, content };
}

/** Nothing leaves this service: the mail stands with the messages that were sent. */
export function sendReceipt(context: Context, payment: Stored<Payment>): void {
  const client = context.clients.get(payment.client_id);
  if (!client.email) throw refuse('No email address has been set for this client');
  messages(context).add({
    client_id: client.id,
    from: 'business',
    type: 'email',
    subject: `Your receipt from ${context.business.business_name}`,
    text: `Thank you for your payment of ${context.price(payment.amount)}. The receipt is attached.`,
    date: timeOf(context.now),
    is_read: 1,
  });
}
