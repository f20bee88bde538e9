import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { text } from '../core/values.ts';
import { invoices } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { booksInSight } from '../finances/whose-money.ts';

/** The invoice with this number, for who may see its client. */
export function numbered(context: Context, number: unknown): Stored<Invoice> {
  const [invoice] = invoices(context).where((other) => String(other.number) === text(number));
  if (!invoice) throw refuse('This invoice no longer exists.', { gone: text(number) });
  // As in the list: a client who was removed has left their invoices to those who see everybody.
  if (!booksInSight(context)(invoice)) throw refuse(NOT_ALLOWED);
  return invoice;
}
