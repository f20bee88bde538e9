import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Context } from '../core/context.ts';
import { clientArea } from './client-area-record.ts';

/**
 * The options of the payment providers. The connected provider itself is in the business's `payment_gateway`.
 */
export const PROVIDER_OPTIONS = {
  clientpay_debitsuccess_client_charge: 0,
  clientpay_debitsuccess_late_fee: 15,
  clientpay_ezidebit_do_not_retry: 0,
  clientpay_paysmart_customer_pay_fees: 0,
  auto_retry_failed_payment_days: '3',
  online_payments: 0,
  paypal_email: '',
};

export const PROVIDER_SETTING = 'providers';

export const providerOptions = (context: Context): typeof PROVIDER_OPTIONS =>
  context.setting(PROVIDER_SETTING, PROVIDER_OPTIONS);

/** Whether the business uses this provider. Stripe and GoCardless can be combined. */
export const isConnected = (context: Context, gateway: string): boolean =>
  Boolean(context.business.payment_gateway?.includes(gateway));

export const takesPaypal = (context: Context): boolean => Boolean(providerOptions(context).online_payments);

/** The address that clients pay to with PayPal: the owner's for older businesses that connected it without one. */
export const paypalAddress = (context: Context): string =>
  providerOptions(context).paypal_email || context.accounts.owner(context.business.id).email;

export const takesOnlinePayments = (context: Context): boolean =>
  Boolean(context.business.payment_gateway) || takesPaypal(context);

/** Whether one-off purchases can only be paid with PayPal. This has no effect unless PayPal is connected. */
export const isPaypalOnly = (context: Context): boolean =>
  takesPaypal(context) && clientArea(context).clientpay_onceoff_allowed === Gateway.PAYPAL;
