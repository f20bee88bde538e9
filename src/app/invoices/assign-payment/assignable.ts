import { toCents } from '@core/records/money';
import type { InvoiceAssignPaymentModel } from '@app/finances/invoice-assign-payment.model';
import type { InvoiceModel } from '../invoice.model';

/**
 * Whether a payment can be assigned to an invoice: it can't exceed the amount due. A refunded payment may
 * have text beside its amount, and can't be assigned.
 */
export function isAssignable(
  { amount = '' }: InvoiceAssignPaymentModel,
  { currency = '', remainTotal }: InvoiceModel,
): boolean {
  const digits = String(amount).replace(currency, '').replace(/[\s,]/g, '');
  return /^\d+(?:\.\d+)?$/.test(digits) && toCents(Number(digits)) <= toCents(remainTotal);
}
