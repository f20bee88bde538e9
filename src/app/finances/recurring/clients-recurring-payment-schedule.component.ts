import { Component, ElementRef, type OnInit, computed, inject, input, viewChildren } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { RepeatTypes } from '@core/constants/repeat-types';
import { choicesFor } from '@core/data/cached-list';
import { Choices } from '@core/data/choices';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { ClientModel } from '@core/people/client.model';
import { SafePipe } from '@core/pipes/safe.pipe';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { isEmpty } from '@core/records/texts';
import { StorageService } from '@core/session/storage.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { PeriodRowComponent, saveTypedAmounts } from '@core/ui/period-row/period-row.component';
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
import { PaymentCategoryService } from '../payment-category.service';
import { ClientsPauseRecurringPaymentsComponent } from './clients-pause-recurring-payments.component';
import { PaymentSchedule } from './payment-schedule';
import type { RecurringPayment } from './recurring-payment';
import { RecurringPaymentService } from './recurring-payment.service';
import { nameOf, termOf } from './recurring-schedule';

addIcons({ informationCircleOutline });

/** Adds a recurring payment, or shows a stored one with its periods and their actions. */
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
  readonly #amounts = inject(TypedAmounts);
  readonly #categories = inject(PaymentCategoryService);
  readonly #recurring = inject(RecurringPaymentService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #gateways = inject(PaymentGatewayService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #isClientApp = inject(StorageService).isClientApp();

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: boolean }>();
  readonly item = input<Partial<RecurringPayment>>({});
  /** Not needed with `viewOnly`. */
  readonly client = input(new ClientModel());
  readonly isRecurringForm = input(false);
  readonly viewOnly = input(false);

  readonly #id = computed(() => this.item().id ?? '');
  protected readonly isStored = computed(() => Boolean(this.#id()));
  protected readonly title = computed(() => {
    if (!this.isRecurringForm()) return 'Recurring payment schedule';
    return `${this.isStored() ? 'Edit' : 'Add'} recurring payment`;
  });
  protected readonly warning = computed(() => {
    if (!this.item().linkedText) return '';
    // Clients don't have that tab.
    const howToCancel = this.#isClientApp
      ? 'please ask your trainer'
      : 'please cancel related membership at "Membership" tab';
    return (
      markup`This recurring payment is linked to membership "${nameOf(this.item())}". ` +
      `To cancel this recurring payment ${howToCancel}`
    );
  });

  protected readonly periodTypes = RepeatTypes.REPEAT_TYPES;
  protected readonly edited = new EditedForm('recurring payment', {
    opened: () => ({
      name: nameOf(this.item()),
      category: this.item().category_id ?? '',
      term: this.isStored() ? termOf(this.item()) : newRecurringTerm(RepeatTypes.WEEKLY_NUM_TYPE),
    }),
    // A stored payment's category is saved as soon as it is chosen.
    comparedValues: (form) => (this.isStored() ? form.term.amount : form),
    hasUnsavedRows: () => this.rows().some((row) => row.isChanged()),
    save: () => (this.isStored() ? this.saveTyped() : this.add()),
  });
  readonly #form = fields(this.edited.form);
  protected readonly name = this.#form.name;
  protected readonly category = this.#form.category;
  protected readonly term = this.#form.term;
  protected readonly rows = viewChildren(PeriodRowComponent);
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
  protected readonly categories = new Choices('categories', async () =>
    choicesFor(await this.#categories.getAllWithRemoved(), this.item().category_id),
  );

  protected readonly schedule = new PaymentSchedule({
    item: this.item,
    client: this.client,
    term: this.term,
    viewOnly: this.viewOnly,
  });

  protected readonly leave = () =>
    this.handle.dismiss({ dismissed: true, isChanges: this.schedule.isChanged() });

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
    if (!this.errors.check()) return;
    const payment = {
      client_id: this.client().id,
      recurring_data: { name: this.name(), ...toSaveTerm(this.term()), payment_category_id: this.category() },
      recurring_excluded_timeframes: this.schedule.skippedIds(),
    };
    const added = await this.schedule.write({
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

  /** Saves typed amounts when the user leaves. */
  protected async saveTyped(): Promise<void> {
    if (await this.#store()) await this.leave();
  }

  async #store(): Promise<boolean> {
    return (await saveTypedAmounts(this.rows())) && (!this.edited.isChanged() || (await this.saveAmount()));
  }

  readonly #offerToSave = () => this.edited.offerToSave(() => this.#store());

  protected async saveAmount(): Promise<boolean> {
    if (!this.#amounts.areValid(this.#element.querySelector('app-recurring-term'))) return false;
    const amount = this.term().amount ?? 0;
    if (!(amount > 0)) {
      this.errors.mark('amount');
      this.#toast.danger('Payment amount must be above  0');
      return false;
    }
    const saved = await this.schedule.write({
      send: () => this.#recurring.saveRecurringPaymentAmount(this.#id(), amount),
      ok: 'Payment amount has been updated successfully',
      refused: 'Unable to change payment amount',
    });
    if (!saved) return false;
    this.edited.end();
    this.schedule.showAmount(amount);
    return true;
  }

  protected async chooseCategory(id: string): Promise<void> {
    const before = this.category();
    this.category.set(id);
    if (!this.isStored()) return;
    const saved = await this.schedule.write({
      send: () => this.#recurring.saveRecurringPaymentCategory(this.#id(), id),
      ok: 'Payment category has been updated successfully',
      refused: 'Unable to change payment category',
    });
    if (!saved) this.category.set(before);
  }

  protected async cancel(): Promise<void> {
    const cancelled = await this.schedule.write({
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
    if (!(await this.#offerToSave())) return;
    const inputs = { item: this.item() as RecurringPayment, client: this.client() };
    if (!(await this.#modal.openModal(ClientsPauseRecurringPaymentsComponent, inputs))) return;
    this.schedule.isChanged.set(true);
    // Close the modals one after the other, so that the user sees what happens.
    setTimeout(() => void this.leave(), 200);
  }

  protected async resume(): Promise<void> {
    if (!(await this.#offerToSave())) return;
    await this.#recurring.onResume({ id: this.#id() }, this.client(), () => {
      this.schedule.isChanged.set(true);
      void this.leave();
    });
  }
}
