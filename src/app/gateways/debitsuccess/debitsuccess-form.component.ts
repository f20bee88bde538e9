import { Component, computed, inject, input, linkedSignal, viewChild } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { ClientService } from '@core/people/client.service';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { DebitsuccessForm } from '../client-gateway-settings';
import type { BuyItem, MembershipToPay, ClientPayResult } from '../client-pay';
import { bankLayoutOf } from '../entry/bank-details';
import { METHOD_TABS, type MethodType, newPayMethod } from '../entry/pay-method';
import { DebitContracts } from './debit-contracts.service';
import { PaymentGatewayDebitsuccessControlsComponent } from './debitsuccess-controls.component';

const CREATE = 'Create recurring payment';

/**
 * Adds or replaces a client's card or bank account. Also sets up the payments of `membership`, and buys `buyItem` if it
 * has a start date.
 */
@Component({
  selector: 'app-payment-gateway-debitsuccess-form-component',
  imports: [
    ModalFrameComponent,
    PaymentGatewayDebitsuccessControlsComponent,
    SaveFooterComponent,
    SegmentComponent,
  ],
  template: `
    <app-modal-frame [title]="title()">
      <app-segment
        slot="below"
        [options]="tabs"
        [(chosen)]="entry.type"
        (chosenChange)="controls().errors.clear(); frame().scrollToTop()"
      />
      <app-payment-gateway-debitsuccess-controls-component
        [clientId]="clientId()"
        [settings]="settings()"
        [isAdd]="isAdd()"
        [membership]="membership()"
        [buyItem]="buyItem()"
        [(method)]="method"
      />
      <app-save-footer slot="foot" [text]="membership() ? create : 'Save'" [save]="save" />
    </app-modal-frame>
  `,
})
export class PaymentGatewayDebitsuccessFormComponent {
  readonly handle = injectModal<ClientPayResult>();
  readonly #clients = inject(ClientService);
  readonly #contracts = inject(DebitContracts);
  readonly #layout = bankLayoutOf(inject(StateService).globalState.user().country_id);

  readonly clientId = input.required<string>();
  readonly settings = input.required<DebitsuccessForm>();
  readonly isAdd = input(true);
  /** The payment method selected first. */
  readonly type = input<MethodType | ''>('');
  readonly membership = input<MembershipToPay>();
  readonly buyItem = input<BuyItem>();

  protected readonly create = CREATE;
  protected readonly title = computed(() =>
    this.membership() ? CREATE : `${this.isAdd() ? 'Add' : 'Edit'} payment method`,
  );
  protected readonly tabs = METHOD_TABS;
  protected readonly method = linkedSignal(() => newPayMethod(this.#layout, this.type()));
  protected readonly entry = fields(this.method);
  protected readonly controls = viewChild.required(PaymentGatewayDebitsuccessControlsComponent);
  protected readonly frame = viewChild.required(ModalFrameComponent);

  protected readonly save = async (): Promise<void> => {
    const hasContract = this.controls().hasContract();
    const done = await this.controls().onSave();
    if (!done) return;
    await this.handle.dismiss(done);
    if (hasContract) void this.#offerContract();
  };

  async #offerContract(): Promise<void> {
    const client = await this.#clients.getByIdAsync(this.clientId()).catch(() => undefined);
    if (client) await this.#contracts.offer(client);
  }
}
