/*
 * Turns the service's loosely typed replies into one typed model of the payment providers and
 * derives decisions from it. mergeSettings() combines connections and options, withStatus() then
 * replaces the GoCardless part with the separately loaded account status, and availability()
 * decides which providers can be used. The other functions judge replies and work out the user's
 * fields after a change. None of them changes its arguments, so they can run inside computed
 * signals.
 */
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import { isTrue, readDecimal } from '@core/records/numbers';

const { STRIPE, GOCARDLESS, STRIPE_GOCARDLESS, DEBITSUCCESS, EZIDEBIT, PAYSMART } = Gateway;

/** The business's settings for a provider. */
export interface GatewaySettingModel {
  /** Whether the provider is available to the business. */
  readonly is_allowed: boolean;
  readonly is_connected: boolean;
}

export interface StripeSettingModel extends GatewaySettingModel {
  /**
   * Comes from the settings, or from the GoCardless status while both providers are in use. A text
   * here also keeps Stripe available if no debit provider is connected.
   */
  readonly alert: string;
}

export interface GocardlessSettingModel extends GatewaySettingModel {
  readonly gc_inform_email: string;
  /** "1" to "7" or "never". */
  readonly auto_retry_failed_payment_days: string;
}

export interface DebitsuccessSettingModel extends GatewaySettingModel {
  readonly enable_client_charge: boolean;
  readonly clientpay_debitsuccess_client_charge: number;
  readonly clientpay_debitsuccess_late_fee: number;
}

/** The app only knows whether the account details are complete, not the details themselves. */
interface WithAccount extends GatewaySettingModel {
  readonly hasAccount: boolean;
}

export interface EzidebitSettingModel extends WithAccount {
  readonly clientpay_ezidebit_do_not_retry: boolean;
}

export interface PaysmartSettingModel extends WithAccount {
  readonly clientpay_paysmart_customer_pay_fees: boolean;
}

export interface PaypalSettingModel extends GatewaySettingModel {
  readonly paypal_email: string;
  readonly online_payments: boolean;
}

export interface PaymentIntegrationModel {
  readonly stripe: StripeSettingModel;
  readonly gocardless: GocardlessSettingModel;
  readonly debitsuccess: DebitsuccessSettingModel;
  readonly ezidebit: EzidebitSettingModel;
  readonly paysmart: PaysmartSettingModel;
  readonly paypal: PaypalSettingModel;
  /**
   * True when GoCardless is connected and both providers are allowed. Stripe itself needn't be
   * connected.
   */
  readonly stripe_and_gocardless: boolean;
}

/** Whether the reply has the options of all connected providers. Missing ones would be cleared by the next "Save". */
export const isComplete = (settings: ServerRecord, details: ServerRecord): boolean =>
  Object.keys(settings).length > 0 &&
  [DEBITSUCCESS, EZIDEBIT, PAYSMART].every(
    (gateway) =>
      details[gateway] || !isTrue((settings[gateway] as ServerRecord | undefined)?.['is_connected']),
  );

/** Whether a change to a debit provider was saved. Some replies contain `true`, others a result by provider. */
export function isSaved({ success }: ServerRecord, gateway: string): boolean {
  // For 'ezidebit', an object with that key leads to its value, and a bare true is used as it is.
  // The value may in turn be an object, whose save_result then decides. A result for another
  // provider leaves undefined.
  const own = isRecord(success) ? success[gateway] : success;
  return isTrue(isRecord(own) ? own['save_result'] : own);
}

/**
 * typeof null is 'object', so null needs its own check. Arrays pass as well.
 */
const isRecord = (value: unknown): value is ServerRecord => typeof value === 'object' && value !== null;

/**
 * Anything but a string becomes empty, including numbers: 3 gives '', not '3'.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Merges connections and options. Options of providers that are neither available nor connected are ignored. */
export function mergeSettings(settings: ServerRecord, details: ServerRecord): PaymentIntegrationModel {
  // Looks up one provider in both replies. more is null unless its options may be used, and all
  // holds both replies with the options winning: is_connected: 1 in the settings and 0 in the
  // options gives 0. isDetailed lets a provider refuse options that are present but shouldn't
  // count.
  const read = (gateway: string, isDetailed: (more: ServerRecord) => boolean = () => true) => {
    const own = (settings[gateway] ?? {}) as ServerRecord;
    const found = details[gateway] as ServerRecord | undefined;
    const isUsable = gateway === STRIPE || isTrue(own['is_allowed']) || isTrue(own['is_connected']);
    const more = found && isUsable && isDetailed(found) ? found : null;
    const all: ServerRecord = { ...own, ...more };
    // Accepted options imply that the provider is allowed: is_connected: 1 with options but
    // without is_allowed gives true. Stripe is left out because its options are accepted even if
    // it is neither allowed nor connected.
    const is_allowed = isTrue(all['is_allowed']) || (gateway !== STRIPE && more !== null);
    return { all, more, common: { is_allowed, is_connected: isTrue(all['is_connected']) } };
  };
  const [stripe, gocardless, ezidebit] = [read(STRIPE), read(GOCARDLESS), read(EZIDEBIT)];
  const debitsuccess = read(DEBITSUCCESS);
  // With enabled off, more is null and is_connected falls back to the settings reply. With it on
  // and the provider usable, PaySmart counts as connected whatever that reply says.
  const paysmart = read(PAYSMART, ({ enabled }) => isTrue(enabled));
  const paypal = read(Gateway.PAYPAL);
  const hasAll = (record: ServerRecord, ...names: string[]) => names.every((name) => Boolean(record[name]));
  // The fields are listed one by one, so passwords and keys in the replies don't reach the model;
  // hasAccount only says whether they were filled in. For Debitsuccess, the username decides about
  // the connection as soon as options were accepted.
  return {
    stripe: { ...stripe.common, alert: textOf(stripe.all['alert']) },
    gocardless: {
      ...gocardless.common,
      gc_inform_email: textOf(gocardless.all['gc_inform_email']),
      auto_retry_failed_payment_days: textOf(gocardless.all['auto_retry_failed_payment_days']),
    },
    debitsuccess: {
      ...debitsuccess.common,
      is_connected: debitsuccess.more
        ? hasAll(debitsuccess.more, 'clientpay_debitsuccess_username')
        : debitsuccess.common.is_connected,
      enable_client_charge: isTrue(debitsuccess.all['enable_client_charge']),
      clientpay_debitsuccess_client_charge: readDecimal(
        debitsuccess.all['clientpay_debitsuccess_client_charge'],
      ),
      clientpay_debitsuccess_late_fee: readDecimal(debitsuccess.all['clientpay_debitsuccess_late_fee']),
    },
    ezidebit: {
      ...ezidebit.common,
      hasAccount: hasAll(ezidebit.all, 'clientpay_ezidebit_digital_key', 'clientpay_ezidebit_public_key'),
      clientpay_ezidebit_do_not_retry: isTrue(ezidebit.all['clientpay_ezidebit_do_not_retry']),
    },
    paysmart: {
      ...paysmart.common,
      is_connected: paysmart.more !== null || paysmart.common.is_connected,
      hasAccount: hasAll(
        paysmart.all,
        'clientpay_paysmart_client_id',
        'clientpay_paysmart_account_id',
        'clientpay_paysmart_password',
      ),
      clientpay_paysmart_customer_pay_fees: isTrue(paysmart.all['clientpay_paysmart_customer_pay_fees']),
    },
    paypal: {
      ...paypal.common,
      paypal_email: textOf(paypal.all['paypal_email']),
      online_payments: isTrue(paypal.all['online_payments']),
    },
    stripe_and_gocardless:
      gocardless.common.is_allowed && stripe.common.is_allowed && gocardless.common.is_connected,
  };
}

/** Adds the status of the GoCardless account, which loads separately. */
export function withStatus(
  settings: PaymentIntegrationModel,
  status: ServerRecord,
  inUse: string | null | undefined,
): PaymentIntegrationModel {
  const { stripe, gocardless } = settings;
  const alert = textOf(status['stripe_inform_email']);
  // The GoCardless texts are replaced even if the status lacks them, so a missing number of days
  // becomes empty. Stripe's alert is replaced in the same way, but only while both providers are
  // in use.
  return {
    ...settings,
    stripe: inUse === STRIPE_GOCARDLESS ? { ...stripe, alert } : stripe,
    gocardless: {
      ...gocardless,
      is_connected: status['status'] === 'Successful',
      gc_inform_email: textOf(status['gc_inform_email']),
      auto_retry_failed_payment_days: textOf(status['auto_retry_failed_payment_days']),
    },
  };
}

export type Availability = Readonly<
  Record<'stripe' | 'gocardless' | 'debitsuccess' | 'ezidebit' | 'paysmart', boolean>
>;

/** Stripe and GoCardless can be combined. The other three can't be, except with PayPal. */
export function availability(
  settings: PaymentIntegrationModel,
  inUse: string | null | undefined,
): Availability {
  const { stripe, gocardless } = settings;
  const exclusive = [DEBITSUCCESS, EZIDEBIT, PAYSMART] as const;
  const hasExclusive = exclusive.some((gateway) => settings[gateway].is_connected);
  // The check skips the provider's own connection, so a connected Ezidebit stays usable itself
  // while it blocks Debitsuccess and PaySmart.
  const canBeOnly = (gateway: (typeof exclusive)[number]) =>
    settings[gateway].is_allowed &&
    !settings.stripe_and_gocardless &&
    !stripe.is_connected &&
    !exclusive.some((other) => other !== gateway && settings[other].is_connected);
  // A connected debit provider rules out both Stripe and GoCardless. Otherwise Stripe is offered
  // to a business without a gateway even if is_allowed is false, but with 'gocardless' in use it
  // needs is_allowed or an alert.
  return {
    stripe: !hasExclusive && (!inUse || Boolean(stripe.alert) || stripe.is_allowed || inUse === STRIPE),
    gocardless:
      !hasExclusive &&
      (inUse === GOCARDLESS || inUse === STRIPE || gocardless.is_connected || gocardless.is_allowed),
    debitsuccess: canBeOnly(DEBITSUCCESS),
    ezidebit: canBeOnly(EZIDEBIT),
    paysmart: canBeOnly(PAYSMART),
  };
}

/** The fields of the signed-in user's record that depend on the payment gateway. */
export const gatewayFields = (payment_gateway: string | null) => ({
  payment_gateway,
  has_clientpay_no_paypal: payment_gateway !== null,
});

/**
 * Falls back to 'gocardless' if the combined flag is set. Otherwise the gateway becomes null,
 * which also turns has_clientpay_no_paypal off.
 */
export const withoutStripe = ({ stripe_and_gocardless }: PaymentIntegrationModel) =>
  gatewayFields(stripe_and_gocardless ? GOCARDLESS : null);

/** Keeps Stripe only if it was in use, not if it is merely available. */
export const withoutGocardless = ({ stripe }: PaymentIntegrationModel, inUse: string | null | undefined) =>
  gatewayFields(stripe.is_connected || inUse === STRIPE_GOCARDLESS ? STRIPE : null);
