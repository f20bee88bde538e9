import { toCents } from '@core/records/money';
import type { InvoiceAssignPaymentModel } from '@app/finances/invoice-assign-payment.model';
import type { InvoiceModel } from '../invoice.model';

/** Whether a payment can go towards an invoice: all of it must still be owed. What says more than an amount was refunded. */
export function isAssignable(
  { amount = '' }: InvoiceAssignPaymentModel,
  { currency = '', remainTotal }: InvoiceModel,
): boolean {
  const digits = String(amount).replace(currency, '').replace(/[\s,]/g, '');
  return /^\d+(?:\.\d+)?$/.test(digits) && toCents(Number(digits)) <= toCents(remainTotal);
}
