import { addDays, subDays } from 'date-fns';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { latestFirst } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { invoices, totalOf } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { charges, payments, received } from '../finances/ledger.ts';
import { billableOf } from '../invoices/billable.ts';
import type { Item } from '../invoices/items.ts';
import { contentOf } from '../invoices/current-invoice.ts';
import { invoiceSettings } from '../settings/invoicing.ts';
import { nextNumber } from '../invoices/settings.ts';
import { activeClients } from './people.ts';

/** These clients get a monthly invoice. They are given by their index among the active clients. */
const BILLED = [0, 1, 2, 6, 8, 11];
/** The number of recent invoices of which every second one hasn't been emailed yet. */
const RECENT = 4;

/** Adds a year of invoices: most are paid, some partly, and the last one not yet. */
export function addInvoices(context: Context): void {
  const clients = activeClients(context);
  const billed = clients.filter((_, index) => BILLED.includes(index));
  const months = billed.flatMap((client) => {
    const items = new Map(billableOf(context, client.id).map((item) => [item.id, item]));
    // Products can still be billed.
    const spent = charges(context).where(
      ({ client_id, item_id = '' }) => client_id === client.id && items.get(item_id)?.type !== 'product',
    );
    const byMonth = Map.groupBy(spent, ({ date }) => date.slice(0, 7));
    return [...byMonth].map(([month, rows]) => ({ client, date: `${month}-28 16:00:00`, rows, items }));
  });
  const past = months.filter(({ date }) => date < dayOf(context.now));
  for (const { client, date, rows, items } of past.sort((a, b) => a.date.localeCompare(b.date))) {
    const lines = latestFirst(rows)
      .reverse()
      .map(({ id, item_id = '', description, amount }) => {
        const item = items.get(item_id);
        if (item) return lineFor(item);
        // The invoice charges for its custom items.
        charges(context).remove(id);
        return { type: 'product', item_id: null, description, charge: amount } as const;
      });
    add(context, client, date, lines);
  }
  if (clients[10]) addBookings(context, clients[10]);
  for (const [index, { id }] of invoices(context).all().slice(-RECENT).entries())
    invoices(context).change(id, { is_sent_mail: index % 2 ? 0 : 1 });
}

/** Adds an invoice for the last sessions of a client, with one line per session. */
function addBookings(context: Context, client: Stored<Client>): void {
  const past = billableOf(context, client.id, 'event').filter(
    ({ invoiced, date }) => invoiced === undefined && date.slice(0, 10) < dayOf(context.now),
  );
  const lines = past.slice(-3).map(lineFor);
  if (lines.length) add(context, client, `${dayOf(subDays(context.now, 1))} 16:00:00`, lines);
}

const lineFor = ({ id, type, description, cost, date }: Item): InvoiceLine => ({
  type,
  item_id: id,
  description: description(),
  charge: cost,
  cost,
  date,
});

function add(context: Context, client: Stored<Client>, date: string, lines: readonly InvoiceLine[]): void {
  const { tax_name, tax_rate } = invoiceSettings(context);
  const invoice: Invoice = {
    ...nextNumber(context),
    client_id: client.id,
    bill_to: fullName(client),
    date,
    due_date: dayOf(addDays(dateOf(date), 14)),
    reference: '',
    message: 'Thank you for training with us.',
    tax_deduct_type: 'inclusive',
    tax_name,
    tax_rate,
    lines,
    payment_ids: paidBy(context, client.id, date.slice(0, 7), totalOf({ lines })),
    is_sent_mail: 1,
    send_at: null,
  };
  invoices(context).add({ ...invoice, mailed: contentOf(invoice) });
}

/** The client's payments in that month, up to the total of the invoice. */
function paidBy(context: Context, clientId: string, month: string, total: number): string[] {
  let left = total;
  return payments(context)
    .where((payment) => payment.client_id === clientId && payment.date.startsWith(month))
    .filter((payment) => {
      const amount = received(payment);
      if (!amount || amount > left) return false;
      left = addMoney(left, -amount);
      return true;
    })
    .map(({ id }) => id);
}
