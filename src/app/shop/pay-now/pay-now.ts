import { addMoney, readNumber } from '@core/records/money';
import type { PaymentOnlineModel } from '../client-finances.model';

const MOST = 10 ** 16;

/** The amount after a tap on a key of the pad. What it can't take leaves it as it was. */
export function typed(amount: string, key: string): string {
  const [, cents] = amount.split('.');
  if (key === '.') return cents === undefined ? `${amount}.` : amount;
  // Nobody pays a part of a cent.
  if (cents?.length === 2) return amount;
  const next = `${amount}${key}`.replace(/^0+(?=\d)/, '');
  return Number(next) > MOST ? amount : next;
}

/** What to say of an amount that is more than what is owed; "" for any other, and where the business hides that. */
export function beyondDue(amount: string, due: unknown, price: (value: number) => string): string {
  if (due === undefined) return '';
  const owed = readNumber(due);
  const more = addMoney(Number(amount), -owed);
  if (more <= 0) return '';
  if (!owed) return 'Nothing is due now: it stays in your balance. ';
  return `That is ${price(more)} more than what is due, which stays in your balance. `;
}

/** What decides how a client pays. */
export interface PayTerms {
  readonly online: Pick<PaymentOnlineModel, 'allow_clientpay_payments' | 'allow_paypal_payments'>;
  /** What the business takes once, it takes by PayPal. */
  readonly isOnceByPaypal: boolean;
  readonly isPaysmart: boolean;
  /** What the client has stored, or could: "Card". */
  readonly method: string;
}

/** By which way the main button leads, and what it says. Without one the client can pay nothing here. */
export function payButton(terms: PayTerms): {
  readonly by: 'none' | 'paypal' | 'choice' | 'method';
  readonly label: string;
} {
  const { allow_clientpay_payments: takesStored, allow_paypal_payments: takesPaypal } = terms.online;
  if (!takesStored && !takesPaypal) return { by: 'none', label: '' };
  const isPaypalOnly = takesPaypal && (!takesStored || terms.isOnceByPaypal);
  if (isPaypalOnly || terms.isPaysmart) return { by: 'paypal', label: 'Pay with Paypal' };
  return takesPaypal
    ? { by: 'choice', label: 'Pay' }
    : { by: 'method', label: `Pay with ${terms.method}`.trim() };
}
