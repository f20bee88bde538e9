import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { StoreSettings } from '../shop.state';
import type { StoreItemModel } from '../store-item.model';

type Priced = Pick<StoreItemModel, 'type' | 'price' | 'total' | 'isFullDiscount'>;

/** The client's payment options in the store. */
export interface Payer {
  readonly settings: StoreSettings;
  /** The business's payment gateway, or "" if it has none. "stripe_and_gocardless" means both. */
  readonly gateway: string;
}

/** What happens after a tap on "Buy", in this order. */
export interface BuyFlow {
  /** Checks whether the client already has this item, and if so, asks whether to buy another one. */
  readonly asksAboutDuplicate: boolean;
  /** Asks for a payment method, as none is stored. With some providers, this form also buys the item. */
  readonly asksForMethod: boolean;
  readonly asksToConfirm: boolean;
  readonly by: 'request' | 'paypal' | 'paysmart';
}

export function buyFlowFor(item: Priced, { settings, gateway }: Payer, isPaypal: boolean): BuyFlow {
  const isPaid = item.price > 0 && !item.isFullDiscount;
  const isPaysmart = isPaid && gateway.includes(Gateway.PAYSMART);
  const needsMethod = Boolean(settings.clientpay_is_empty) && !isPaypal && !item.isFullDiscount;
  const isFirstDebit = gateway.includes(Gateway.DEBITSUCCESS) && !settings.client_has_pay_method_connected;
  return {
    asksAboutDuplicate: isPaid || !needsMethod,
    asksForMethod: needsMethod && isPaid && !isPaysmart,
    asksToConfirm: item.price > 0 && !isFirstDebit,
    by: isPaypal ? 'paypal' : isPaysmart ? 'paysmart' : 'request',
  };
}

/**
 * Whether PayPal is offered beside the stored payment method, or is the only option. It isn't offered for memberships,
 * as it can't collect recurring payments, or for free items, as it rejects orders without an amount.
 */
export function paypalFor(
  { type, total }: Priced,
  { settings, gateway }: Payer,
  isOneOffByPaypal: boolean,
): 'no' | 'choice' | 'only' {
  if (type === 'membership' || !settings.paypal_enabled || !(total > 0)) return 'no';
  return !gateway || isOneOffByPaypal || gateway.includes(Gateway.PAYSMART) ? 'only' : 'choice';
}
