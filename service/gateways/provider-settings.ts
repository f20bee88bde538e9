/*
 * Shows and changes which payment provider a business uses, and the options of each one. The
 * provider is a single field of the business, while the options share one setting. Requests to
 * edit or disable are assigned to a provider by the names of their fields, not by their payment
 * type. Disconnecting also removes the clients' payment methods, and saving options may cancel
 * planned retries. All codes here need the permission for settings.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byMode } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { flag, parsePrice, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { payments } from '../finances/ledger.ts';
import { retryDay } from '../finances/collect.ts';
import { paymentMethodsOf, paymentMethods } from '../finances/stored-payment-methods.ts';
import {
  isConnected,
  paypalAddress,
  PROVIDER_SETTING,
  providerOptions,
} from '../settings/provider-options.ts';
import type { PROVIDER_OPTIONS } from '../settings/provider-options.ts';
import { dropPaymentMethods, requireConnected } from './gateway-payment-methods.ts';

const { STRIPE, GOCARDLESS, DEBITSUCCESS, EZIDEBIT, PAYSMART, PAYPAL, SEPA } = Gateway;
const needs = TrainerConstants.SETTINGS_PERMISSION;
/**
 * Kept as text, because "never" is one of the choices.
 */
const DAYS = ['1', '2', '3', '4', '5', '6', '7', 'never'];

/** Account details are secret. The app only gets to know whether there are any. */
const mask = (context: Context, gateway: string) => (isConnected(context, gateway) ? 'set' : '');

/** Also removes the clients' payment methods at the provider. If Stripe and GoCardless are combined, the other one stays. */
function disconnect(context: Context, gateway: string): void {
  // A provider that isn't in use must not clear the field, as that would disconnect the one that
  // is.
  if (!isConnected(context, gateway)) return;
  // Has to be found before the business is changed. Disconnecting Stripe from
  // "stripe_and_gocardless" leaves "gocardless". Any single provider leaves nothing, so the field
  // becomes null.
  const remaining = [STRIPE, GOCARDLESS].find((other) => other !== gateway && isConnected(context, other));
  context.accounts.businesses.change(context.business.id, { payment_gateway: remaining ?? null });
  const holders = paymentMethods(context).where((method) => method.gateway === gateway);
  // A client can have several payment methods with this provider. The set makes sure that each
  // client is handled once, with all of them.
  for (const id of new Set(holders.map(({ client_id }) => client_id)))
    dropPaymentMethods(context, id, paymentMethodsOf(context, id, gateway));
}

/**
 * Only shows whether account details exist, through `mask`. Whether clients are charged isn't
 * stored, but follows from the amount: above zero gives 1. With online payments on, the PayPal
 * address is the one actually used, which can differ from the saved one.
 */
function details(context: Context): object {
  const options = providerOptions(context);
  const { clientpay_debitsuccess_client_charge, clientpay_debitsuccess_late_fee } = options;
  const ezidebit = mask(context, EZIDEBIT);
  const paysmart = mask(context, PAYSMART);
  return {
    [STRIPE]: isConnected(context, STRIPE) ? { alert: 'Your Stripe account is connected.' } : {},
    [DEBITSUCCESS]: {
      clientpay_debitsuccess_username: mask(context, DEBITSUCCESS),
      enable_client_charge: flag(clientpay_debitsuccess_client_charge > 0),
      clientpay_debitsuccess_client_charge,
      clientpay_debitsuccess_late_fee,
    },
    [EZIDEBIT]: {
      clientpay_ezidebit_digital_key: ezidebit,
      clientpay_ezidebit_public_key: ezidebit,
      clientpay_ezidebit_do_not_retry: options.clientpay_ezidebit_do_not_retry,
    },
    [PAYSMART]: {
      enabled: flag(isConnected(context, PAYSMART)),
      clientpay_paysmart_client_id: paysmart,
      clientpay_paysmart_account_id: paysmart,
      clientpay_paysmart_password: paysmart,
      clientpay_paysmart_customer_pay_fees: options.clientpay_paysmart_customer_pay_fees,
    },
    [PAYPAL]: {
      paypal_email: options.online_payments ? paypalAddress(context) : options.paypal_email,
      online_payments: options.online_payments,
    },
  };
}

function savePaypal(request: Fields, context: Context): void {
  const [paypal_email, online_payments] = [text(request['paypal_email']), flag(request['online_payments'])];
  // The address only matters while online payments are on, so they can be switched off without
  // one.
  if (online_payments && !paypal_email.includes('@')) throw refuse('Paypal email invalid');
  context.saveSetting(PROVIDER_SETTING, { paypal_email, online_payments });
}

/** Also cancels planned retries if the business no longer wants any. */
function saveProviderOptions(context: Context, options: Partial<typeof PROVIDER_OPTIONS>): void {
  // Must be saved first, as `retryDay` is then asked again for each payment with a planned retry.
  // Payments that would still be retried keep their day.
  context.saveSetting(PROVIDER_SETTING, options);
  for (const payment of payments(context).where(({ retry_on }) => Boolean(retry_on)))
    if (!retryDay(context, payment)) payments(context).change(payment.id, { retry_on: null });
}

/** Options by provider. The first name identifies the provider of a request. */
const OPTIONS = [
  {
    gateway: DEBITSUCCESS,
    names: ['clientpay_debitsuccess_late_fee', 'clientpay_debitsuccess_client_charge'],
    read: parsePrice,
  },
  { gateway: EZIDEBIT, names: ['clientpay_ezidebit_do_not_retry'], read: flag },
  { gateway: PAYSMART, names: ['clientpay_paysmart_customer_pay_fees'], read: flag },
] as const;

function saveOptions(request: Fields, context: Context): unknown {
  // PayPal comes first, as it isn't one of the providers below and can be used next to any of
  // them.
  if (flag(request['paypal'])) return savePaypal(request, context);
  // Checks whether the field is there and not its value, because 0 is a valid choice.
  const options = OPTIONS.find(({ names: [first] }) => Object.hasOwn(request, first));
  if (!options) throw refuse('Unknown settings.');
  const { gateway, names, read } = options;
  // Throws before anything is saved if the business doesn't use this provider.
  requireConnected(context, gateway);
  // All options of the provider are read from the request and saved together, so a request for
  // Debitsuccess has to contain both the late fee and the charge.
  saveProviderOptions(context, Object.fromEntries(names.map((name) => [name, read(request[name])])));
  return { success: { [gateway]: true } };
}

/** Providers can only be disconnected here. Connecting them requires the website. */
function disable(request: Fields, context: Context): unknown {
  // Found by the name of the flag: `clientpay_paysmart_enabled` means Paysmart. The flag is 0 when
  // disabling, so its presence counts and not its value.
  const gateway = [DEBITSUCCESS, EZIDEBIT, PAYSMART].find((name) =>
    Object.hasOwn(request, `clientpay_${name}_enabled`),
  );
  if (!gateway) throw refuse('Unknown settings.');
  if (flag(request[`clientpay_${gateway}_enabled`])) throw refuse('Please connect it on the website.');
  disconnect(context, gateway);
  return { success: { [gateway]: true } };
}

export const providerSettings: Area = {
  codes: {
    payment_gateway_setting: {
      needs,
      // All providers are listed, connected or not. SEPA is the only one that isn't allowed.
      get: (_request, context) =>
        Object.fromEntries(
          [STRIPE, GOCARDLESS, DEBITSUCCESS, EZIDEBIT, PAYSMART, PAYPAL, SEPA].map((gateway) => [
            gateway,
            { is_allowed: flag(gateway !== SEPA), is_connected: flag(isConnected(context, gateway)) },
          ]),
        ),
      set: byMode({
        [Gateway.GET_ACTION]: (_request, context) => ({ success: details(context) }),
        // This action is only for Stripe, whatever payment type is sent. The other providers are
        // disconnected by the enable action with a flag of 0, or by the code for GoCardless.
        [Gateway.DISCONNECT_ACTION]: (_request, context) => disconnect(context, STRIPE),
        [Gateway.EDIT_ACTION]: saveOptions,
        [Gateway.ENABLE_ACTION]: disable,
      }),
    },
    gc_merchant_account_status: {
      needs,
      get: (_request, context) => ({
        status: isConnected(context, GOCARDLESS) ? 'Successful' : 'Not connected',
        gc_inform_email: isConnected(context, GOCARDLESS) ? 'Your GoCardless account is connected.' : '',
        stripe_inform_email: isConnected(context, STRIPE) ? 'Your Stripe account is connected.' : '',
        auto_retry_failed_payment_days: providerOptions(context).auto_retry_failed_payment_days,
      }),
    },
    gc_set_auto_retry_failed_payment_days: {
      needs,
      set: (request, context) => {
        const days = text(request['days']);
        if (!DAYS.includes(days)) throw refuse('Please choose a number of days.');
        // Saved by the shared function and not directly, so that planned retries are checked
        // against the new choice. Only this option is passed.
        saveProviderOptions(context, { auto_retry_failed_payment_days: days });
      },
    },
    disconnect_gocardless: {
      needs,
      // If Stripe is connected as well, it stays.
      delete: (_request, context) => disconnect(context, GOCARDLESS),
    },
  },
};
