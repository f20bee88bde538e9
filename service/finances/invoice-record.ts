import type { InvoiceItemType, TaxDeductType } from '../../src/app/invoices/invoice.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';

export interface InvoiceLine {
  readonly type: InvoiceItemType;
  /** The booking, package, period of a membership or product that it bills; nothing for a line of the business's own. */
  readonly item_id: string | null;
  readonly description: string;
  /** Its tax included. One of the business's own may be a discount, below 0. */
  readonly charge: number;
  /** What that cost by itself, and when it was, as this was written: so long the price and the words count. */
  readonly cost?: number;
  readonly date?: string;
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
  /** As they were written. What the invoice says by now, `invoices/current-invoice` knows. */
  readonly lines: readonly InvoiceLine[];
  /** Rises with each save; without one its id stands for it. */
  readonly saved?: number;
  /** What of the business's own lines was charged before, as by an invoice that sums up a month. */
  readonly charged_before?: number;
  readonly payment_ids: readonly string[];
  readonly is_sent_mail: 0 | 1;
  /** What it said when it was mailed. */
  readonly mailed?: string;
  /** When it goes out by e-mail; nothing when it has, or isn't to. */
  readonly send_at: string | null;
}

export const INVOICE = 'invoice';
export const invoices = (context: Context): Collection<Invoice> => context.collection(INVOICE);

export const isOwn = ({ item_id }: InvoiceLine) => item_id === null;

export const totalOf = ({ lines }: Pick<Invoice, 'lines'>) => addMoney(...lines.map(({ charge }) => charge));

/** How far it is paid; nothing for one on which nothing is left. */
export function stateOf(lines: readonly unknown[], total: number, paid: number) {
  if (!lines.length) return '';
  if (paid >= total) return 'paid';
  return paid > 0 ? 'partially_paid' : 'not_paid';
}

export const isBilling =
  (items: ReadonlySet<string>) =>
  ({ lines }: Invoice): boolean =>
    lines.some(({ item_id }) => item_id !== null && items.has(item_id));

/** The line that bills something, and what that costs by now. Of several invoices the one that was saved last counts. */
export interface Agreed {
  readonly invoice: Stored<Invoice>;
  readonly line: InvoiceLine;
}

export function agreedOn(billed: readonly Stored<Invoice>[]): ReadonlyMap<string, Agreed> {
  const rankOf = ({ saved, id }: Stored<Invoice>) => saved ?? Number(id);
  const agreed = new Map<string, Agreed>();
  for (const invoice of billed.toSorted((one, other) => rankOf(one) - rankOf(other)))
    for (const line of invoice.lines) if (line.item_id) agreed.set(line.item_id, { invoice, line });
  return agreed;
}

/** The price on the invoice counts as long as the thing still costs by itself what it did then. */
export const priceBy = (agreed: Agreed | undefined, cost: number): number =>
  agreed?.line.cost === cost ? agreed.line.charge : cost;
