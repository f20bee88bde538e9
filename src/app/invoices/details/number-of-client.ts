import type { InvoiceModel } from '../invoice.model';

/**
 * The number with which a client requests an invoice: its number without the prefix. If the prefix has digits too, this is
 * the id at the end.
 */
export function clientInvoiceNumber({ id = '', number = '' }: InvoiceModel): string {
  return number.endsWith(id) && id ? id : number.replace(/^\D+/, '') || id;
}
