import { Component, computed, effect, inject, input, linkedSignal, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { MessageConstants } from '@core/constants/message.constants';
import { Choices } from '@core/data/choices';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientService } from '@core/people/client.service';
import { ClientSingleSelectionComponent } from '@core/people/client-single-selection.component';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { roundMoney } from '@core/records/money';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { FinancesService } from '../finances.service';
import { PaymentCategoryService } from '../payment-category.service';
import { PaymentModel } from '../payment.model';
import { PaymentTypeService } from '../payment-type.service';

addIcons({ alertCircleOutline });

type PaymentField = 'client' | 'date' | 'amount' | 'type';

/** Records a payment that the business has received from a client. */
@Component({
  selector: 'app-payment-modal',
  imports: [FORM, IonIcon, ModalFrameComponent, RetryComponent, SaveFooterComponent],
  templateUrl: './payment-modal.component.html',
  styleUrl: './payment-modal.component.css',
})
export class PaymentModal {
  readonly #categories = inject(PaymentCategoryService);
  readonly #clients = inject(ClientService);
  readonly #finances = inject(FinancesService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #types = inject(PaymentTypeService);
  readonly #writes = inject(WriteService);
  protected readonly state = inject(StateService);

  /** Closes with the id of the payment, once it is saved. */
  readonly handle = injectModal<{ readonly id: string }>();
  /** What is known of the payment beforehand. */
  readonly _payment = input(new PaymentModel());
  readonly allowSelectClient = input(true);
  /** Stands above the form. */
  readonly warning = input('');

  protected readonly record = linkedSignal(() => {
    const payment = this._payment();
    const { client, client_id, amount, category_id = '' } = payment;
    return new PaymentModel({
      ...payment,
      category_id,
      client_id: client?.id ?? client_id,
      amount: amount && roundMoney(amount),
    });
  });
  protected readonly payment = fields(this.record);
  protected readonly client = computed(() => this.record().client);
  protected readonly types = new Choices('payment types', () =>
    this.#types.getPaymentTypes({ excludeClientpayTypes: true }),
  );
  protected readonly categories = new Choices('payment categories', () =>
    this.#categories.getAllWithDefault(),
  );
  protected readonly errors = new FieldErrors<PaymentField>();

  constructor() {
    void this.categories.load();
    void this.types.load();
    effect(() => {
      if (this.types.isLoaded() && untracked(this.record).client_id) this.#suggestType();
    });
  }

  /** The first entry says that there is none. */
  #suggestType(): void {
    this.payment.type_id.set(untracked(this.types.rows)[1]?.value ?? null);
    this.errors.clear('type');
  }

  protected async selectClient(): Promise<void> {
    const clients = await this.#loader.during(() => this.#clients.getActiveMasterClients());
    const result = await this.#modal.openModal(ClientSingleSelectionComponent, {
      clients,
      selectedId: this.record().client_id,
      isDismissAfterSelect: true,
      isReturnClient: true,
    });
    const client = result?.client;
    if (!client || client.id === this.record().client_id) return;
    this.record.update((payment) => new PaymentModel({ ...payment, client, client_id: client.id }));
    this.errors.clear('client');
    this.#suggestType();
  }

  protected readonly save = async (): Promise<void> => {
    const wrong = this.#findWrong();
    if (wrong) {
      this.#toast.danger(wrong);
      return;
    }
    const { date, amount } = this.record();
    const payment = new PaymentModel({
      ...this.record(),
      date: `${toDay(date)} 00:00:00`,
      amount: roundMoney(amount ?? 0),
    });
    const saved = await this.#writes.runWrite({
      send: () => this.#finances.savePayment(payment),
      ok: 'New payment created',
      refused: 'Unable to add payment',
    });
    if (saved) await this.handle.dismiss({ id: String(saved['success']) }, 'added');
  };

  /** Marks the first field that keeps the payment from being saved, and says what is missing. */
  #findWrong(): string | undefined {
    const { client_id, type_id, amount, date } = this.record();
    const checks: readonly [PaymentField, isRight: boolean, text: string][] = [
      ['client', Boolean(client_id), 'Please choose received from!'],
      ['type', Boolean(type_id), 'Please choose payment type!'],
      ['amount', roundMoney(amount ?? 0) > 0, 'Please enter payment amount!'],
      ['date', Boolean(toDay(date)), MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE],
    ];
    this.errors.clear();
    const [name, , text] = checks.find(([, isRight]) => !isRight) ?? [];
    if (name) this.errors.mark(name);
    return text;
  }
}
