/*
 * Defines the payment types that a business can accept and the titles they are shown with. Types
 * for payments by hand are accepted everywhere, and those of a gateway are added while the
 * business uses it. Lists are merged and compared by object identity, so a type has to stay the
 * same object wherever it appears.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import type { Context } from '../core/context.ts';
import { payments } from './ledger.ts';

interface PaymentType {
  readonly value: string;
  readonly title: string;
  /** The name of the payment provider. */
  readonly provider?: string;
}

const BY_HAND: readonly PaymentType[] = [
  { value: 'cash', title: 'Cash' },
  { value: 'card_terminal', title: 'Card terminal' },
  { value: 'bank_transfer', title: 'Bank transfer' },
  { value: 'cheque', title: 'Cheque' },
  { value: 'other', title: 'Other' },
];

/**
 * Belongs to none of the gateways below, so it isn't accepted for new payments, but older ones
 * still get its title.
 */
const PAYPAL = { value: Gateway.PAYPAL, title: 'PayPal' };
/**
 * Shared by two gateways as one object, so that the set in ALL_TYPES keeps it once.
 */
const STRIPE = { value: Gateway.STRIPE, title: 'Credit Card (Stripe)', provider: 'Stripe' };
const GOCARDLESS = { value: Gateway.GOCARDLESS, title: 'Direct Debit (GoCardless)', provider: 'GoCardless' };

/**
 * Prefixes both values with the gateway: for "abc" they are "abc_credit_card" and
 * "abc_direct_debit".
 */
const cardAndBank = (gateway: string, provider: string): readonly PaymentType[] => [
  { value: `${gateway}_credit_card`, title: `Credit Card (${provider})`, provider },
  { value: `${gateway}_direct_debit`, title: `Direct Debit (${provider})`, provider },
];

/** The payment types of each gateway, for cards and bank accounts that clients have stored there. */
const BY_GATEWAY = new Map<string, readonly PaymentType[]>(
  Object.entries({
    [Gateway.STRIPE]: [STRIPE],
    [Gateway.GOCARDLESS]: [GOCARDLESS],
    [Gateway.STRIPE_GOCARDLESS]: [STRIPE, GOCARDLESS],
    [Gateway.EZIDEBIT]: cardAndBank(Gateway.EZIDEBIT, 'Ezidebit'),
    [Gateway.DEBITSUCCESS]: cardAndBank(Gateway.DEBITSUCCESS, 'Debitsuccess'),
    [Gateway.PAYSMART]: cardAndBank(Gateway.PAYSMART, 'Paysmart'),
    [Gateway.SEPA]: [{ value: Gateway.SEPA, title: 'Direct Debit (SEPA)', provider: 'SEPA' }],
  }),
);

const ALL_TYPES = [...BY_HAND, PAYPAL, ...new Set([...BY_GATEWAY.values()].flat())];

/**
 * Goes by the list of client payment types, not by BY_HAND, so a value that neither of them knows
 * counts as recorded by hand.
 */
export const isRecordedByHand = (value: string) => !PaymentTypeConstants.CLIENT_PAY_TYPES.includes(value);

/** The types that the business currently accepts. */
export const acceptedTypes = ({ business }: Context): readonly PaymentType[] => [
  ...BY_HAND,
  ...(BY_GATEWAY.get(business.payment_gateway ?? '') ?? []),
];

/**
 * The accepted types, and those of older payments, so that these keep their names if the business changes its
 * gateway.
 */
export function typesInUse(context: Context): readonly PaymentType[] {
  const used = new Set(
    payments(context)
      .all()
      .map(({ type }) => type),
  );
  const taken = acceptedTypes(context);
  // Accepted types come first, followed by the others that occur in payments, in the order of
  // ALL_TYPES.
  return [...taken, ...ALL_TYPES.filter((type) => !taken.includes(type) && used.has(type.value))];
}

/**
 * Empty for a value that no type has.
 */
export const typeTitle = (value: string) => ALL_TYPES.find((type) => type.value === value)?.title ?? '';
