/*
 * Loads a form's class behind the loader, opens it in a modal and passes on the modal's result. A
 * failed load gives undefined, so callers can't tell it from a form that closed without a result.
 */
import { Injectable, type Type, inject } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { type ModalInputs, type ModalResult, ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';

/** Opens forms whose code is loaded on demand, and shows an error if that fails. */
@Injectable({ providedIn: 'root' })
export class LazyForms {
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);

  async open<C extends object>(
    load: () => Promise<Type<C>>,
    inputs: ModalInputs<C>,
  ): Promise<ModalResult<C> | undefined> {
    // Only a failed load is caught here. An error while opening the modal still reaches the
    // caller.
    const form = await this.#loader.during(load).catch(() => null);
    if (form) return this.#modal.openModal(form, inputs);
    this.#toast.danger(MessageConstants.SERVER_ERROR_MESSAGE);
    return undefined;
  }
}
