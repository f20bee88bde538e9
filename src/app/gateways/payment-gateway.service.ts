import { Injectable, type Type, inject } from '@angular/core';
import { LoaderService } from '@core/feedback/loader.service';
import { type ModalInputs, ModalService } from '@core/feedback/modal.service';
import { GatewaySettingRequests } from './gateway-requests';
import { type FormInputs, type FormName, type FormResult, PROVIDER_FORMS } from './provider-forms';

/** The way to everything that the payment providers know. */
@Injectable({ providedIn: 'root' })
export class PaymentGatewayService extends GatewaySettingRequests {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  /** Opens a provider's form, for any client: resolves to nothing unless something was stored there. */
  async openForm<N extends FormName>(name: N, inputs: FormInputs<N>): Promise<FormResult<N>> {
    const component: Type<object> = await this.#loader.during(PROVIDER_FORMS[name].load);
    return (await this.#modal.openModal(component, inputs as ModalInputs<object>)) as FormResult<N>;
  }
}
