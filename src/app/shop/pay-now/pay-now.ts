import { addMoney, readNumber } from '@core/records/money';
import type { PaymentOnlineModel } from '../client-finances.model';

const MAX_AMOUNT = 10 ** 16;

/** Adds a key of the number pad to the amount. Keys that would make it invalid are ignored. */
export function appendKey(amount: string, key: string): string {
  const [, cents] = amount.split('.');
  if (key === '.') return cents === undefined ? `${amount}.` : amount;
  // Allow two decimal places at most.
  if (cents?.length === 2) return amount;
  const next = `${amount}${key}`.replace(/^0+(?=\d)/, '');
  return Number(next) > MAX_AMOUNT ? amount : next;
}

/** Warns if an amount is more than the balance due. Returns "" if it isn't, or if the business hides the balance. */
export function overpaymentNote(amount: string, due: unknown, price: (value: number) => string): string {
  if (due === undefined) return '';
  const owed = readNumber(due);
  const more = addMoney(Number(amount), -owed);
  if (more <= 0) return '';
  if (!owed) return 'Nothing is due right now, so this will stay in your balance. ';
  return `That's ${price(more)} more than the amount due. The extra will stay in your balance. `;
}

/** The client's payment options outside the store. */
export interface PayTerms {
  readonly online: Pick<PaymentOnlineModel, 'allow_clientpay_payments' | 'allow_paypal_payments'>;
  /** Whether the business takes one-off payments only by PayPal. */
  readonly isOneOffByPaypal: boolean;
  readonly isPaysmart: boolean;
  /** The type of payment method that the client has or can add: "Card". */
  readonly method: string;
}

/** The action and label of the main button. With `none`, the client can't pay here. */
export function payButton(terms: PayTerms): {
  readonly by: 'none' | 'paypal' | 'choice' | 'method';
  readonly label: string;
} {
  const { allow_clientpay_payments: hasStored, allow_paypal_payments: hasPaypal } = terms.online;
  if (!hasStored && !hasPaypal) return { by: 'none', label: '' };
  const isPaypalOnly = hasPaypal && (!hasStored || terms.isOneOffByPaypal);
  if (isPaypalOnly || terms.isPaysmart) return { by: 'paypal', label: 'Pay with Paypal' };
  return hasPaypal
    ? { by: 'choice', label: 'Pay' }
    : { by: 'method', label: `Pay with ${terms.method}`.trim() };
}
