import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';

/** `stored` if the client has a payment method, `purchased` if the form also bought the item. */
export type ClientPayResult = 'stored' | 'purchased';

/** The item that a client is buying while adding a payment method. Some providers' forms buy it themselves. */
export interface BuyItem {
  readonly id: string;
  readonly name: string;
  /** The start date, if the client can't choose it. */
  readonly startDate?: string;
  readonly unlimited_membership?: boolean;
  readonly term_count?: number;
  /** One of `RepeatTypes`. Undefined for one-off payments. */
  readonly payment_period?: string;
  /** The amount of each payment. */
  readonly total?: number;
  readonly discountId?: string;
  /** The fields of the purchase request. Forms that buy the item send them. */
  readonly purchase?: ServerRecord;
}

export const isOneOff = (item?: BuyItem): boolean => Boolean(item && !item.payment_period);

/** A client's membership for which payments are being set up. */
export interface MembershipToPay {
  readonly id: string;
  readonly start_date?: string;
  /** The amount per period. */
  readonly owing: number;
  /** "Month" */
  readonly termPeriodStr: string;
}

/** By gateway, how to read the stored cards and bank accounts from its record. */
const STORED = new Map<string, (data: ServerRecord) => readonly unknown[]>(
  Object.entries({
    [Gateway.STRIPE]: ({ cards }) => listOf(cards),
    [Gateway.GOCARDLESS]: ({ bank_account_data }) => [bank_account_data],
    [Gateway.STRIPE_GOCARDLESS]: ({ cards, bank_account_data }) => [...listOf(cards), bank_account_data],
    [Gateway.EZIDEBIT]: methodsIn,
    [Gateway.PAYSMART]: methodsIn,
    [Gateway.DEBITSUCCESS]: ({ clientpay_data, card_data, bank_account_data }) =>
      methodsIn({ ...(clientpay_data as ServerRecord | null), card_data, bank_account_data }),
  }),
);

const listOf = (cards: unknown): readonly unknown[] => (Array.isArray(cards) ? cards : []);

function methodsIn({ credit_card, card_data, direct_debit, bank_account_data }: ServerRecord) {
  return [credit_card, card_data, direct_debit, bank_account_data];
}

/** Whether the client still has to add a payment method. False for gateways that aren't listed above. */
export function isNoClientCard(data: ServerRecord): boolean {
  const stored = STORED.get(String(data['gateway_name']));
  return stored !== undefined && !stored(data).some(Boolean);
}
