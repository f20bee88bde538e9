import { Injectable, inject } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import { asRemoved } from '@core/data/removed';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import type { Question } from '@core/feedback/alert.service';
import { ClientModel as Client } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import { PAYMENTS_STEP } from '@app/gateways/gateway-requests';
import type { RecurringPayment } from './recurring-payment';

/** Clients' recurring payments and their periods. */
@Injectable({ providedIn: 'root' })
export class RecurringPaymentService extends BaseDataService {
  readonly #write = inject(WriteService);

  /** Without `cid`, those of the signed-in client. */
  readonly getRecurringPayments = (cid: string | null | undefined, offset: number) =>
    this.hapiGet(Client.RECURRING_PAYMENTS_REQUEST, { offset, limit: PAYMENTS_STEP, ...(cid && { cid }) });
  readonly addRecurringPayment = (payment: object) => this.hapiSet(Client.RECURRING_PAYMENT_REQUEST, payment);
  readonly deleteRecurringPayment = (id: string) =>
    asRemoved(id, this.#manage(id, Client.MANAGE_DELETE_RECURRING));
  readonly cancelRecurringPayment = (id: string) => this.#manage(id, Client.MANAGE_CANCEL_RECURRING);
  readonly resumeRecurringPayment = (id: string) => this.#manage(id, Client.MANAGE_RESUME_RECURRING);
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
  readonly retryPaymentPeriod = (item_id: string) => this.hapiSet(Client.RETRY_CHARGE_REQUEST, { item_id });

  onResume(payment: Pick<RecurringPayment, 'id'>, client: Client, onResumed?: () => void): Promise<void> {
    const message =
      markup`Are you sure you want to resume this recurring payment for ${client.shownName}?<br/>` +
      'Starting from next period the recurring payment will continue as per normal. ' +
      'If the number of payments is fixed, those that were paused are collected at the end.';
    return this.#resume({ header: 'Resume recurring payment', message }, payment.id, onResumed);
  }

  /** Removes a pause that hasn't started yet. */
  onRemovePause(payment: Pick<RecurringPayment, 'id'>, onRemoved?: () => void): Promise<void> {
    const message = 'Are you sure you want to remove pause settings for this recurring payment?';
    return this.#resume({ header: 'Remove Pause Settings', message }, payment.id, onRemoved);
  }

  async #resume(ask: Question, id: string, onDone?: () => void): Promise<void> {
    const done = await this.#write.runWrite({
      ask,
      send: () => this.resumeRecurringPayment(id),
      ok: 'Recurring payment has been resumed successfully',
    });
    if (done) onDone?.();
  }

  #manage(id: string, mode: string, fields: ServerRecord = {}) {
    return this.hapiSet(Client.MANAGE_RECURRING_PAYMENT_REQUEST, { id, mode, ...fields });
  }

  #managePeriod(id: string, mode: string, fields: ServerRecord = {}) {
    return this.hapiSet(Client.RECURRING_PAYMENT_LIST_REQUEST, { id, mode, ...fields });
  }
}
