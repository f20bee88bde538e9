/*
 * Turns the host's raw settings into a Paysmart record for the template and runs the actions that
 * set up, suspend and resume the payment. Setting up goes through a form, suspending through a
 * modal and resuming through a confirmed request. Each of them ends in the same step after
 * success, which tells the host and reloads its list, so the new state comes from the server.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { cardOutline, pauseCircleOutline, playCircleOutline, swapHorizontalOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { paysmartForm } from '@app/gateways/client-gateway-settings';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import type { MethodHost } from '../method-host';
import { PaymentCardComponent } from '../payment-card.component';
import { ClientsPaysmartSuspensionComponent } from './clients-paysmart-suspension.component';
import { paysmartRecord } from './paysmart-record';

addIcons({ cardOutline, pauseCircleOutline, playCircleOutline, swapHorizontalOutline });

/** A client's recurring payment at Paysmart, which the business can set up, suspend and resume. */
@Component({
  selector: 'app-clients-paysmart-integration-component',
  imports: [IonIcon, ListFrameComponent, PaymentCardComponent, SafePipe],
  templateUrl: './clients-paysmart-integration.component.html',
  styles: `
    :host {
      display: contents;
    }

    dd {
      font-weight: 700;
    }

    /* Each payment begins with its name. */
    .first:not(:first-child) {
      padding-top: 12px;
      margin-top: 8px;
      border-top: var(--hairline) solid var(--line);
    }
  `,
})
export class ClientsPaysmartIntegrationComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  readonly host = input.required<MethodHost>();
  /** Whether it is on the client's own pages, where nothing can be changed. */
  readonly isClientRecurring = input(false);

  protected readonly record = computed(() => paysmartRecord(this.host().settings()));
  /**
   * Both conditions must hold. On the client's own pages the result is false even if the host
   * allows adding payments.
   */
  protected readonly isAllowed = computed(() => !this.isClientRecurring() && this.host().isAllowAddPayment);

  /**
   * The shared end of every successful change. The host is told before the reload starts, and a
   * host without `markCollectedChanged` skips that part.
   */
  async #changed(): Promise<void> {
    this.host().markCollectedChanged?.();
    await this.host().stored.reload();
  }

  /**
   * With `isMethodOnly` true, only the card or account is entered and no contract follows.
   * Otherwise the form covers the recurring payment too, and the debit contract opens afterwards.
   */
  protected async setUp(isMethodOnly = false): Promise<void> {
    // Kept from before the first await, so that the form and the contract concern the same client
    // even if the host's signal changes meanwhile.
    const client = this.host().client();
    const stored = await this.#gateways.openForm(Gateway.PAYSMART, {
      clientId: client.id,
      settings: paysmartForm(this.host().settings()),
      isAdd: !this.record().method,
      isMethodOnly,
    });
    if (!stored) return;
    // Awaited before the contract opens, so the page behind it has already been reloaded.
    await this.#changed();
    if (!isMethodOnly) await this.#gateways.openDebitContract(client);
  }

  protected async suspend(): Promise<void> {
    const clientId = this.host().client().id;
    // The modal passes an object when it has created a suspension. A falsy result, with nothing
    // created, causes no reload.
    if (await this.#modal.openModal(ClientsPaysmartSuspensionComponent, { clientId })) await this.#changed();
  }

  protected async resume(): Promise<void> {
    const { id } = this.host().client();
    const resumed = await this.#writes.runWrite({
      ask: {
        header: 'Resume Recurring payment',
        message: 'Are you sure you want to resume recurring payment?',
      },
      send: () => this.#gateways.deletePaysmartSuspension(id),
      rule: 'result',
      ok: 'Suspension has been removed',
    });
    // A declined question or a failed request gives a falsy result, and the page keeps showing the
    // suspension.
    if (resumed) await this.#changed();
  }
}
