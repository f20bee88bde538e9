/*
 * Loads the signed-in client's payment method as a single record and gives it to the gateway cards
 * in two forms. `#load` asks one gateway, or two when Stripe and GoCardless are combined, and
 * makes sure that `gateway_name` names the card to show. The record goes into the shared
 * `ownMethods` slice, so each instance reads the same row. `settings` exposes that row whether or
 * not it holds a payment method, while `stored` lists it just if `hasStored` finds one. Nothing is
 * loaded until the owner enters or reloads `stored`.
 */
import { type Signal, computed, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { PagedList } from '@core/data/paged-list';
import { payloadOf, successOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { StateService } from '@core/state/state.service';
import { debitsuccessMethod } from '@app/client-payments/debitsuccess/debitsuccess-record';
import type { MethodHost } from '@app/client-payments/method-host';
import { paysmartRecord } from '@app/client-payments/paysmart/paysmart-record';
import { storedMethod } from '@app/client-payments/stored-method';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { hasCards } from '@app/gateways/stripe/stored-cards';
import { ownMethods } from '../client-finances.state';

/** By gateway, whether the client has a payment method there. */
const STORED = new Map<unknown, (data: ServerRecord) => boolean>([
  [Gateway.STRIPE, hasCards],
  [Gateway.GOCARDLESS, ({ gocardless_info }) => Boolean(gocardless_info)],
  [Gateway.EZIDEBIT, (data) => storedMethod(data) !== null],
  [Gateway.DEBITSUCCESS, (data) => debitsuccessMethod(data, true) !== null],
  [Gateway.PAYSMART, (data) => paysmartRecord(data).method !== null],
]);

/**
 * A gateway without an entry in `STORED` counts as having nothing stored. That includes
 * `STRIPE_GOCARDLESS`, which `#load` leaves in place just when the client has neither a card nor a
 * mandate.
 */
export const hasStored = (data: ServerRecord): boolean => STORED.get(data['gateway_name'])?.(data) ?? false;

/**
 * The signed-in client's payment method, for the cards of the gateways. `gateway_name` in `settings` says which
 * gateway's card to show. Create it in a field initializer, as it injects services.
 */
export class OwnMethod implements MethodHost {
  readonly #business = inject(BusinessService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #state = inject(StateService);

  readonly client = computed(() => {
    const { id, email, first, last } = this.#state.globalState.user();
    return new ClientModel({ id, email, first, last });
  });
  readonly clientName = computed(() => this.client().shownName);
  readonly isAllowAddPayment = false;
  /**
   * Empty until the first load, so `gateway_name` is undefined then and readers must allow for
   * that.
   */
  readonly settings: Signal<ServerRecord> = computed(() => this.#slice().items()[0] ?? {});
  readonly stored = new PagedList<ServerRecord>({
    load: async () => [await this.#load()],
    arrange: (rows) => rows.filter(hasStored),
    // The arrow function delays the read: `#slice` is initialized further down, and reading it
    // directly here would fail.
    slice: () => this.#slice(),
    isQuiet: true,
    idOf: ({ gateway_name }) => gateway_name,
  });

  readonly #slice = () => this.#state.of(ownMethods);

  /** With `isRecurring`, includes recurring payments that Debitsuccess collects. */
  constructor(private readonly isRecurring = false) {}

  /**
   * In the first two branches `gateway_name` comes after the spread, so it replaces a name sent in
   * the reply. Paysmart is checked first and wins even with `isRecurring`.
   */
  async #load(): Promise<ServerRecord> {
    const { id } = this.client();
    if (this.#business.isIncludePaysmart())
      return {
        ...successOf(await lastValueFrom(this.#gateways.getClientPaysmart(id))),
        gateway_name: Gateway.PAYSMART,
      };
    if (this.isRecurring)
      return {
        ...successOf(await lastValueFrom(this.#gateways.getClientDebitsuccess(id))),
        gateway_name: Gateway.DEBITSUCCESS,
      };
    const reply = payloadOf<ServerRecord>(await lastValueFrom(this.#gateways.getClientPaymethods()));
    const data = (reply['paymethod_data'] ?? {}) as ServerRecord;
    const { gateway_name } = data;
    const isOneOfTwo = gateway_name === Gateway.STRIPE_GOCARDLESS;
    // A stored card settles the choice: the combined gateway becomes `STRIPE`, and GoCardless
    // isn't asked.
    if (isOneOfTwo && hasCards(data)) return { ...data, gateway_name: Gateway.STRIPE };
    // Other gateways need no second request. What is left below is GoCardless alone, or the
    // combined gateway without a card.
    if (!isOneOfTwo && gateway_name !== Gateway.GOCARDLESS) return data;
    const mandate = payloadOf<ServerRecord>(await lastValueFrom(this.#gateways.getClientGoCardless(id)));
    // Clients without a card or mandate can choose either. The form needs the settings of both gateways.
    return isOneOfTwo && !mandate['gocardless_info']
      ? { ...data, mandate }
      : { ...mandate, gateway_name: Gateway.GOCARDLESS };
  }
}
