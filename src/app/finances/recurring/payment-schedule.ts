import { type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import type { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { isTrue } from '@core/records/numbers';
import { isEqual } from '@core/records/objects';
import { RESTORE_PERIOD, retryPayment } from '@core/ui/period-row/period-questions';
import { periodText } from '@core/ui/period-row/period-text';
import { type RecurringTerm, canStart } from '@core/ui/recurring-term/recurring-term';
import { isInstantPayment } from '../is-instant-payment';
import type { RecurringPayment } from './recurring-payment';
import { RecurringPaymentService } from './recurring-payment.service';
import {
  type ScheduledPeriod,
  actionsOf,
  isUpcoming,
  previewPeriods,
  storedPeriods,
} from './recurring-schedule';

const TOO_LATE_TO_RESTORE =
  'Unable to restore this payment as it has already gone past the scheduled payment date. ' +
  'If still required, you can perform a manual payment instead';

/** The payment with the current values of its form. */
interface Payment {
  readonly item: Signal<Partial<RecurringPayment>>;
  readonly client: Signal<ClientModel>;
  readonly term: Signal<RecurringTerm>;
  readonly viewOnly: Signal<boolean>;
}

/**
 * The periods of a recurring payment, and their actions. For a new payment, they are calculated from its
 * terms and saved with it. For a stored one, changes are saved at once. Create this in a field initializer,
 * as it injects services.
 */
export class PaymentSchedule {
  readonly #alert = inject(AlertService);
  readonly #price = inject(PricePipe);
  readonly #recurring = inject(RecurringPaymentService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);
  readonly #payment: Payment;

  /** Something was sent, so lists have to be reloaded. */
  readonly isChanged = signal(false);
  readonly #isStored = computed(() => Boolean(this.#payment.item().id));

  /**
   * The terms that determine the dates. The amount is left out, so that changing it doesn't reset skipped
   * periods.
   */
  readonly #days = computed(
    () => {
      const { startDate, unlimited, termCount, termPeriod } = this.#payment.term();
      return { startDate, unlimited, termCount, termPeriod };
    },
    { equal: isEqual },
  );
  readonly #periods = linkedSignal<unknown, readonly ScheduledPeriod[]>({
    source: () => (this.#isStored() ? this.#payment.item() : this.#days()),
    computation: (_, before) => {
      if (this.#isStored()) return storedPeriods(this.#payment.item());
      return canStart(this.#days()) ? previewPeriods(this.#days()) : (before?.value ?? []);
    },
  });
  /** Keeps the last amount while the field is empty. */
  readonly #amount = linkedSignal<number | null, number>({
    source: () => this.#payment.term().amount,
    computation: (amount, before) => amount || (before?.value ?? 0),
  });
  readonly rows = computed(() =>
    this.#periods().map((stored) => {
      const period = this.#isStored() ? stored : { ...stored, amount: this.#amount() };
      return {
        period,
        newAmount: period.canBeRepriced ? this.#amount() : undefined,
        text: periodText(period.from, period.to),
        actions: this.#payment.viewOnly() ? {} : actionsOf(period, this.#isStored()),
        save: (amount: number) => this.#saveAmount(period, amount),
      };
    }),
  );

  constructor(payment: Payment) {
    this.#payment = payment;
  }

  skippedIds(): readonly string[] {
    return this.#periods()
      .filter(({ isSkipped }) => isSkipped)
      .map(({ id }) => id);
  }

  /** Shows the payment's new amount in the periods that it applies to. */
  showAmount(amount: number): void {
    this.#periods.update((periods) =>
      periods.map((period) => (period.canBeRepriced ? { ...period, amount } : period)),
    );
  }

  async #saveAmount(period: ScheduledPeriod, amount: number): Promise<boolean> {
    const saved = await this.write({
      send: () => this.#recurring.savePaymentPeriodAmount(period.id, amount),
      ok: 'Amount has been changed successfully',
      refused: 'Unable to change amount of this period',
    });
    if (saved) this.#change(period, { amount, canBeRepriced: false });
    return Boolean(saved);
  }

  async skip(period: ScheduledPeriod): Promise<void> {
    const isDone =
      !this.#isStored() ||
      (await this.write({
        ask: { header: 'Skip payment period', message: 'Are you sure you want to skip this payment period?' },
        send: () => this.#recurring.deletePaymentPeriod(period.id),
        ok: 'Payment period has been removed successfully',
        refused: 'Unable to remove this period',
      }));
    if (isDone) this.#change(period, { isSkipped: true });
  }

  async restore(period: ScheduledPeriod): Promise<void> {
    if (this.#isStored() && !isUpcoming(period)) return this.#alert.info(TOO_LATE_TO_RESTORE, 'Confirmation');
    const isDone =
      !this.#isStored() ||
      (await this.write({
        ask: RESTORE_PERIOD,
        send: () => this.#recurring.resumePaymentPeriod(period.id),
        ok: 'Period was restored successfully',
        refused: 'Unable to restore this period',
      }));
    if (isDone) this.#change(period, { isSkipped: false });
  }

  async retry(period: ScheduledPeriod): Promise<void> {
    const { shownName, force_clientpay_type } = this.#payment.client();
    const sum = this.#price.transform(period.amount);
    const paid = await this.write({
      ask: retryPayment(shownName, sum),
      send: () => this.#recurring.retryPaymentPeriod(period.id),
      refused: 'Unable to retry this period',
      ignoresServiceText: false,
    });
    if (!paid) return;
    this.#toast.info(String(paid['success']));
    if (isTrue(paid['nothing_owed'])) return;
    const isPaid = isInstantPayment(force_clientpay_type ?? '');
    this.#change(period, { state: isPaid ? 'Paid' : 'Pending', isSkipped: false });
  }

  #change({ id }: ScheduledPeriod, changes: Partial<ScheduledPeriod>): void {
    this.#periods.update((periods) =>
      periods.map((period) => (period.id === id ? { ...period, ...changes } : period)),
    );
  }

  /**
   * Sets `isChanged` even if the request fails: it may have arrived, or have failed because someone else made
   * a change.
   */
  write({ send, ...write }: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite({
      ignoresServiceText: Boolean(write.refused),
      ...write,
      send: (answers) => {
        this.isChanged.set(true);
        return send(answers);
      },
    });
  }
}
