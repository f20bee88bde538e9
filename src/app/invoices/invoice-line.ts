import { readNumber } from '@core/records/money';
import { InvoiceConstants, type InvoiceItemType, type TaxDeductType } from './invoice.constants';
import type { StoredInvoiceLine } from './invoice.model';
import { type InvoiceSums, invoiceSums } from './invoice-tax';

/** A line of an invoice that is being written. */
export interface InvoiceLine {
  /** Tells it apart from the others, also from other lines of the business's own. It is never sent. */
  readonly key: string;
  /** The booking, package, period of a membership or product that it bills; null for a line of the business's own. */
  readonly id: string | null;
  readonly type: InvoiceItemType;
  readonly description: string;
  /** Its price, tax included. */
  readonly original_cost: number;
}

let ownLines = 0;

export function toLine(line: Omit<InvoiceLine, 'key'>): InvoiceLine {
  const key = line.id === null ? `own ${++ownLines}` : `${line.type} ${line.id}`;
  return { ...line, key };
}

/** A charge for something that the app knows nothing of. */
export const ownLine = (description: string, price: number): InvoiceLine =>
  toLine({ id: null, type: InvoiceConstants.ITEM_TYPE_PRODUCT, description, original_cost: price });

export function readLine(stored: StoredInvoiceLine): InvoiceLine {
  const { type, description, charge } = stored;
  const id = stored[InvoiceConstants.ITEM_ID_FIELDS[type]];
  return toLine({ id: id ? String(id) : null, type, description, original_cost: readNumber(charge) });
}

export const toStoredLine = ({ id, type, description, original_cost }: InvoiceLine): StoredInvoiceLine => ({
  type,
  description,
  charge: original_cost,
  [InvoiceConstants.ITEM_ID_FIELDS[type]]: id,
});

/** Nothing stands on an invoice twice. */
export function withLines(
  lines: readonly InvoiceLine[],
  further: readonly InvoiceLine[],
): readonly InvoiceLine[] {
  const known = new Set(lines.map(({ key }) => key));
  return [...lines, ...further.filter(({ key }) => !known.has(key))];
}

export const changeLine = (
  lines: readonly InvoiceLine[],
  key: string,
  change: Partial<Pick<InvoiceLine, 'description' | 'original_cost'>>,
): readonly InvoiceLine[] => lines.map((line) => (line.key === key ? { ...line, ...change } : line));

export const withoutLine = (lines: readonly InvoiceLine[], key: string): readonly InvoiceLine[] =>
  lines.filter((line) => line.key !== key);

/** What the lines come to. */
export const sumsOf = (lines: readonly InvoiceLine[], tax: TaxDeductType, rate: number): InvoiceSums =>
  invoiceSums(
    lines.map(({ original_cost }) => original_cost),
    tax,
    rate,
  );
