/*
 * Checks which payments are offered for an invoice, given the amount as displayed text. The amount
 * may equal what is due but not exceed it: 21.95 less 10.05 paid leaves 11.90, which still fits.
 */
import { InvoiceAssignPaymentModel } from '@app/finances/invoice-assign-payment.model';
import { InvoiceModel } from '../invoice.model';
import { isAssignable } from './assignable';

it.each([
  ['$50.00', '$', 100, 50, true],
  ['$50.01', '$', 100, 50, false],
  ['$1,200.00', '$', 1200, 0, true],
  ['Rs. 11.90', 'Rs.', '21.95', '10.05', true],
  ['500.00', '', 500, 0, true],
  ['<s>$20.00</s> (refunded)', '$', 100, 0, false],
  ['$-5.00', '$', 100, 0, false],
  ['', '$', 100, 0, false],
])(
  'payment "%s" (currency "%s") for an invoice of %s with %s paid: %s',
  (amount, currency, total, paid, isOffered) => {
    const payment = new InvoiceAssignPaymentModel({ id: '1', amount });
    expect(isAssignable(payment, new InvoiceModel({ id: '7', currency, total, paid }))).toBe(isOffered);
  },
);
