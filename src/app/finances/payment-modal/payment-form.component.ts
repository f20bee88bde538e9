import {
  Component,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  model,
  signal,
  untracked,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { arrowUndoOutline } from 'ionicons/icons';
import { choicesFor } from '@core/data/cached-list';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { ClientFieldComponent } from '@core/people/client-field.component';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { hasMail } from '@core/people/reach';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PricePipe } from '@core/pipes/price.pipe';
import { now } from '@core/records/clock';
import { type DateValue, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { formatMoney } from '@core/records/money';
import { newKey } from '@core/records/new-key';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { FinancesService } from '../finances.service';
import { justPaidQuestion } from '../just-paid-question';
import type { MoneyChange } from '../money-change';
import { PaymentCategoryModel } from '../payment-category.model';
import { PaymentCategoryService } from '../payment-category.service';
import { PaymentModel } from '../payment.model';
import { PaymentTypeModel } from '../payment-type.model';
import { PaymentTypeService, offered } from '../payment-type.service';
import { contentOf, enteredValues, errorsIn, storedMethodName, toForm, toSave } from './payment-form';

addIcons({ arrowUndoOutline });

/** The fields of a payment. The modal around it has the header, and the Save button that calls `save`. */
@Component({
  selector: 'app-payment-form',
  imports: [FORM, ClientFieldComponent, DateTimePipe, IonIcon, PricePipe, RetryComponent],
  templateUrl: './payment-form.component.html',
  styles: `
    :host {
      display: block;
    }
  `,
})
export class PaymentFormComponent {
  readonly #categories = inject(PaymentCategoryService);
  readonly #clients = inject(ClientService);
  readonly #finances = inject(FinancesService);
  readonly #merges = inject(MergeService);
  readonly #price = inject(PricePipe);
  readonly #toast = inject(ToastService);
  readonly #types = inject(PaymentTypeService);
  protected readonly state = inject(StateService);

  readonly source = input.required<PaymentModel>();
  readonly client = model<ClientModel | null>();
  readonly allowSelectClient = input(true);
  readonly maxAmount = input<number>();
  /** Saves the form. Its modal may then close. */
  readonly submit = input.required<() => unknown>();

  /** Identifies a new payment, so that saving again after a lost reply doesn't add it twice. */
  readonly #key = computed(() => (this.source().id ? undefined : newKey()));
  readonly edited = new EditedForm('payment', {
    opened: () => toForm(this.source()),
    comparedValues: enteredValues,
    save: () => this.submit()(),
  });
  readonly #record = this.edited.form;
  protected readonly payment = fields(this.#record);
  protected readonly record = computed(() => {
    const client = this.client();
    // For a removed client, only the id is left.
    const client_id = client?.id ?? this.source().client_id;
    const email_receipt = this.payment.email_receipt() && this.hasMail();
    return new PaymentModel({ ...this.#record(), client, client_id, date: this.#date(), email_receipt });
  });
  /** A payment taken from a stored payment method can't be moved to another client. */
  readonly #isFromProvider = computed(
    () => Boolean(this.source().id) && PaymentTypeModel.isClientPayType(this.source().type_id),
  );
  protected readonly isClientLocked = computed(() => !this.allowSelectClient() || this.#isFromProvider());
  protected readonly amount = computed(() => formatMoney('', this.source().amount));
  protected readonly refundDay = computed(() => toDay(this.source().refunded_on ?? this.source().date));
  /** A new payment's type is preselected from this list, so it can't be saved before the list has loaded. */
  readonly types = new Choices('payment types', () => this.#types.getPaymentTypes());
  protected readonly categories = new Choices('payment categories', () =>
    this.#categories.getAllWithRemoved(),
  );
  protected readonly offeredCategories = computed(() =>
    choicesFor(this.categories.rows(), this.source().category_id),
  );
  protected readonly noCategory = PaymentCategoryModel.DEFAULT_CATEGORY.name;
  protected readonly errors = new FieldErrors(() => this.#findErrors());

  protected readonly hasMail = computed(() => hasMail(this.client() ?? {}));
  /** The type of the client's stored payment method, if a new payment can be taken from it. */
  readonly #storedTypeId = computed(() => {
    const client = this.client();
    return this.source().id || client?.paymentGateway === 'paysmart' ? null : client?.force_clientpay_type;
  });
  readonly #storedType = computed(() => {
    const id = this.#storedTypeId();
    return id ? this.offered().find(({ value }) => value === id) : undefined;
  });
  protected readonly offered = computed(() =>
    offered(this.types.rows(), this.source().id ? null : this.client()?.force_clientpay_type),
  );
  /** Whether to show the switch for the stored payment method. It disappears when another type is chosen. */
  protected readonly offersStored = signal(false);
  /** The switch keeps its place while the types load, as the fields below it can already be tapped. */
  protected readonly awaitsStored = computed(() => !this.types.isLoaded() && Boolean(this.#storedTypeId()));
  protected readonly usesStored = computed(
    () => this.offersStored() && this.payment.type_id() === this.#storedType()?.value,
  );
  /** Providers collect the money today. The date chosen for other types is kept separately. */
  readonly #collectedOn = linkedSignal({
    source: this.usesStored,
    computation: () => `${toDay(now())} 00:00:00`,
  });
  readonly #date = computed(() => (this.usesStored() ? this.#collectedOn() : this.payment.date()));
  protected readonly question = computed(
    () =>
      `Make payment using ${this.client()?.first ?? ''}'s stored ${storedMethodName(this.#storedType()?.title)}?`,
  );
  protected readonly isTypeLocked = computed(() => this.usesStored() || this.#isFromProvider());
  protected readonly typeTitle = computed(() => {
    const { type_id, type } = this.record();
    return this.types.rows().find(({ value }) => value === type_id)?.title ?? type?.title;
  });

  constructor() {
    void this.categories.load();
    void this.types.load();
    effect(() => {
      const { id, client_id } = this.source();
      if (!this.client() && client_id) untracked(() => void this.#findClient(client_id));
      // An existing payment keeps its type when the client changes.
      if (!id && this.client()?.id && this.types.isLoaded()) untracked(() => this.#suggestType());
    });
  }

  async #findClient(id: string): Promise<void> {
    let client = await this.#clients.getByIdAsync(id);
    if (!client) {
      // The client may be newer than the phone's client list.
      await this.#clients.refreshStorage();
      client = await this.#clients.getByIdAsync(id);
    }
    if (client && !this.client()) this.client.set(client);
  }

  /** Selects the stored payment method, or else the first type after "No payment type". */
  #suggestType(): void {
    // The user may have chosen a type before the invoice's client was found.
    if (this.source().client_id && this.payment.type_id()) return;
    const storedType = this.#storedType()?.value;
    if (storedType) this.useStored(true);
    else this.chooseType(this.offered()[1]?.value ?? null);
  }

  protected chooseClient(client: ClientModel | null | undefined): void {
    this.client.set(client);
    this.payment.client_id.set(client?.id);
  }

  protected useStored(isOn: boolean): void {
    this.offersStored.set(true);
    this.payment.type_id.set(isOn ? (this.#storedType()?.value ?? null) : null);
  }

  protected chooseType(type: string | null): void {
    this.offersStored.set(Boolean(type) && type === this.#storedType()?.value);
    this.payment.type_id.set(type);
  }

  protected chooseDate(date: DateValue): void {
    (this.usesStored() ? this.#collectedOn : this.payment.date).set(toDay(date));
  }

  /** Returns undefined if the payment wasn't saved. The user has been told why, and the form stays open. */
  async save(): Promise<MoneyChange | undefined> {
    if (!this.#check()) return undefined;
    const payment = toSave(this.record());
    const { id } = payment;
    const isNew = !id;
    const saved = await this.#merges.save({
      form: this.edited,
      adds: isNew ? `payment from ${payment.client?.shownName}` : undefined,
      ask: isNew && payment.isStripePayment ? this.#cardQuestion(payment) : undefined,
      opened: contentOf(this.source()),
      typed: contentOf(payment),
      read: id !== undefined && (async () => contentOf(await this.#finances.getPayment(id))),
      send: (content, answers) =>
        this.#finances.savePayment(new PaymentModel({ ...payment, ...content }), this.#key(), {
          payments_seen: this.source().payments_seen ?? [],
          sold_id: this.source().sold_id,
          ...answers,
        }),
      questionIn: (reply) => {
        const question = justPaidQuestion(reply);
        // The list behind the form doesn't show that payment yet. This reloads it.
        if (question) this.state.globalState.latestRefusalTime.set(now());
        return question;
      },
      names: { type_id: 'Payment type', amount: 'Payment amount', notes: 'Payment notes' },
      ok: isNew ? 'New payment created' : 'Payment has been updated!',
      refused: `Unable to ${isNew ? 'add' : 'edit'} payment`,
    });
    if (!saved) return undefined;
    this.state.markMoneyChanged();
    return { role: isNew ? 'added' : 'updated', id: String(payment.id ?? saved.payload['success']) };
  }

  #findErrors() {
    return errorsIn(this.record(), this.maxAmount(), this.state.globalState.currencySign());
  }

  /** Whether the form can be sent. If not, marks the first invalid field and says why. */
  #check(): boolean {
    this.errors.clear();
    const found = this.#findErrors();
    for (const name of Object.keys(found) as (keyof typeof found)[]) {
      const error = found[name];
      if (!error) continue;
      this.errors.mark(name);
      this.#toast.danger(error);
      return false;
    }
    return true;
  }

  #cardQuestion({ amount, client }: PaymentModel) {
    const message = markup`This will take a payment of <b>${this.#price.transform(amount)}</b> using <b>${client?.shownName}'s</b> stored card. Proceed?`;
    return { header: 'Card payment confirmation', message };
  }
}
