import { type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import type { Reply, ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { toDateTime } from '@core/records/days';
import { markup } from '@core/records/markup';
import { percentOff } from '@core/records/money';
import { newKey } from '@core/records/new-key';
import { parseTypedNumber } from '@core/records/numbers';
import { PaymentModal } from '@app/finances/payment-modal/payment-modal.component';
import { PaymentModel } from '@app/finances/payment.model';
import type { PromoCodeModel } from '../promo-codes/promo-code.model';

/** What selling a service to a client adds to its form: a discount code, the price with it, and paying at once. */
export class ServiceSale {
  readonly #business = inject(BusinessService);
  readonly #clients = inject(ClientService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);
  protected readonly mayPay = this.#business.trainerAllowed(
    TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION,
  );

  /** Nobody while the catalogue itself is edited. */
  readonly client = signal<ClientModel | null>(null);
  /** Names the sale, so that it is made once although its answer was lost. */
  readonly #key = signal('');
  readonly discountId = signal('');
  /** The codes that the service accepts, of those that the business has. */
  readonly codes: Signal<readonly PromoCodeModel[]>;
  readonly hasCodes: Signal<boolean>;
  readonly code: Signal<PromoCodeModel | undefined>;
  /** What the client owes: the price less the chosen code's discount, to the cent. */
  readonly cost: Signal<number>;

  /** Takes the service's own price, the ids of its codes, and all codes of its kind. */
  constructor(
    price: Signal<unknown>,
    acceptedIds: Signal<readonly string[]>,
    promoCodes: Signal<readonly PromoCodeModel[]>,
  ) {
    this.codes = computed(() => promoCodes().filter(({ id }) => id && acceptedIds().includes(id)));
    this.hasCodes = computed(() => promoCodes().length > 0 && acceptedIds().length > 0);
    this.code = computed(() => this.codes().find(({ id }) => id === this.discountId()));
    this.cost = computed(() => percentOff(parseTypedNumber(price()) ?? 0, this.code()?.discount ?? 0));
  }

  readonly canPay = computed(() => this.mayPay && this.cost() > 0);
  /** Whether to pay at once. Once there was nothing to pay it stays off until somebody switches it on. */
  readonly isMakePayment = linkedSignal<boolean, boolean>({
    source: this.canPay,
    computation: (canPay, before) => canPay && (before?.value ?? false),
  });
  /** Follows the word that it is sold: paying at once is on for some clients, and off for others. A top-up charges nothing. */
  unpaidText(isTopUp = false): string {
    if (!(this.cost() > 0) || this.isMakePayment()) return '';
    const cost = this.#price.transform(this.cost());
    return isTopUp ? `. ${cost} will be in credit once it is paid` : `. ${cost} added to what is owed`;
  }
  readonly storedMethod = computed(() => {
    const client = this.client();
    const method =
      client && !this.#business.isIncludePaysmart() && this.#business.getMethodTypeByClient(client);
    return method ? `(use stored ${method})` : '';
  });

  /** To be called with the service's record in place. Who has something stored to pay with usually pays at once. */
  start(client: ClientModel | null): void {
    this.client.set(client);
    this.#key.set(newKey());
    this.discountId.set('');
    this.isMakePayment.set(this.canPay() && Boolean(client?.force_clientpay_type));
  }

  /** To be awaited before the form is filled in: what it offers goes by what the client has stored by now. */
  async readClient(): Promise<void> {
    const client = this.client();
    const latest = client && (await this.#clients.readClientPay(client).catch(() => client));
    if (latest !== client) this.start(latest);
  }

  /** Sells the service to the client, and asks first if a colleague has just done so. `send` gets more fields to send. */
  sell(
    write: Omit<Write, 'send' | 'questionIn'>,
    send: (more: ServerRecord) => Observable<Reply>,
  ): Promise<ServerRecord | null> {
    return this.#writes.runWrite({
      ...write,
      send: (answers) => {
        // Under the same key the service would take it for the same sale.
        if (answers['is_again']) this.#key.set(newKey());
        return send({ sale_key: this.#key(), ...answers });
      },
      questionIn: ({ just_sold }) =>
        just_sold
          ? {
              message: markup`${just_sold}. Sell it again?`,
              yes: 'Sell again',
              no: 'Cancel',
              yesFields: { is_again: 1 },
            }
          : null,
    });
  }

  /** Opens the payment of what was sold, if it is to be paid at once. */
  async pay(notes?: string, warning = ''): Promise<void> {
    if (!this.isMakePayment()) return;
    const _payment = new PaymentModel({
      client: this.client(),
      type_id: null,
      category_id: '',
      date: toDateTime(),
      amount: this.cost(),
      notes,
    });
    await this.#modal.openModal(PaymentModal, { _payment, allowSelectClient: false, warning });
  }
}
