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

/**
 * Adds a promo code, the discounted price and immediate payment to the form of an item that is sold to a
 * client.
 */
export class ServiceSale {
  readonly #business = inject(BusinessService);
  readonly #clients = inject(ClientService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);
  protected readonly mayPay = this.#business.trainerAllowed(
    TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION,
  );

  /** Null while the catalogue itself is being edited. */
  readonly client = signal<ClientModel | null>(null);
  /** Identifies the sale, so that repeating a request whose reply was lost doesn't sell twice. */
  readonly #key = signal('');
  readonly #soldId = signal<string | undefined>(undefined);
  readonly discountId = signal('');
  /** The business's codes that this item accepts. */
  readonly codes: Signal<readonly PromoCodeModel[]>;
  readonly hasCodes = computed(() => this.codes().length > 0);
  readonly code: Signal<PromoCodeModel | undefined>;
  /** The price after the discount, rounded to the cent. */
  readonly cost: Signal<number>;

  /** `acceptedIds` are the item's promo codes, `promoCodes` all codes for its type. */
  constructor(
    price: Signal<unknown>,
    acceptedIds: Signal<readonly string[]>,
    promoCodes: Signal<readonly PromoCodeModel[]>,
  ) {
    this.codes = computed(() => promoCodes().filter(({ id }) => id && acceptedIds().includes(id)));
    this.code = computed(() => this.codes().find(({ id }) => id === this.discountId()));
    this.cost = computed(() => percentOff(parseTypedNumber(price()) ?? 0, this.code()?.discount ?? 0));
  }

  readonly canPay = computed(() => this.mayPay && this.cost() > 0);
  /**
   * Whether to pay immediately. If the price drops to 0, this is switched off, and stays off until the user
   * switches it on again.
   */
  readonly isMakePayment = linkedSignal<boolean, boolean>({
    source: this.canPay,
    computation: (canPay, before) => canPay && (before?.value ?? false),
  });
  /**
   * Adds the price to the message about the sale if it isn't paid now. The client may have paid ahead. A top-up isn't charged.
   */
  unpaidText(isTopUp = false): string {
    if (!(this.cost() > 0) || this.isMakePayment()) return '';
    const cost = this.#price.transform(this.cost());
    return isTopUp
      ? `. Once paid, ${cost} will be added to the client's balance`
      : `. ${cost} charged to the client's balance`;
  }
  readonly storedMethod = computed(() => {
    const client = this.client();
    const method =
      client && !this.#business.isIncludePaysmart() && this.#business.getMethodTypeByClient(client);
    return method ? `(use stored ${method})` : '';
  });

  /**
   * Call this after setting the record. Paying immediately is the default for clients with a stored payment
   * method.
   */
  start(client: ClientModel | null): void {
    this.client.set(client);
    this.#key.set(newKey());
    this.discountId.set('');
    this.isMakePayment.set(this.canPay() && Boolean(client?.force_clientpay_type));
  }

  /**
   * Await this before the user fills in the form, as its defaults depend on the client's latest payment
   * method.
   */
  async readClient(): Promise<void> {
    const client = this.client();
    const latest = client && (await this.#clients.readClientPay(client).catch(() => client));
    if (latest !== client) this.start(latest);
  }

  /**
   * Sells the item to the client, and asks first if a colleague has just sold it to them. `send` receives
   * additional fields for the request.
   */
  async sell(
    write: Omit<Write, 'send' | 'questionIn'>,
    send: (more: ServerRecord) => Observable<Reply>,
  ): Promise<ServerRecord | null> {
    const sold = await this.#writes.runWrite({
      ...write,
      send: (answers) => {
        // With the same key, the service would treat it as the same sale.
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
    this.#soldId.set(sold?.['sold_id'] as string | undefined);
    return sold;
  }

  /** Opens the payment form for the sale, if it is to be paid immediately. */
  async pay(notes?: string, warning = ''): Promise<void> {
    if (!this.isMakePayment()) return;
    const _payment = new PaymentModel({
      client: this.client(),
      type_id: null,
      category_id: '',
      date: toDateTime(),
      amount: this.cost(),
      notes,
      sold_id: this.#soldId(),
    });
    await this.#modal.openModal(PaymentModal, { _payment, allowSelectClient: false, warning });
  }
}
