import { readNumber } from '@core/records/money';
import { InvoiceConstants, type InvoiceItemType, type TaxDeductType } from './invoice.constants';
import type { StoredInvoiceLine } from './invoice.model';
import { type InvoiceSums, invoiceSums } from './invoice-tax';

/** A line of an invoice in the editor. */
export interface InvoiceLine {
  /** Unique among all lines, including custom ones. Never sent to the service. */
  readonly key: string;
  /** The id of the booking, package, membership period or product. Null for a custom item. */
  readonly id: string | null;
  readonly type: InvoiceItemType;
  readonly description: string;
  /** Including tax. */
  readonly original_cost: number;
}

let customLines = 0;

export function toLine(line: Omit<InvoiceLine, 'key'>): InvoiceLine {
  const key = line.id === null ? `custom ${++customLines}` : `${line.type} ${line.id}`;
  return { ...line, key };
}

/** A custom item, typed by the user. */
export const customLine = (description: string, price: number): InvoiceLine =>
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

/** Adds lines, except for those that the invoice already has. */
export function withLines(
  lines: readonly InvoiceLine[],
  added: readonly InvoiceLine[],
): readonly InvoiceLine[] {
  const existing = new Set(lines.map(({ key }) => key));
  return [...lines, ...added.filter(({ key }) => !existing.has(key))];
}

export const changeLine = (
  lines: readonly InvoiceLine[],
  key: string,
  change: Partial<Pick<InvoiceLine, 'description' | 'original_cost'>>,
): readonly InvoiceLine[] => lines.map((line) => (line.key === key ? { ...line, ...change } : line));

export const withoutLine = (lines: readonly InvoiceLine[], key: string): readonly InvoiceLine[] =>
  lines.filter((line) => line.key !== key);

export const sumsOf = (lines: readonly InvoiceLine[], tax: TaxDeductType, rate: number): InvoiceSums =>
  invoiceSums(
    lines.map(({ original_cost }) => original_cost),
    tax,
    rate,
  );
