/*
 * Fills the business of a context with numbered records in bulk. Each function works on its own
 * with the context it gets. Payments, invoices and messages are dealt out in turn to the clients
 * active at the time of the call, and their dates are counted back from context.now.
 */
import { subHours, subMinutes } from 'date-fns';
import { addClient } from '../clients/new-client.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { invoices } from '../finances/invoice-record.ts';
import { newPayment, payments } from '../finances/ledger.ts';
import { addDocument } from '../forms/documents.ts';
import { nextNumber } from '../invoices/settings.ts';
import { messages } from '../messaging/message-record.ts';

/** Adds this many clients, with a number as last name. */
export function manyClients(context: Context, count: number): void {
  for (let number = 1; number <= count; number++)
    addClient(context, { first: 'Client', last: String(number) });
}

/** Adds this many payments, numbered in their notes. */
export function manyPayments(context: Context, count: number): void {
  const clients = context.clients.where(({ status }) => status === 'active');
  for (let number = 1; number <= count; number++) {
    // Without an active client the index is NaN, so the payment is still added, with an empty
    // client_id. Invoices and messages stop instead.
    const client_id = clients[number % clients.length]?.id ?? '';
    // Each payment is 20 minutes older than the one before, so 72 cover a day. Amounts rise by
    // 0.25 from 10.25 for the first to 32.25 for the 89th, and the 90th starts again at 10.
    const date = timeOf(subMinutes(context.now, number * 20));
    payments(context).add(
      newPayment({ client_id, date, amount: 10 + (number % 90) / 4, notes: `Payment ${number}` }),
    );
  }
}

/** Adds this many unpaid invoices. */
export function manyInvoices(context: Context, count: number): void {
  const clients = context.clients.where(({ status }) => status === 'active');
  // Counts down so that the oldest invoice is added first and nextNumber is called in order of
  // date: a count of 3 gives invoices from 3, 2 and 1 hours ago.
  for (let number = count; number > 0; number--) {
    const client = clients[number % clients.length];
    if (!client) return;
    const date = subHours(context.now, number);
    invoices(context).add({
      ...nextNumber(context),
      client_id: client.id,
      bill_to: fullName(client),
      date: timeOf(date),
      due_date: dayOf(date),
      reference: '',
      message: '',
      tax_deduct_type: 'none',
      tax_name: '',
      tax_rate: 0,
      lines: [{ type: 'product', item_id: null, description: 'Training', charge: 10 + (number % 90) / 4 }],
      payment_ids: [],
      is_sent_mail: 0,
      send_at: null,
    });
  }
}

/** Adds this many messages from clients, numbered in their texts. */
export function manyMessages(context: Context, count: number): void {
  const clients = context.clients.where(({ status }) => status === 'active');
  for (let number = 1; number <= count; number++) {
    const client = clients[number % clients.length];
    if (!client) return;
    // Higher numbers are newer, unlike with payments: of 3 messages, the first is 2 minutes old
    // and the third has the current time.
    messages(context).add({
      client_id: client.id,
      from: 'client',
      type: 'message',
      subject: '',
      text: `Message ${number}`,
      date: timeOf(subMinutes(context.now, count - number)),
      is_read: 1,
    });
  }
}

/** Adds this many shared files, numbered in their titles. */
export function manyDocuments(context: Context, count: number): void {
  for (let number = 1; number <= count; number++) {
    const content = new TextEncoder().encode(`Plan ${number}`);
    // With a null client_id, the file is stored for the business and not for one client.
    addDocument(
      context,
      { title: `Plan ${number}.txt`, content },
      { place: 'business', client_id: null, is_shared: 1 },
    );
  }
}
