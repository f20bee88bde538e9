import type { InvoiceModel } from '../invoice.model';

/**
 * The invoice number without its prefix, as clients request it. A prefix can contain digits, so the id is
 * used if the number ends with it.
 */
export function clientInvoiceNumber({ id = '', number = '' }: InvoiceModel): string {
  return number.endsWith(id) && id ? id : number.replace(/^\D+/, '') || id;
}
