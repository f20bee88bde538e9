import type { Context } from '../core/context.ts';

/** What the business has set with its providers. Which of them it is connected to is its `payment_gateway`. */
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
