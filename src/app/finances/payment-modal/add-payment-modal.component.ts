import { Component, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { mayLeaveTabs } from '@core/page/leave-tabs';
import { toDateTime } from '@core/records/days';
import type { ClientModel } from '@core/people/client.model';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { MoneyChange } from '../money-change';
import { PaymentActions } from '../payment-actions.service';
import { PaymentModel } from '../payment.model';
import { TransactionModel } from '../transaction.model';
import { ChargeFormComponent } from './charge-form.component';
import { PaymentFormComponent } from './payment-form.component';

const SEGMENTS = [
  { key: 'payment', title: 'New payment' },
  { key: 'charge', title: 'New charge' },
] as const;

/** Adds a payment or a charge, each on its own tab. Both tabs share the client. */
@Component({
  selector: 'app-add-payment-modal',
  imports: [
    ChargeFormComponent,
    ModalFrameComponent,
    PaymentFormComponent,
    SaveFooterComponent,
    SegmentComponent,
  ],
  template: `
    <app-modal-frame [title]="title()" [mayLeave]="mayLeave">
      @if (mayPay && !onlyPayment()) {
        <app-segment slot="below" [options]="segments" [(chosen)]="active" />
      }
      @if (mayPay) {
        <app-payment-form
          [hidden]="active() !== 'payment'"
          [source]="payment()"
          [(client)]="sharedClient"
          [allowSelectClient]="allowSelectClient()"
          [submit]="save"
        />
      }
      @if (!onlyPayment() || !mayPay) {
        <app-charge-form
          [hidden]="active() !== 'charge'"
          [source]="charge()"
          [(client)]="sharedClient"
          [allowSelectClient]="allowSelectClient()"
          [submit]="save"
        />
      }
      <app-save-footer
        slot="foot"
        [disabled]="active() === 'payment' && !paymentForm()?.types.isLoaded()"
        [save]="save"
      />
    </app-modal-frame>
  `,
  styles: `
    [hidden] {
      display: none;
    }
  `,
})
export class AddPaymentModal {
  readonly handle = injectModal<MoneyChange>();

  /** The initial values of a new payment. */
  readonly payment = input(new PaymentModel({ date: toDateTime() }));
  readonly charge = input(new TransactionModel({ date: toDateTime() }));
  /** The client on both tabs, if already known. */
  readonly client = input<ClientModel | null>(null);
  readonly allowSelectClient = input(false);
  readonly onlyPayment = input(false);

  protected readonly segments = SEGMENTS;
  protected readonly mayPay = inject(PaymentActions).isAllowed;
  protected readonly active = signal<'payment' | 'charge' | null>(this.mayPay ? 'payment' : 'charge');
  protected readonly sharedClient = linkedSignal(() => this.client());
  protected readonly paymentForm = viewChild(PaymentFormComponent);
  protected readonly chargeForm = viewChild(ChargeFormComponent);

  protected title(): string {
    if (!this.mayPay) return 'New charge';
    return this.onlyPayment() ? 'New payment' : 'New transaction';
  }

  protected readonly mayLeave = (): Promise<boolean> => {
    const forms = { payment: this.paymentForm(), charge: this.chargeForm() };
    const tabs = SEGMENTS.flatMap(({ key }) => {
      const typed = forms[key]?.typed;
      return typed ? [[key, typed] as const] : [];
    });
    return mayLeaveTabs(tabs, (tab) => this.active.set(tab));
  };

  protected readonly save = async (): Promise<void> => {
    const form = this.active() === 'payment' ? this.paymentForm() : this.chargeForm();
    const change = await form?.save();
    if (change) await this.handle.dismiss(change, change.role);
  };
}
