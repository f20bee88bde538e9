import type { InvoiceModel } from '../invoice.model';

/**
 * By which number a client asks for an invoice: theirs without the letters before it. Where those hold digits too, it is the
 * id at its end.
 */
export function numberOfClient({ id = '', number = '' }: InvoiceModel): string {
  return number.endsWith(id) && id ? id : number.replace(/^\D+/, '') || id;
}
