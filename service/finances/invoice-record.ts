import type { InvoiceItemType, TaxDeductType } from '../../src/app/invoices/invoice.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';
import { INVOICE, payments, received, removeCharge } from './ledger.ts';
import type { Payment } from './ledger.ts';
import { accounts } from './whose-money.ts';

export interface InvoiceLine {
  readonly type: InvoiceItemType;
  /** The booking, package, period of a membership or product that it bills; nothing for a line of the business's own. */
  readonly item_id: string | null;
  readonly description: string;
  /** Its tax included. One of the business's own may be a discount, below 0. */
  readonly charge: number;
  /** What it cost before another price was agreed on the invoice. */
  readonly full?: number;
}

export interface Invoice {
  /** Counts up within the business. People and requests know an invoice by it. */
  readonly number: number;
  readonly prefix: string;
  readonly client_id: string;
  /** The account on which it stays, since its client has left the family. */
  readonly account_id?: string;
  /** Whom it names: a client, or the company that pays for them. */
  readonly bill_to: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  /** "yyyy-MM-dd" */
  readonly due_date: string;
  readonly reference: string;
  readonly message: string;
  readonly tax_deduct_type: TaxDeductType;
  /** As they were when it was written. */
  readonly tax_name: string;
  readonly tax_rate: number;
  readonly lines: readonly InvoiceLine[];
  readonly payment_ids: readonly string[];
  readonly is_sent_mail: 0 | 1;
  /** It says something else by now than what was mailed. */
  readonly is_outdated?: 0 | 1;
  /** By which the books have the lines of the business's own. */
  readonly charge_id?: string | null;
  /** When it goes out by e-mail; nothing when it has, or isn't to. */
  readonly send_at: string | null;
}

export const invoices = (context: Context): Collection<Invoice> => context.collection(INVOICE);

export const totalOf = ({ lines }: Pick<Invoice, 'lines'>) => addMoney(...lines.map(({ charge }) => charge));

/** What has come in of the payments assigned to it: a refund counts against it. */
export const paidOf = (context: Context, { payment_ids }: Pick<Invoice, 'payment_ids'>) =>
  addMoney(
    ...payment_ids.map((id) => {
      const payment = payments(context).find(id);
      return payment ? received(payment) : 0;
    }),
  );

/** A payment that turns out to be on another account settles nothing for the one to which it was booked. */
export function keepToTheirs(context: Context, payment: Stored<Payment>): void {
  const { id } = payment;
  const accountFor = accounts(context);
  const isWrong = (invoice: Invoice) =>
    accountFor(invoice) !== accountFor(payment) && invoice.payment_ids.includes(id);
  for (const invoice of invoices(context).where(isWrong))
    invoices(context).change(invoice.id, {
      payment_ids: invoice.payment_ids.filter((other) => other !== id),
    });
}

export const stateOf = (total: number, paid: number) =>
  paid >= total ? 'paid' : paid > 0 ? 'partially_paid' : 'not_paid';

/** Whoever has it by mail has an older one then. */
export function rewrite(
  context: Context,
  before: Stored<Invoice>,
  changes: Partial<Invoice>,
): Stored<Invoice> {
  const said = ({ lines, date, due_date, reference, message, tax_deduct_type }: Invoice) => {
    const shown = lines.map(({ description, charge }) => [description, charge]);
    return JSON.stringify([shown, date, due_date, reference, message, tax_deduct_type]);
  };
  const isOutdated = before.is_sent_mail && said(before) !== said({ ...before, ...changes });
  return invoices(context).change(before.id, { ...changes, ...(isOutdated && { is_outdated: 1 }) });
}

/** The price that was agreed on an invoice in place of this one. */
export function agreedPrice(context: Context, type: InvoiceItemType, id: string, price: number): number {
  const isMeant = (line: InvoiceLine) => line.item_id === id && line.type === type && line.full === price;
  const [invoice] = invoices(context).where(({ lines }) => lines.some(isMeant));
  return invoice?.lines.find(isMeant)?.charge ?? price;
}

/** The lines that bill one of these. */
const bills = (type: InvoiceItemType, items: ReadonlyMap<string, unknown>) => (line: InvoiceLine) =>
  line.type === type && line.item_id !== null && items.has(line.item_id);

export const isBilled = (context: Context, type: InvoiceItemType, ids: readonly string[]): boolean => {
  const isMeant = bills(type, new Map(ids.map((id) => [id, true])));
  return invoices(context)
    .all()
    .some(({ lines }) => lines.some(isMeant));
};

/** Takes back what something was charged, also on the invoice that bills it. */
export function uncharge(
  context: Context,
  type: InvoiceItemType,
  { id, charge_id }: { readonly id: string; readonly charge_id: string | null },
): void {
  removeCharge(context, charge_id);
  billAnew(context, type, new Map([[id, null]]));
}

/** Carries what has changed since into the invoices that bill it; nothing in place of a line takes it off. */
export function billAnew(
  context: Context,
  type: InvoiceItemType,
  items: ReadonlyMap<string, Partial<Pick<InvoiceLine, 'description' | 'charge'>> | null>,
): void {
  const isMeant = bills(type, items);
  const renew = (invoice: Stored<Invoice>) =>
    invoice.lines.flatMap((line) => {
      if (!isMeant(line)) return line;
      const now = items.get(line.item_id ?? '');
      return now ? { ...line, ...now, ...(now.charge !== undefined && { full: undefined }) } : [];
    });
  for (const invoice of invoices(context).where(({ lines }) => lines.some(isMeant)))
    rewrite(context, invoice, { lines: renew(invoice) });
}
