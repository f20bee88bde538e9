import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { StoreSettings } from '../shop.state';
import type { StoreItemModel } from '../store-item.model';

type Priced = Pick<StoreItemModel, 'type' | 'price' | 'total' | 'isFullDiscount'>;

/** What decides how a client pays, beside what is bought. */
export interface Payer {
  readonly settings: StoreSettings;
  /** Those of the business: "stripe_and_gocardless" has both; "" for none. */
  readonly gateway: string;
}

/** The steps from the tap on "Buy" on, in their order. */
export interface BuyFlow {
  /** The client has nothing stored to pay with, and gives it now. Some providers' forms buy at once. */
  readonly asksForMethod: boolean;
  /** Who has it already is asked whether they want another one. */
  readonly asksWhetherAgain: boolean;
  readonly asksToConfirm: boolean;
  readonly by: 'request' | 'paypal' | 'paysmart';
}

export function buyFlowFor(item: Priced, { settings, gateway }: Payer, isPaypal: boolean): BuyFlow {
  const isPaid = item.price > 0 && !item.isFullDiscount;
  const isPaysmart = isPaid && gateway.includes(Gateway.PAYSMART);
  const hasNothing = Boolean(settings.clientpay_is_empty) && !isPaypal && !item.isFullDiscount;
  const asksForMethod = hasNothing && isPaid && !isPaysmart;
  const isFirstDebit = gateway.includes(Gateway.DEBITSUCCESS) && !settings.client_has_pay_method_connected;
  return {
    asksForMethod,
    asksWhetherAgain: asksForMethod || !hasNothing,
    asksToConfirm: item.price > 0 && !isFirstDebit,
    by: isPaypal ? 'paypal' : isPaysmart ? 'paysmart' : 'request',
  };
}

/**
 * Whether PayPal is a choice, or the only way. Memberships are paid again and again, which it doesn't do, and it takes no
 * order without an amount.
 */
export function paypalFor(
  { type, total }: Priced,
  { settings, gateway }: Payer,
  isOnceByPaypal: boolean,
): 'no' | 'choice' | 'only' {
  if (type === 'membership' || !settings.paypal_enabled || !(total > 0)) return 'no';
  return !gateway || isOnceByPaypal || gateway.includes(Gateway.PAYSMART) ? 'only' : 'choice';
}
