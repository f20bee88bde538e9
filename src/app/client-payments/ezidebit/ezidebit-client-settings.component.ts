import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline, swapHorizontalOutline, trashOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { StorageService } from '@core/session/storage.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ezidebitForm } from '@app/gateways/client-gateway-settings';
import type { MethodType } from '@app/gateways/entry/pay-method';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaymentGatewayDeleteDebitComponent } from '../delete-debit/delete-debit.component';
import type { MethodHost } from '../method-host';
import { PaymentCardComponent } from '../payment-card.component';
import { storedMethod } from '../stored-method';

addIcons({ createOutline, swapHorizontalOutline, trashOutline });

/** The card or bank account that a client has stored with Ezidebit, for the business and for the client. */
@Component({
  selector: 'app-payment-gateway-ezidebit-client-settings-component',
  imports: [IonIcon, ListFrameComponent, PaymentCardComponent, PlainDirective],
  templateUrl: './ezidebit-client-settings.component.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PaymentGatewayEzidebitClientSettingsComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);
  protected readonly isClientApp = inject(StorageService).isClientApp();

  readonly host = input.required<MethodHost>();

  protected readonly method = computed(() => storedMethod(this.host().settings()));
  protected readonly settings = computed(() => ezidebitForm(this.host().settings()));
  /** What the client has, or had until now: the form begins with the same. */
  readonly #type = linkedSignal<{ readonly id: string; readonly type?: MethodType }, MethodType | ''>({
    source: () => ({ id: this.host().client().id, type: this.method()?.type }),
    computation: ({ id, type }, before) => type ?? (before?.source.id === id ? before.value : ''),
  });
  protected readonly fees = computed(() => {
    const { creditCardFees, debitFees } = this.settings();
    return this.#type() === Gateway.CREDIT_CARD ? creditCardFees : debitFees;
  });

  protected async edit(): Promise<void> {
    const { id, first, last } = this.host().client();
    const stored = await this.#gateways.openForm(Gateway.EZIDEBIT, {
      clientId: id,
      clientFirst: first ?? '',
      clientLast: last ?? '',
      settings: this.settings(),
      isAdd: !this.method(),
      type: this.#type(),
    });
    if (stored) await this.host().stored.reload();
  }

  protected async remove(): Promise<void> {
    const { id } = this.host().client();
    if (!(await this.#modal.openModal(PaymentGatewayDeleteDebitComponent, {}, 'modal-popup'))) return;
    const removed = await this.#writes.runWrite({
      send: () => this.#gateways.deleteClientEzidebit(id),
      ok: 'Ezidebit has been removed successfully',
      refused: 'Unable to remove Ezidebit',
    });
    if (removed) await this.host().stored.reload();
  }
}
