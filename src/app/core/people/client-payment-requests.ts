/*
 * Turns calls about a client's payments into server requests, with the inherited `hapiGet` for
 * reading and `hapiSet` for changes. Several changes to a recurring payment share one request, and
 * so do those to a period; a `mode` field then tells the server which change is meant. Some reads
 * pass the reply on as it came, others map it to rows or models first. The class keeps no paging
 * state, so callers pass the offset of the step they want.
 */
import { type Observable, map } from 'rxjs';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { PaymentMethodModel, PaymentOnlineModel } from './client-payment-options.model';
import { ClientRecurringPaymentModel } from './client-recurring-payment';
import { ClientRequests } from './client-requests';
import { ClientModel as Client } from './client.model';

const CLIENT_RECURRING_PAYMENTS_REQUEST = 'client_recurring_payments';
const CLIENT_PAYMENTS_TYPES_REQUEST = 'client_payments_types';
const SAVE_CLIENT_PAYMENT_REQUEST = 'save_client_payment';

/** Rows that a step of the payment lists asks for. */
export const PAYMENTS_STEP = 20;

/** The requests about a client's payments. */
export abstract class ClientPaymentRequests extends ClientRequests {
  // Recurring payments
  /** Without a client those of the signed-in one. */
  readonly getRecurringPayments = (cid: string | null | undefined, offset: number) =>
    this.hapiGet(Client.RECURRING_PAYMENTS_REQUEST, { offset, limit: PAYMENTS_STEP, ...(cid && { cid }) });
  readonly addRecurringPayment = (payment: object) => this.hapiSet(Client.RECURRING_PAYMENT_REQUEST, payment);
  readonly deleteRecurringPayment = (id: string) => this.#manage(id, Client.MANAGE_DELETE_RECURRING);
  readonly cancelRecurringPayment = (id: string) => this.#manage(id, Client.MANAGE_CANCEL_RECURRING);
  readonly resumeRecurringPayment = (id: string) => this.#manage(id, Client.MANAGE_RESUME_RECURRING);
  /**
   * The two ids are sent only if `set_pause_dates` is true. With false, the spread adds nothing,
   * so ids that were passed are dropped.
   */
  readonly pauseRecurringPayment = (
    id: string,
    set_pause_dates: boolean,
    pause_from_id?: string,
    pause_to_id?: string,
  ) =>
    this.#manage(id, Client.MANAGE_PAUSE_RECURRING, {
      set_pause_dates,
      ...(set_pause_dates && { pause_from_id, pause_to_id }),
    });
  readonly saveRecurringPaymentAmount = (id: string, payment_amount: number) =>
    this.hapiSet(Client.RECURRING_PAYMENT_AMOUNT_REQUEST, { id, payment_amount });
  readonly saveRecurringPaymentCategory = (id: string, payment_category_id: string) =>
    this.hapiSet(Client.RECURRING_PAYMENT_CATEGORY_REQUEST, { id, payment_category_id });

  // Periods of a recurring payment
  readonly getRecurringPeriods = (id: string) =>
    this.hapiGet(Client.PAYMENT_PERIODS_DATES_REQUEST, { rec_payment_id: id });
  readonly savePaymentPeriodAmount = (id: string, new_price: number) =>
    this.#managePeriod(id, Client.MANAGE_SAVE_PAYMENT_PERIOD, { new_price });
  readonly deletePaymentPeriod = (id: string) => this.#managePeriod(id, Client.MANAGE_DELETE_PAYMENT_PERIOD);
  readonly resumePaymentPeriod = (id: string) => this.#managePeriod(id, Client.MANAGE_RESUME_PAYMENT_PERIOD);
  /**
   * Unlike the other changes to a period, this one has a request of its own and sends the id as
   * `item_id`, without a `mode`.
   */
  readonly retryPaymentPeriod = (item_id: string) => this.hapiSet(Client.RETRY_CHARGE_REQUEST, { item_id });

  // Payments made, and ways to pay
  readonly getPastPayments = (cid: string, offset: number) =>
    this.hapiGet(Client.PAST_CLIENTPAY_PAYMENTS_REQUEST, { cid, offset, limit: PAYMENTS_STEP });
  /**
   * Wraps the models in an object, so callers read `payments` instead of getting a bare array. No
   * offset or limit is added here; a caller who wants a step must pass them in `fields`.
   */
  readonly getClientRecurringPayments = (fields: ServerRecord = {}) =>
    this.#getList(CLIENT_RECURRING_PAYMENTS_REQUEST, fields).pipe(
      map((rows) => ({ payments: rows.map((row) => new ClientRecurringPaymentModel(row)) })),
    );
  /**
   * `fields` is spread last and so overrides the paging defaults. An argument replaces the default
   * object as a whole: `{ offset: 20 }` sends offset 20 and limit 20, but no `cid`.
   */
  readonly getClientPaymentTypes = (fields: ServerRecord = { cid: '' }) =>
    this.#getList(CLIENT_PAYMENTS_TYPES_REQUEST, { offset: 0, limit: PAYMENTS_STEP, ...fields });
  readonly getPaymentOnline = () =>
    this.hapiGet(Client.PAYMENT_ONLINE).pipe(map((reply) => new PaymentOnlineModel(payloadOf(reply))));
  /**
   * A reply without `paymethod_data` gives a model built from an empty object, not an error.
   */
  readonly getPaymentMethods = () =>
    this.hapiGet(PaymentGatewayConstants.CLIENT_PAYMETHODS_REQUEST).pipe(
      map((reply) => new PaymentMethodModel(payloadOf<ServerRecord>(reply)['paymethod_data'] ?? {})),
    );
  readonly saveClientPayment = (payment: object) => this.hapiSet(SAVE_CLIENT_PAYMENT_REQUEST, payment);

  /**
   * `fields` comes last in the request, so it must not contain `id` or `mode`, or it would replace
   * them.
   */
  #manage(id: string, mode: string, fields: ServerRecord = {}) {
    return this.hapiSet(Client.MANAGE_RECURRING_PAYMENT_REQUEST, { id, mode, ...fields });
  }

  /**
   * The counterpart of `#manage` for periods. The fields have the same shape but go to a different
   * request, so a mode for periods belongs here and not there.
   */
  #managePeriod(id: string, mode: string, fields: ServerRecord = {}) {
    return this.hapiSet(Client.RECURRING_PAYMENT_LIST_REQUEST, { id, mode, ...fields });
  }

  /**
   * `map` hands `rowsOf` the index as a second argument too, which matters if that function ever
   * gets another parameter.
   */
  #getList(code: string, fields: ServerRecord): Observable<readonly ServerRecord[]> {
    return this.hapiGet(code, fields).pipe(map(rowsOf<ServerRecord>));
  }
}
