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
import { type BuyItem, type WayToPay, isNoClientCard } from './client-pay';
import { DebitContracts } from './debitsuccess/debit-contracts.service';
import type { ContractClient } from './debitsuccess/debitsuccess-contract.component';
import { GatewaySettingRequests } from './gateway-requests';
import { LateForms } from './late-forms.service';
import {
  type FormInputs,
  type FormName,
  type FormResult,
  PROVIDER_FORMS,
  type Payer,
} from './provider-forms';

const STORE_ONLY = 'You can enter payment details only for purchases in online store';

/** The way to everything that the payment providers know. */
@Injectable({ providedIn: 'root' })
export class PaymentGatewayService extends GatewaySettingRequests {
  readonly #contracts = inject(DebitContracts);
  readonly #forms = inject(LateForms);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #asking = new Guard();

  /** Opens a provider's form, for any client: resolves to nothing unless something was stored there. */
  async openForm<N extends FormName>(name: N, inputs: FormInputs<N>): Promise<FormResult<N>> {
    const { load }: { readonly load: () => Promise<Type<object>> } = PROVIDER_FORMS[name];
    return (await this.#forms.open(load, inputs as ModalInputs<object>)) as FormResult<N>;
  }

  /** After a direct debit was set up: offers to send the client its contract, if there is one. */
  openDebitContract(client: ContractClient): Promise<void> {
    return this.#contracts.offer(client);
  }

  /**
   * Sees to it that the signed-in client has a way to pay, and asks for one if need be. Resolves to nothing when the client
   * gives none:
   *
   *     if (await this.#gateway.openClientPay()) await this.#book();
   *
   * The store says what is being bought. Some providers' forms buy it themselves: after `purchased` don't buy it again.
   * With `isPaysmart` that provider's form takes the payment.
   */
  async openClientPay(buyItem?: BuyItem, isPaysmart = false): Promise<WayToPay | undefined> {
    return this.#asking.run(() => this.#askForWayToPay(buyItem, isPaysmart));
  }

  async #askForWayToPay(buyItem: BuyItem | undefined, isPaysmart: boolean): Promise<WayToPay | undefined> {
    const { id, first, last } = this.#state.globalState.user();
    const data = await this.#loader.duringVisit(() =>
      isPaysmart ? this.#paysmart(buyItem) : this.#methods(),
    );
    if (!data) return 'stored';
    // Paysmart's form is one of a purchase, too.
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

  async #openFor(payer: Payer): Promise<WayToPay | string | undefined> {
    const name = payer.data['gateway_name'] as FormName;
    const { inputs } = PROVIDER_FORMS[name];
    return this.openForm(name, await this.#loader.duringVisit(async () => inputs(payer, this)));
  }

  /** What the client's gateway says about ways to pay; nothing when the client has one there. */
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
