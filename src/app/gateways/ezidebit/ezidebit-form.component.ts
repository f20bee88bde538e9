import { Component, inject, input, linkedSignal, viewChild } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { EzidebitForm } from '../client-gateway-settings';
import { bankLayoutOf } from '../entry/bank-details';
import { METHOD_TABS, type MethodType, newPayMethod } from '../entry/pay-method';
import { PaymentGatewayEzidebitControlsComponent } from './ezidebit-controls.component';

/** Adds or replaces a client's card or bank account. */
@Component({
  selector: 'app-payment-gateway-ezidebit-form-component',
  imports: [
    ModalFrameComponent,
    PaymentGatewayEzidebitControlsComponent,
    SaveFooterComponent,
    SegmentComponent,
  ],
  template: `
    <app-modal-frame [title]="(isAdd() ? 'Add' : 'Edit') + ' payment method'">
      <app-segment
        slot="below"
        [options]="tabs"
        [(chosen)]="entry.type"
        (chosenChange)="controls().errors.clear(); frame().scrollToTop()"
      />
      <app-payment-gateway-ezidebit-controls-component
        [clientId]="clientId()"
        [clientFirst]="clientFirst()"
        [clientLast]="clientLast()"
        [isAdd]="isAdd()"
        [settings]="settings()"
        [(method)]="method"
      />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class PaymentGatewayEzidebitFormComponent {
  readonly handle = injectModal<'stored'>();
  readonly #layout = bankLayoutOf(inject(StateService).globalState.user().country_id);

  readonly clientId = input.required<string>();
  readonly clientFirst = input('');
  readonly clientLast = input('');
  readonly settings = input.required<EzidebitForm>();
  readonly isAdd = input(true);
  /** The payment method selected first. */
  readonly type = input<MethodType | ''>('');

  protected readonly tabs = METHOD_TABS;
  protected readonly method = linkedSignal(() => newPayMethod(this.#layout, this.type()));
  protected readonly entry = fields(this.method);
  protected readonly controls = viewChild.required(PaymentGatewayEzidebitControlsComponent);
  protected readonly frame = viewChild.required(ModalFrameComponent);

  protected readonly save = async (): Promise<void> => {
    if (await this.controls().onSave()) await this.handle.dismiss('stored');
  };
}
