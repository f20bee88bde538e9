import { Injectable, type Type, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import type { ModalInputs } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { type BuyItem, type ClientPayResult, isNoClientCard } from './client-pay';
import { DebitContracts } from './debitsuccess/debit-contracts.service';
import type { ContractClient } from './debitsuccess/debitsuccess-contract.component';
import { GatewaySettingRequests } from './gateway-requests';
import { LazyForms } from './lazy-forms.service';
import {
  type FormInputs,
  type FormName,
  type FormResult,
  PROVIDER_FORMS,
  type Payer,
} from './provider-forms';

const STORE_ONLY = 'You can enter payment details only for purchases in online store';

/** Requests to the payment providers, and their forms. */
@Injectable({ providedIn: 'root' })
export class PaymentGatewayService extends GatewaySettingRequests {
  readonly #contracts = inject(DebitContracts);
  readonly #forms = inject(LazyForms);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #guard = new Guard();

  /** Opens a provider's form for any client. Resolves to undefined if nothing was stored. */
  async openForm<N extends FormName>(name: N, inputs: FormInputs<N>): Promise<FormResult<N>> {
    const { load }: { readonly load: () => Promise<Type<object>> } = PROVIDER_FORMS[name];
    return (await this.#forms.open(load, inputs as ModalInputs<object>)) as FormResult<N>;
  }

  /** Offers to email the client the contract of a new direct debit, if there is one. */
  openDebitContract(client: ContractClient): Promise<void> {
    return this.#contracts.offer(client);
  }

  /**
   * Makes sure that the signed-in client has a payment method, and asks for one if necessary. Resolves to undefined if the
   * client doesn't add one:
   *
   *     if (await this.#gateway.openClientPay()) await this.#book();
   *
   * Pass `buyItem` for a purchase in the store. Some providers' forms buy it themselves: after `purchased` don't buy it
   * again. With `isPaysmart`, Paysmart's form collects the payment.
   */
  async openClientPay(buyItem?: BuyItem, isPaysmart = false): Promise<ClientPayResult | undefined> {
    return this.#guard.run(() => this.#askForMethod(buyItem, isPaysmart));
  }

  async #askForMethod(
    buyItem: BuyItem | undefined,
    isPaysmart: boolean,
  ): Promise<ClientPayResult | undefined> {
    const { id, first, last } = this.#state.globalState.user();
    const data = await this.#loader.duringVisit(() =>
      isPaysmart ? this.#paysmart(buyItem) : this.#methods(),
    );
    if (!data) return 'stored';
    // Paysmart's form also needs a purchase.
    const isStoreOnly =
      data['is_disabled_debitsuccess_gateway_for_non_store'] || data['gateway_name'] === Gateway.PAYSMART;
    if (isStoreOnly && !buyItem) {
      this.#toast.danger(STORE_ONLY);
      return undefined;
    }
    const payer = { clientId: id ?? '', first: first ?? '', last: last ?? '', data, buyItem };
    const result = await this.#openFor(payer);
    if (!result) return undefined;
    return result === 'purchased' ? result : 'stored';
  }

  async #openFor(payer: Payer): Promise<ClientPayResult | string | undefined> {
    const name = payer.data['gateway_name'] as FormName;
    const { inputs } = PROVIDER_FORMS[name];
    return this.openForm(name, await this.#loader.duringVisit(async () => inputs(payer, this)));
  }

  /** Returns the gateway's data for the form, or null if the client already has a payment method. */
  async #methods(): Promise<ServerRecord | null> {
    const { paymethod_data } = payloadOf<ServerRecord>(await lastValueFrom(this.getClientPaymethods()));
    const data = (paymethod_data ?? {}) as ServerRecord;
    return isNoClientCard(data) ? data : null;
  }

  async #paysmart(buyItem?: BuyItem): Promise<ServerRecord | null> {
    const reply = await lastValueFrom(this.getClientPaysmartStoreMembership(buyItem?.id ?? ''));
    const { clientpay_data, success } = payloadOf<ServerRecord>(reply);
    return clientpay_data ? null : { ...(success as ServerRecord), gateway_name: Gateway.PAYSMART };
  }
}
