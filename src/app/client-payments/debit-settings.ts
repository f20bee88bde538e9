import { Directive, type Signal, inject, input, linkedSignal } from '@angular/core';
import { type Write, WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { StorageService } from '@core/session/storage.service';
import type { MethodType } from '@app/gateways/entry/pay-method';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaymentGatewayDeleteDebitComponent } from './delete-debit/delete-debit.component';
import type { MethodHost } from './method-host';

/** Base for the single payment method that a client has at a direct debit provider. */
@Directive()
export abstract class DebitSettings {
  protected readonly gateways = inject(PaymentGatewayService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);
  protected readonly isClientApp = inject(StorageService).isClientApp();

  readonly host = input.required<MethodHost>();
  protected abstract readonly method: Signal<{ readonly type: MethodType } | null>;

  /** The type of the payment method, or of the one that was just removed. The form starts with it. */
  protected readonly type = linkedSignal<
    { readonly id: string; readonly type?: MethodType },
    MethodType | ''
  >({
    source: () => ({ id: this.host().client().id, type: this.method()?.type }),
    computation: ({ id, type }, before) => type ?? (before?.source.id === id ? before.value : ''),
  });

  protected async removeMethod(write: Pick<Write, 'send' | 'ok' | 'refused'>): Promise<void> {
    if (!(await this.#modal.openModal(PaymentGatewayDeleteDebitComponent, {}, 'modal-popup'))) return;
    if (await this.#writes.runWrite(write)) await this.host().stored.reload();
  }
}
