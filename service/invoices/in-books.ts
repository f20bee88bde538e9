import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { invoices } from '../finances/invoice-record.ts';
import type { Invoice, InvoiceLine } from '../finances/invoice-record.ts';
import { addCharge, charges, removeCharge } from '../finances/ledger.ts';
import { billableOf } from './billable.ts';

const LONGEST = 500;

const keyOf = ({ type, item_id }: InvoiceLine) => `${type} ${item_id}`;
const isOwn = ({ item_id }: InvoiceLine) => item_id === null;

/**
 * Takes care that the books say what an invoice says. Its own lines are owed as long as it has them, and something else costs
 * what was agreed on the invoice. Of one that is to go, `invoice` has no lines.
 */
export function keepBooks(context: Context, invoice: Stored<Invoice>, before?: Stored<Invoice>): void {
  const charge_id = chargeOwn(context, invoice, before?.charge_id ?? null);
  const lines = invoice.lines.filter((line) => !isOwn(line));
  const known = new Map(before?.lines.filter((line) => !isOwn(line)).map((line) => [keyOf(line), line]));
  const agreed = new Map<string, InvoiceLine>();
  for (const line of lines) {
    const was = known.get(keyOf(line));
    known.delete(keyOf(line));
    agreed.set(keyOf(line), was?.charge === line.charge ? was : agree(context, invoice, line, was?.full));
  }
  for (const line of known.values())
    if (line.full !== undefined) agree(context, invoice, { ...line, charge: line.full }, line.full);
  if (invoices(context).find(invoice.id))
    invoices(context).change(invoice.id, {
      charge_id,
      lines: invoice.lines.map((line) => ({ ...line, full: agreed.get(keyOf(line))?.full })),
    });
}

function chargeOwn(context: Context, invoice: Stored<Invoice>, before: string | null): string | null {
  const own = invoice.lines.filter(isOwn);
  const amount = addMoney(...own.map(({ charge }) => charge));
  const { client_id, account_id, date, prefix, number } = invoice;
  const what = own.map(({ description }) => description).join('; ');
  const values = {
    client_id,
    ...(account_id && { account_id }),
    date,
    amount,
    description: `Invoice #${prefix}${number}: ${what}`.slice(0, LONGEST),
    category_id: '',
  };
  if (amount && charges(context).find(before)) return charges(context).change(before ?? '', values).id;
  removeCharge(context, before);
  return addCharge(context, values);
}

/** What isn't charged yet, such as a class that is still to come, will be so at this price. */
function agree(context: Context, invoice: Invoice, line: InvoiceLine, full?: number): InvoiceLine {
  const item = billableOf(context, invoice.client_id, line.type).find(({ id }) => id === line.item_id);
  if (!item || item.charge === line.charge) return { ...line, full: line.charge === full ? undefined : full };
  if (charges(context).find(item.charge_id))
    charges(context).change(item.charge_id ?? '', { amount: line.charge });
  return { ...line, full: full ?? item.charge };
}
