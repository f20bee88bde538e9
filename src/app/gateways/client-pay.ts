import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';

/** What came of asking a client for a way to pay: one is stored, or the store's item has even been bought with it. */
export type WayToPay = 'stored' | 'purchased';

/** What a client is buying in the store while asked for a way to pay. Some providers' forms buy it themselves. */
export interface BuyItem {
  readonly id: string;
  readonly name: string;
  /** Fixes the day on which the payments begin. */
  readonly startDate?: string;
  readonly unlimited_membership?: boolean;
  readonly term_count?: number;
  /** One of `RepeatTypes`; nothing for what is paid once. */
  readonly payment_period?: string;
  /** What is paid then. */
  readonly total?: number;
  readonly discountId?: string;
  /** What the store is asked to sell, at which price and terms. A form that buys it hands this on. */
  readonly purchase?: ServerRecord;
}

export const isPaidOnce = (item?: BuyItem): boolean => Boolean(item && !item.payment_period);

/** A client's membership whose payments are being set up. */
export interface MembershipToPay {
  readonly id: string;
  readonly start_date?: string;
  /** What is paid each period. */
  readonly owing: number;
  /** "Month" */
  readonly termPeriodStr: string;
}

/** By gateway, where the cards and bank accounts stand that a client has stored. */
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

/** Whether a client still has to give a way to pay. Of a gateway that isn't listed nobody can tell: there it is never asked. */
export function isNoClientCard(data: ServerRecord): boolean {
  const stored = STORED.get(String(data['gateway_name']));
  return stored !== undefined && !stored(data).some(Boolean);
}
