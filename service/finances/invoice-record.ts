import type { InvoiceItemType, TaxDeductType } from '../../src/app/invoices/invoice.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';

export interface InvoiceLine {
  readonly type: InvoiceItemType;
  /** The id of the booking, package, membership period or product. Null for a custom item. */
  readonly item_id: string | null;
  readonly description: string;
  /** Including tax. Negative for a discount, which has to be a custom item. */
  readonly charge: number;
  /**
   * The item's own price and date when the invoice was saved. If they change, so do the line's price and
   * description.
   */
  readonly cost?: number;
  readonly date?: string;
}

export interface Invoice {
  /** Consecutive within the business. Users and requests identify an invoice by it. */
  readonly number: number;
  readonly prefix: string;
  readonly client_id: string;
  /** The account that it stays on if the client has left the family. */
  readonly account_id?: string;
  /** The name of the client, or of the client's company. */
  readonly bill_to: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  /** "yyyy-MM-dd" */
  readonly due_date: string;
  readonly reference: string;
  readonly message: string;
  readonly tax_deduct_type: TaxDeductType;
  /** At the time when the invoice was saved. */
  readonly tax_name: string;
  readonly tax_rate: number;
  /** As saved. For the current lines, use `withCurrentItems` in `invoices/current-invoice`. */
  readonly lines: readonly InvoiceLine[];
  /** Increases with each save. Older invoices lack it: use the id instead. */
  readonly saved?: number;
  readonly payment_ids: readonly string[];
  /** By payment id: how much is for this invoice, if the payment was assigned to another one before. */
  readonly payment_rests?: Readonly<Record<string, number>>;
  readonly is_sent_mail: 0 | 1;
  /** A new id from when it was last emailed, for `issuedAt`. Older invoices lack it. */
  readonly sent?: number;
  /** The invoice's content when it was last emailed, from `contentOf`. */
  readonly mailed?: string;
  /** When to email the invoice. Null if that isn't scheduled, or already done. */
  readonly send_at: string | null;
}

export const INVOICE = 'invoice';
export const invoices = (context: Context): Collection<Invoice> => context.collection(INVOICE);

export const isCustomItem = ({ item_id }: InvoiceLine) => item_id === null;

export const totalOf = ({ lines }: Pick<Invoice, 'lines'>) => addMoney(...lines.map(({ charge }) => charge));

/** The payment status, or "" for an invoice without any lines left. */
export function stateOf(lines: readonly unknown[], total: number, paid: number) {
  if (!lines.length) return '';
  if (paid >= total) return 'paid';
  return paid > 0 ? 'partially_paid' : 'not_paid';
}

export const isBilling =
  (items: ReadonlySet<string>) =>
  ({ lines }: Invoice): boolean =>
    lines.some(({ item_id }) => item_id !== null && items.has(item_id));

/** The invoice line with the agreed price of an item, from the invoice that was saved last. */
interface Agreed {
  readonly invoice: Stored<Invoice>;
  readonly line: InvoiceLine;
}

export function invoicedPrices(billed: readonly Stored<Invoice>[]): ReadonlyMap<string, Agreed> {
  const rankOf = ({ saved, id }: Stored<Invoice>) => saved ?? Number(id);
  const agreed = new Map<string, Agreed>();
  for (const invoice of billed.toSorted((a, b) => rankOf(a) - rankOf(b)))
    for (const line of invoice.lines) if (line.item_id) agreed.set(line.item_id, { invoice, line });
  return agreed;
}

/** The price on the invoice counts unless the item's own price has changed since then. */
export const priceBy = (agreed: Agreed | undefined, cost: number): number =>
  agreed?.line.cost === cost ? agreed.line.charge : cost;
