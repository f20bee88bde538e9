/*
 * Holds what is entered in the Paysmart form, checks it and sends it. The inputs seed writable
 * signals for the payment method, term and extra fields, and `#details` gathers these with the
 * inputs into one object. `findErrors` and `toSave` both read that object, so the values checked
 * are the values sent. `onSave` is the way in from outside: it stops if a check fails, and
 * otherwise runs the write and tells the caller whether an item was bought or a method was stored.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { warningOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { RepeatTypes } from '@core/constants/repeat-types';
import { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { fields } from '@core/records/fields';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { periodsOf } from '@core/ui/recurring-term/recurring-term';
import { RecurringTermComponent, type TermPart } from '@core/ui/recurring-term/recurring-term.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { PaysmartForm } from '../client-gateway-settings';
import { type BuyItem, type ClientPayResult, isOneOff } from '../client-pay';
import { BankEntryComponent } from '../entry/bank-entry.component';
import { CardEntryComponent } from '../entry/card-entry.component';
import { toInputFields } from '../entry/extra-fields';
import { ExtraFieldsComponent } from '../entry/extra-fields.component';
import { METHOD_TABS, type MethodType, isCard, newPayMethod } from '../entry/pay-method';
import { GatewayRequests } from '../gateway-requests';
import { TermComponent } from '../terms/term.component';
import { findErrors, toSave, toTerm } from './paysmart-details';

addIcons({ warningOutline });

const { WEEKLY_NUM_TYPE, FORTNIGHT_NUM_TYPE, MONTHLY_NUM_TYPE } = RepeatTypes;
const MOBILE_MASK = '0000 000 000';
/** The first fees only apply to cards. */
const CARD_FEES = 2;

/** The fields that Paysmart needs to collect payments from a client: payment method, terms, address and consent. */
@Component({
  selector: 'app-payment-gateway-paysmart-controls-component',
  imports: [
    BankEntryComponent,
    CardEntryComponent,
    ExtraFieldsComponent,
    FORM,
    IonIcon,
    RecurringTermComponent,
    RetryComponent,
    TermComponent,
  ],
  templateUrl: './paysmart-controls.component.html',
  styles: `
    .warning {
      margin: 14px var(--side);
    }
  `,
})
export class PaymentGatewayPaysmartControlsComponent {
  readonly #gateway = inject(GatewayRequests);
  readonly #loader = inject(LoaderService);
  readonly #writes = inject(WriteService);

  readonly clientId = input.required<string>();
  readonly settings = input.required<PaysmartForm>();
  readonly isAdd = input(true);
  readonly isMethodOnly = input(false);
  /** The payment method selected first. */
  readonly type = input<MethodType | ''>('');
  readonly buyItem = input<BuyItem>();
  protected readonly isOnce = computed(() => isOneOff(this.buyItem()));

  protected readonly methods = METHOD_TABS;
  protected readonly mobileMask = MOBILE_MASK;
  protected readonly periods = periodsOf(WEEKLY_NUM_TYPE, FORTNIGHT_NUM_TYPE, MONTHLY_NUM_TYPE);

  /**
   * Writable but derived: edits stay until `type` changes, which then replaces the whole method,
   * including what has been typed.
   */
  protected readonly method = linkedSignal(() => newPayMethod('bsb', this.type()));
  protected readonly entry = fields(this.method);
  protected readonly isCard = computed(() => isCard(this.method()));
  protected readonly paymentName = signal('');
  /**
   * Starts from the terms of the item, if there is one. A different `buyItem` discards the entered
   * term.
   */
  protected readonly term = linkedSignal(() => toTerm(this.buyItem()));
  /**
   * An item sets its own term and amount, so the client can't edit these. The start date is locked
   * only if the item brings one: with `startDate` '' the result is ['term', 'amount'], and
   * `toSave` then takes the date from the form.
   */
  protected readonly locked = computed<readonly TermPart[]>(() => {
    const item = this.buyItem();
    if (!item) return [];
    return item.startDate ? ['startDate', 'term', 'amount'] : ['term', 'amount'];
  });
  protected readonly extraFields = linkedSignal(() =>
    toInputFields(this.settings().extraFields, MOBILE_MASK),
  );
  protected readonly accepted = signal<ReadonlySet<string>>(new Set());

  protected readonly adminFees = new Choices('fees', async () =>
    rowsOf<string>(await lastValueFrom(this.#gateway.getPaysmartAdminFee())),
  );
  /**
   * The order of `settings().fees` matters, because bank accounts skip the first two by position.
   * With fees [1, 2, 3] a card shows '1', '2' and '3', but a bank account just '3'. The loaded
   * admin fees come before them for both.
   */
  protected readonly fees = computed(() => [
    ...this.adminFees.rows(),
    ...this.settings()
      .fees.slice(this.isCard() ? 0 : CARD_FEES)
      .map(String),
  ]);

  readonly #details = computed(() => ({
    clientId: this.clientId(),
    paymentName: this.paymentName(),
    term: this.term(),
    method: this.method(),
    extraFields: this.extraFields(),
    isAdd: this.isAdd(),
    isMethodOnly: this.isMethodOnly(),
    buyItem: this.buyItem(),
  }));
  /**
   * Consent counts once the key of each term is in `accepted`. If the settings contain no terms,
   * `every` is true and no consent is asked for.
   */
  protected readonly errors = new FieldErrors(() =>
    findErrors(
      this.#details(),
      this.settings().terms.every(({ key }) => this.accepted().has(key)),
    ),
  );

  constructor() {
    // A constructor can't await, so the load runs on its own and `fees` picks up the rows when
    // they arrive.
    void this.#loader.during(this.adminFees.load);
  }

  protected accept(key: string, isAccepted: boolean): void {
    // Signals compare by reference, so this must return a new set; changing the current one in
    // place would not update `errors`. The key is removed first and added again if accepted: from
    // {a, b}, `accept('a', false)` gives {b}.
    this.accepted.update(
      (keys) => new Set([...keys].filter((other) => other !== key).concat(isAccepted ? key : [])),
    );
  }

  /** Resolves to undefined if nothing was saved. */
  async onSave(): Promise<ClientPayResult | undefined> {
    // This must come before `toSave`, which states the client's consent in the request whatever
    // was accepted.
    if (!this.errors.check()) return undefined;
    const details = toSave(this.#details());
    // `toSave` adds this key only for an item with an id, so an item without one is reported as
    // 'stored', not 'purchased'.
    const isPurchase = 'store_membership_id' in details;
    const saved = await this.#writes.runWrite({
      adds: isPurchase ? 'purchase' : this.isMethodOnly() ? undefined : 'recurring payment',
      // Passed as a function, so the request is created only when the write service calls it.
      send: () => this.#gateway.savePaysmartRecurringPayment(details),
      rule: 'result',
      ok: 'Paysmart payment details have been saved',
    });
    return saved ? (isPurchase ? 'purchased' : 'stored') : undefined;
  }
}
