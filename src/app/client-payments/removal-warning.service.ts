/*
 * Chooses the text shown before a payment method is removed, depending on whether the client's
 * other method can take over. The other method is looked up only if the business uses Stripe and
 * GoCardless together; otherwise the general warning is given.
 */
import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { LoaderService } from '@core/feedback/loader.service';
import { StateService } from '@core/state/state.service';
import { METHOD_REMOVAL_WARNING } from '@app/gateways/method-removal-warning';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { hasCards } from '@app/gateways/stripe/stored-cards';

/** Says what ends if a client's last card at Stripe, or their bank account at GoCardless, is removed. */
@Injectable({ providedIn: 'root' })
export class RemovalWarning {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);

  /** `hint` says what to do instead if only the card or account changes. */
  async warningFor(clientId: string, method: 'card' | 'bank account', hint: string): Promise<string> {
    // The question is about the method that remains: removing a card looks for a bank account, and
    // the other way round.
    const other = method === 'card' ? 'bank account' : 'card';
    return (await this.#has(other, clientId))
      ? `Recurring payments will be taken from the stored ${other}.`
      : `${METHOD_REMOVAL_WARNING} ${hint}`;
  }

  async #has(method: 'card' | 'bank account', clientId: string): Promise<boolean> {
    // With any other gateway setting the answer is false without a request, so the warning and the
    // hint are returned.
    if (this.#state.globalState.user().payment_gateway !== Gateway.STRIPE_GOCARDLESS) return false;
    // Taken off the service and called without it as `this`, so both must remain functions that
    // work unbound, such as arrow function fields.
    const { getClientStripe, getClientGoCardless } = this.#gateways;
    const load = method === 'card' ? getClientStripe : getClientGoCardless;
    // `lastValueFrom` rejects if the request fails or ends without a value. That error reaches the
    // caller of `warningFor`, which then has no text to ask with.
    const data = await this.#loader.duringVisit(async () =>
      payloadOf<ServerRecord>(await lastValueFrom(load(clientId))),
    );
    return method === 'card' ? hasCards(data) : Boolean(data['gocardless_info']);
  }
}
