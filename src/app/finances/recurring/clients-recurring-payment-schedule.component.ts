import {
  Component,
  ElementRef,
  type OnInit,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { RepeatTypes } from '@core/constants/repeat-types';
import { Choices } from '@core/data/choices';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markup } from '@core/records/markup';
import { isEmpty } from '@core/records/texts';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { PeriodRowComponent } from '@core/ui/period-row/period-row.component';
import { periodText } from '@core/ui/period-row/period-text';
import {
  PAST_START_MESSAGE,
  type RecurringTerm,
  canStart,
  missingInTerm,
  newRecurringTerm,
  toSaveTerm,
} from '@core/ui/recurring-term/recurring-term';
import { RecurringTermComponent } from '@core/ui/recurring-term/recurring-term.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import type { RecurringPayment } from './recurring-payment';
import { PaymentCategoryService } from '../payment-category.service';
import { paysAtOnce } from '../pays-at-once';
import { ClientsPauseRecurringPaymentsComponent } from './clients-pause-recurring-payments.component';
import { RecurringPaymentService } from './recurring-payment.service';
import {
  type ScheduledPeriod,
  actionsOf,
  isAhead,
  nameOf,
  previewed,
  scheduled,
  termOf,
} from './recurring-schedule';

addIcons({ informationCircleOutline });

const NO_WAY_BACK =
  'Unable to restore this payment as it has already gone past the scheduled payment date. ' +
  'If still required, you can perform a manual payment instead';

/** A client's recurring payment: a new one, or the periods of a stored one and what can be done with them. */
@Component({
  selector: 'app-clients-recurring-payment-schedule-component',
  imports: [
    FORM,
    IonIcon,
    ModalFrameComponent,
    PeriodRowComponent,
    RecurringTermComponent,
    RetryComponent,
    SafePipe,
    SaveFooterComponent,
  ],
  templateUrl: './clients-recurring-payment-schedule.component.html',
})
export class ClientsRecurringPaymentScheduleComponent implements OnInit {
  readonly #alert = inject(AlertService);
  readonly #amounts = inject(TypedAmounts);
  readonly #categories = inject(PaymentCategoryService);
  readonly #recurring = inject(RecurringPaymentService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #gateways = inject(PaymentGatewayService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: boolean }>();
  readonly item = input<Partial<RecurringPayment>>({});
  /** Nobody needs one to look at a schedule. */
  readonly client = input(new ClientModel());
  readonly isRecurringForm = input(false);
  readonly viewOnly = input(false);

  readonly #id = computed(() => this.item().id ?? '');
  readonly #isChanges = signal(false);
  protected readonly isStored = computed(() => Boolean(this.#id()));
  protected readonly title = computed(() => {
    if (!this.isRecurringForm()) return 'Recurring payment schedule';
    return `${this.isStored() ? 'Edit' : 'Add'} recurring payment`;
  });
  protected readonly warning = computed(() =>
    this.item().linkedText
      ? markup`This recurring payment is linked to membership "${nameOf(this.item())}". To cancel this recurring payment please cancel related membership at "Membership" tab`
      : '',
  );

  protected readonly periodTypes = RepeatTypes.REPEAT_TYPES;
  protected readonly name = linkedSignal(() => nameOf(this.item()));
  protected readonly category = linkedSignal(() => this.item().category_id ?? '');
  protected readonly term = linkedSignal(() =>
    this.isStored() ? termOf(this.item()) : newRecurringTerm(RepeatTypes.WEEKLY_NUM_TYPE),
  );
  /** "weekly" */
  protected readonly rollover = computed(() => {
    const period = this.periodTypes.find(({ id }) => id === this.term().termPeriod);
    return period?.rolloverTitle.toLowerCase() ?? '';
  });
  protected readonly errors = new FieldErrors(() => ({
    name: isEmpty(this.name()),
    ...missingInTerm(this.term()),
    termCount: !this.term().unlimited && !this.term().termCount,
    startDate: !this.term().startDate || (!canStart(this.term()) && PAST_START_MESSAGE),
  }));
  protected readonly categories = new Choices('categories', () => this.#categories.getAll());

  /** What the days follow from: another amount leaves the skipped ones skipped. */
  readonly #days = computed(
    () => {
      const { startDate, unlimited, termCount, termPeriod } = this.term();
      return { startDate, unlimited, termCount, termPeriod };
    },
    { equal: (one, other) => JSON.stringify(one) === JSON.stringify(other) },
  );
  readonly #periods = linkedSignal<unknown, readonly ScheduledPeriod[]>({
    source: () => (this.isStored() ? this.item() : this.#days()),
    computation: (_, before) => {
      if (this.isStored()) return scheduled(this.item());
      return canStart(this.#days()) ? previewed(this.#days()) : (before?.value ?? []);
    },
  });
  /** While another amount is being typed the last one stays. */
  readonly #amount = linkedSignal<number | null, number>({
    source: () => this.term().amount,
    computation: (amount, before) => amount || (before?.value ?? 0),
  });
  protected readonly rows = computed(() =>
    this.#periods().map((stored) => {
      const period = this.isStored() ? stored : { ...stored, amount: this.#amount() };
      return {
        period,
        text: periodText(period.from, period.to),
        actions: this.viewOnly() ? {} : actionsOf(period, this.isStored()),
        save: (amount: number) => this.#savePeriod(period, amount),
      };
    }),
  );

  protected readonly leave = () => this.handle.dismiss({ dismissed: true, isChanges: this.#isChanges() });

  ngOnInit(): void {
    if (!this.viewOnly()) void this.categories.load();
  }

  protected changeTerm(term: RecurringTerm): void {
    const { startDate } = this.term();
    this.term.set(term);
    if (term.startDate === startDate || !term.startDate || canStart(term)) return;
    this.errors.mark('startDate');
    this.#toast.danger(PAST_START_MESSAGE);
  }

  protected readonly add = async (): Promise<void> => {
    if (!this.errors.check()) {
      this.#toast.danger(this.errors.text);
      return;
    }
    const payment = {
      client_id: this.client().id,
      recurring_data: { name: this.name(), ...toSaveTerm(this.term()), payment_category_id: this.category() },
      recurring_excluded_timeframes: this.#periods()
        .filter(({ isSkipped }) => isSkipped)
        .map(({ id }) => id),
    };
    const added = await this.#write({
      adds: 'recurring payment',
      send: () => this.#recurring.addRecurringPayment(payment),
      ok: 'Recurring payment added',
      refused: 'Unable to add recurring payments',
    });
    if (!added) return;
    await this.leave();
    if (this.client().paymentGateway === Gateway.EZIDEBIT)
      await this.#gateways.openDebitContract(this.client());
  };

  protected async saveAmount(): Promise<void> {
    if (!this.#amounts.areTaken(this.#element.querySelector('app-recurring-term'))) return;
    const amount = this.term().amount ?? 0;
    if (!(amount > 0)) {
      this.errors.mark('amount');
      this.#toast.danger('Payment amount must be above  0');
      return;
    }
    const saved = await this.#write({
      send: () => this.#recurring.saveRecurringPaymentAmount(this.#id(), amount),
      ok: 'Payment amount has been updated successfully',
      refused: 'Unable to change payment amount',
    });
    if (!saved) return;
    this.#periods.update((periods) =>
      periods.map((period) => (!period.state || period.state === 'Failed' ? { ...period, amount } : period)),
    );
  }

  protected async chooseCategory(id: string): Promise<void> {
    const before = this.category();
    this.category.set(id);
    if (!this.isStored()) return;
    const saved = await this.#write({
      send: () => this.#recurring.saveRecurringPaymentCategory(this.#id(), id),
      ok: 'Payment category has been updated successfully',
      refused: 'Unable to change payment category',
    });
    if (!saved) this.category.set(before);
  }

  async #savePeriod(period: ScheduledPeriod, amount: number): Promise<boolean> {
    const saved = await this.#write({
      send: () => this.#recurring.savePaymentPeriodAmount(period.id, amount),
      ok: 'Amount has been changed successfully',
      refused: 'Unable to change amount of this period',
    });
    if (saved) this.#change(period, { amount });
    return Boolean(saved);
  }

  protected async skip(period: ScheduledPeriod): Promise<void> {
    const isDone =
      !this.isStored() ||
      (await this.#write({
        ask: { header: 'Skip payment period', message: 'Are you sure you want to skip this payment period?' },
        send: () => this.#recurring.deletePaymentPeriod(period.id),
        ok: 'Payment period has been removed successfully',
        refused: 'Unable to remove this period',
      }));
    if (isDone) this.#change(period, { isSkipped: true });
  }

  protected async restore(period: ScheduledPeriod): Promise<void> {
    if (this.isStored() && !isAhead(period)) return this.#alert.info(NO_WAY_BACK, 'Confirmation');
    const isDone =
      !this.isStored() ||
      (await this.#write({
        ask: { header: 'Restore period', message: 'Are you sure you want to restore this payment period?' },
        send: () => this.#recurring.resumePaymentPeriod(period.id),
        ok: 'Period was restored successfully',
        refused: 'Unable to restore this period',
      }));
    if (isDone) this.#change(period, { isSkipped: false });
  }

  protected async retry(period: ScheduledPeriod): Promise<void> {
    const sum = this.#price.transform(period.amount);
    const paid = await this.#write({
      ask: {
        header: 'Retry a Card payment',
        message: markup`Are you sure you want to retry a payment using ${this.client().shownName}'s Card stored on file for the total amount of ${sum}?`,
      },
      send: () => this.#recurring.retryPaymentPeriod(period.id),
      refused: 'Unable to retry this period',
      isOwnText: false,
    });
    if (!paid) return;
    this.#toast.info(String(paid['success']));
    const isThere = paysAtOnce(this.client().force_clientpay_type ?? '');
    this.#change(period, { state: isThere ? 'Paid' : 'Pending', isSkipped: false });
  }

  protected async cancel(): Promise<void> {
    const cancelled = await this.#write({
      ask: {
        header: 'Cancel recurring payment',
        message: 'Are you sure you want to cancel this recurring payment?',
      },
      send: () => this.#recurring.cancelRecurringPayment(this.#id()),
      ok: 'Recurring payment has been cancelled successfully',
    });
    if (cancelled) await this.leave();
  }

  protected async pause(): Promise<void> {
    const inputs = { item: this.item() as RecurringPayment, client: this.client() };
    if (!(await this.#modal.openModal(ClientsPauseRecurringPaymentsComponent, inputs))) return;
    this.#isChanges.set(true);
    // One after the other, so that the eye can follow.
    setTimeout(() => void this.leave(), 200);
  }

  protected resume(): Promise<void> {
    return this.#recurring.onResume({ id: this.#id() }, this.client(), () => {
      this.#isChanges.set(true);
      void this.leave();
    });
  }

  #change({ id }: ScheduledPeriod, changes: Partial<ScheduledPeriod>): void {
    this.#periods.update((periods) =>
      periods.map((period) => (period.id === id ? { ...period, ...changes } : period)),
    );
  }

  /** What was refused, or got no answer, may have been changed by somebody else, or done all the same: the list asks again. */
  async #write({ send, ...write }: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite({
      isOwnText: Boolean(write.refused),
      ...write,
      send: () => {
        this.#isChanges.set(true);
        return send();
      },
    });
  }
}
