import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import type { Context } from '../core/context.ts';
import { payments } from './ledger.ts';

interface PaymentType {
  readonly value: string;
  readonly title: string;
}

const BY_HAND: readonly PaymentType[] = [
  { value: 'cash', title: 'Cash' },
  { value: 'bank_transfer', title: 'Bank transfer' },
  { value: 'cheque', title: 'Cheque' },
  { value: 'other', title: 'Other' },
];

const PAYPAL = { value: Gateway.PAYPAL, title: 'PayPal' };
const STRIPE = { value: Gateway.STRIPE, title: 'Credit Card (Stripe)' };
const GOCARDLESS = { value: Gateway.GOCARDLESS, title: 'Direct Debit (GoCardless)' };

/** What a gateway takes from the cards and bank accounts that clients have stored there. */
const BY_GATEWAY = new Map<string, readonly PaymentType[]>(
  Object.entries({
    [Gateway.STRIPE]: [STRIPE],
    [Gateway.GOCARDLESS]: [GOCARDLESS],
    [Gateway.STRIPE_GOCARDLESS]: [STRIPE, GOCARDLESS],
    [Gateway.EZIDEBIT]: [
      { value: Gateway.CLIENT_EZIDEBIT_CREDIT_CARD_TYPE, title: 'Credit Card (Ezidebit)' },
      { value: Gateway.CLIENT_EZIDEBIT_BANK_ACCOUNT_TYPE, title: 'Direct Debit (Ezidebit)' },
    ],
    [Gateway.DEBITSUCCESS]: [
      { value: Gateway.CLIENT_DEBITSUCCESS_CREDIT_CARD_TYPE, title: 'Credit Card (Debitsuccess)' },
      { value: Gateway.CLIENT_DEBITSUCCESS_BANK_ACCOUNT_TYPE, title: 'Direct Debit (Debitsuccess)' },
    ],
    [Gateway.PAYSMART]: [
      { value: Gateway.CLIENT_PAYSMART_CREDIT_CARD_TYPE, title: 'Credit Card (Paysmart)' },
      { value: Gateway.CLIENT_PAYSMART_BANK_ACCOUNT_TYPE, title: 'Direct Debit (Paysmart)' },
    ],
    [Gateway.SEPA]: [{ value: Gateway.SEPA, title: 'Direct Debit (SEPA)' }],
  }),
);

const EVERY = [...BY_HAND, PAYPAL, ...new Set([...BY_GATEWAY.values()].flat())];

export const isByHand = (value: string) => !PaymentTypeConstants.CLIENT_PAY_TYPES.includes(value);

/** Those by which the business takes money now. */
export const typesTaken = ({ business }: Context): readonly PaymentType[] => [
  ...BY_HAND,
  ...(BY_GATEWAY.get(business.payment_gateway ?? '') ?? []),
];

/** And those that older payments came by, so that they keep their name when the business changes its gateway. */
export function typesKnown(context: Context): readonly PaymentType[] {
  const used = new Set(
    payments(context)
      .all()
      .map(({ type }) => type),
  );
  const taken = typesTaken(context);
  return [...taken, ...EVERY.filter((type) => !taken.includes(type) && used.has(type.value))];
}

export const titleOf = (value: string) => EVERY.find((type) => type.value === value)?.title ?? '';
