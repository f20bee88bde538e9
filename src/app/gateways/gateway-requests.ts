import { Injectable } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply, ServerRecord } from '@core/data/reply';
import { ClientModel } from '@core/people/client.model';
import { toBit } from '@core/records/numbers';
import { clientMethod } from './gateways.state';

const addOrReplace = (isNew: boolean) => (isNew ? Gateway.ADD_ACTION : Gateway.REPLACE_ACTION);

/** Page size of the lists of payments. */
export const PAYMENTS_STEP = 20;

/** Requests about clients' payment methods at the providers. */
@Injectable({ providedIn: 'root' })
export class GatewayRequests extends BaseDataService {
  // Stripe
  readonly getClientStripe = (client_id: string) =>
    this.hapiSet(Gateway.MANAGE_STRIPE_REQUEST, { action: Gateway.GET_ACTION, client_id });
  readonly saveStripeCard = (client_id: string, stripe_card_id: string) =>
    this.#stripe(client_id, Gateway.ADD_ACTION, { stripe_card_id });
  readonly setDefaultStripe = (client_id: string, card_id: string) =>
    this.#stripe(client_id, Gateway.SET_DEFAULT_ACTION, { card_id });
  readonly deleteClientStripe = (client_id: string, card_id: string) =>
    this.#stripe(client_id, Gateway.DELETE_ACTION, { card_id });

  // Debitsuccess
  readonly getClientDebitsuccess = (client_id: string) =>
    this.hapiSet(Gateway.MANAGE_DEBITSUCCESS_REQUEST, { action: Gateway.GET_ACTION, client_id });
  readonly deleteClientDebitsuccess = (client_id: string) =>
    this.#set(Gateway.MANAGE_DEBITSUCCESS_REQUEST, { action: Gateway.DELETE_ACTION, client_id });
  readonly saveDebitsuccessCard = (details: object, isNew: boolean) =>
    this.#set(Gateway.MANAGE_DEBITSUCCESS_REQUEST, { ...details, action: addOrReplace(isNew) });
  readonly getClientDebitsuccessContract = (client_id: string) =>
    this.hapiGet(Gateway.GET_CLIENT_DEBITSUCCESS_CONTRACT_REQUEST, { client_id });
  readonly getClientDebitsuccessSubAccounts = (client_id: string) =>
    this.hapiGet(Gateway.DEBITSUCCESS_SUB_ACCOUNTS_REQUEST, { client_id });
  readonly saveDebitSuccessPaymentCategory = (client_id: string, payment_category_id: string) =>
    this.#set(Gateway.DEBITSUCCESS_PAYMENT_CATEGORY_REQUEST, { client_id, payment_category_id });
  readonly saveDebitsuccessRecurringPayment = (payment: object) =>
    this.#set(Gateway.DEBITSUCCESS_RECURRING_PAYMENT_REQUEST, payment);
  readonly suspendRecurringPayment = (client_id: string, ds_schedule_id: string) =>
    this.#set(Gateway.DEBITSUCCESS_RECURRING_SUSPEND_REQUEST, { client_id, ds_schedule_id });
  readonly saveDebitsuccessSuspension = (suspension: object) =>
    this.#set(Gateway.MANAGE_DEBITSUCCESS_SUSPENSION_REQUEST, { ...suspension, mode: Gateway.ADD_ACTION });
  readonly saveDebitsuccessSuspensionNote = (client_id: string, ds_schedule_id: string, note: string) =>
    this.#set(Gateway.MANAGE_DEBITSUCCESS_SUSPENSION_REQUEST, {
      mode: 'save_note',
      client_id,
      ds_schedule_id,
      note,
    });
  /** Deletes the whole suspension, not only its note. */
  readonly deleteDebitsuccessSuspensionNote = (client_id: string, ds_schedule_id: string) =>
    this.#set(Gateway.MANAGE_DEBITSUCCESS_SUSPENSION_REQUEST, {
      mode: 'delete',
      client_id,
      ds_schedule_id,
    });

  // Ezidebit
  readonly getClientEzidebit = (client_id: string) =>
    this.hapiSet(Gateway.MANAGE_EZIDEBIT_REQUEST, { mode: Gateway.GET_ACTION, client_id });
  readonly deleteClientEzidebit = (client_id: string) =>
    this.#set(Gateway.MANAGE_EZIDEBIT_REQUEST, { mode: Gateway.DELETE_ACTION, client_id });
  readonly saveEziDebitCard = (details: object, isNew: boolean) =>
    this.#set(Gateway.MANAGE_EZIDEBIT_REQUEST, { ...details, mode: addOrReplace(isNew) });
  readonly saveEziDebitBankAccount = (details: object, isNew: boolean) =>
    this.#set(Gateway.MANAGE_EZIDEBIT_BANK_ACCOUNT_REQUEST, { ...details, mode: addOrReplace(isNew) });
  /** The customer reference for the provider's script: of the signed-in client, or of client `cid`. */
  readonly getEzidebitRef = (isClientApp: boolean, cid: string) =>
    isClientApp
      ? this.hapiGet(Gateway.GET_OWN_EZIDEBIT_REF_REQUEST)
      : this.hapiGet(Gateway.GET_EZIDEBIT_REF_REQUEST, { cid });

  // Paysmart
  readonly getClientPaysmart = (client_id: string) =>
    this.hapiSet(Gateway.MANAGE_PAYSMART_REQUEST, { action: Gateway.GET_ACTION, client_id });
  readonly getClientPaysmartStoreMembership = (store_membership_id: string) =>
    this.hapiSet(Gateway.MANAGE_PAYSMART_REQUEST, { action: Gateway.GET_ACTION, store_membership_id });
  readonly getPaysmartAdminFee = () => this.hapiSet(Gateway.MANAGE_PAYSMART_ADMIN_FEES_REQUEST, {});
  readonly savePaysmartRecurringPayment = (details: object) =>
    this.#set(Gateway.MANAGE_PAYSMART_REQUEST, { ...details, action: Gateway.EDIT_ACTION });
  readonly savePaysmartSuspension = (suspension: object) =>
    this.#set(Gateway.MANAGE_PAYSMART_SUSPENSION_REQUEST, { ...suspension, action: Gateway.ADD_ACTION });
  readonly deletePaysmartSuspension = (client_id: string) =>
    this.#set(Gateway.MANAGE_PAYSMART_SUSPENSION_REQUEST, { client_id, action: 'remove' });

  // GoCardless
  readonly getClientGoCardless = (cid: string) =>
    this.hapiGet(Gateway.GC_GET_SETTING_FOR_SCHEME_REQUEST, { cid });
  readonly getGoCardlessBankName = (account: ServerRecord) =>
    this.hapiGet(Gateway.GC_GET_BANK_NAME_REQUEST, account);
  readonly getGoCardlessMandate = (cid: string) =>
    this.hapiGet(Gateway.GC_GET_MANDATEATE_PDF_REQUEST, { cid });
  readonly saveGocardlessCard = (account: object, isNew: boolean) =>
    this.#set(isNew ? Gateway.GC_ADD_BANK_ACCOUNT_REQUEST : Gateway.GC_REPLACE_BANK_ACCOUNT_REQUEST, account);
  readonly deleteGocardlessCard = (client_id: string) =>
    this.#change(this.hapiDelete(Gateway.GC_DELETE_BANK_ACCOUNT_REQUEST, client_id));

  // All gateways
  readonly getPastPayments = (cid: string, offset: number) =>
    this.hapiGet(ClientModel.PAST_CLIENTPAY_PAYMENTS_REQUEST, { cid, offset, limit: PAYMENTS_STEP });
  readonly getClientPaymethods = () => this.hapiGet(Gateway.CLIENT_PAYMETHODS_REQUEST);

  #stripe(client_id: string, action: string, fields: ServerRecord): Observable<Reply> {
    return this.#set(Gateway.MANAGE_STRIPE_REQUEST, { action, client_id, ...fields });
  }

  #set(code: string, record: object): Observable<Reply> {
    return this.#change(this.hapiSet(code, record));
  }

  /** If no reply arrives, the change may still have been made, so reload everything about the payment method. */
  #change(request: Observable<Reply>): Observable<Reply> {
    const markOutdated = () => {
      const { gocardlessSetting, stripeSetting, setting } = this.state.of(clientMethod);
      gocardlessSetting.set(null);
      stripeSetting.set(null);
      this.state.markStale(setting);
      this.state.markMoneyChanged();
    };
    return request.pipe(tap({ error: markOutdated }));
  }
}

/** A provider's settings. The service may leave some out. */
type ProviderSettings = Readonly<Record<string, unknown>> & { readonly is_connected?: unknown };

/** Requests about the business's own connections to the providers. */
export abstract class GatewaySettingRequests extends GatewayRequests {
  readonly getSetting = () => this.hapiGet(Gateway.SETTING_REQUEST);
  readonly getSettingDetails = () => this.#setting({ mode: Gateway.GET_ACTION });
  readonly disconnectStripeSetting = () =>
    this.#setting({ mode: Gateway.DISCONNECT_ACTION, payment_type: Gateway.STRIPE });

  readonly enableDebitsuccessSetting = (settings: ProviderSettings) =>
    this.#enable('clientpay_debitsuccess_enabled', settings);
  readonly enableEzidebitSetting = (settings: ProviderSettings) =>
    this.#enable('clientpay_ezidebit_enabled', settings);
  readonly enablePaysmartSetting = (settings: ProviderSettings) =>
    this.#enable('clientpay_paysmart_enabled', settings);

  // Options can only be saved for connected providers. For others, save that they are off.
  readonly saveDebitsuccessSetting = (settings: ProviderSettings) => {
    const { clientpay_debitsuccess_client_charge, clientpay_debitsuccess_late_fee } = settings;
    return settings.is_connected
      ? this.#edit({ clientpay_debitsuccess_client_charge, clientpay_debitsuccess_late_fee })
      : this.enableDebitsuccessSetting(settings);
  };
  readonly saveEzidebitSetting = (settings: ProviderSettings) =>
    settings.is_connected
      ? this.#edit({
          clientpay_ezidebit_do_not_retry: Number(Boolean(settings['clientpay_ezidebit_do_not_retry'])),
        })
      : this.enableEzidebitSetting(settings);
  readonly savePaysmartSetting = (settings: ProviderSettings) => {
    const { clientpay_paysmart_customer_pay_fees } = settings;
    return settings.is_connected
      ? this.#edit({ clientpay_paysmart_customer_pay_fees })
      : this.enablePaysmartSetting(settings);
  };
  readonly savePaypalSetting = ({ online_payments, paypal_email }: ProviderSettings) =>
    this.#setting({
      mode: Gateway.EDIT_ACTION,
      paypal: 1,
      online_payments: toBit(online_payments),
      paypal_email,
    });

  readonly getGoCardlessSetting = () => this.hapiGet(Gateway.GC_MERCHANT_ACCOUNT_STATUS_REQUEST);
  readonly saveAutoRetryFailedGocardlessSetting = (days: unknown) =>
    this.hapiSet(Gateway.GC_SET_AUTO_RETRY_FAILED_PAYMENT_DAYS_REQUEST, { days });
  readonly disconnectGocardlessSetting = () =>
    this.hapiDelete(Gateway.DISCONNECT_GOCARDLESS_REQUEST, undefined);

  #setting(fields: ServerRecord): Observable<Reply> {
    return this.hapiSet(Gateway.SETTING_REQUEST, fields);
  }

  #edit(fields: ServerRecord): Observable<Reply> {
    return this.#setting({ mode: Gateway.EDIT_ACTION, ...fields, payment_type: Gateway.STRIPE });
  }

  #enable(flag: string, { is_connected }: ProviderSettings): Observable<Reply> {
    return this.#setting({
      mode: Gateway.ENABLE_ACTION,
      [flag]: Number(Boolean(is_connected)),
      payment_type: Gateway.STRIPE,
    });
  }
}
