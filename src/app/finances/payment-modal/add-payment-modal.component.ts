/*
 * Shows a payment form and a charge form in one modal, and saves the one on the active tab. The
 * signal with the visible tabs drives the rest: which forms exist, which is active, the title, and
 * which forms are asked about unsaved input. After a save, tabs without unsaved input drop out as
 * long as another still has some, and the modal closes once none is left. The last saved change is
 * kept until then, so that whoever opened the modal still receives it.
 */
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
type Tab = (typeof SEGMENTS)[number]['key'];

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
    <app-modal-frame [title]="title()" [back]="leave" [mayLeave]="mayLeave">
      @if (tabs().length > 1) {
        <app-segment slot="below" [options]="tabs()" [(chosen)]="active" />
      }
      @if (has('payment')) {
        <app-payment-form
          [hidden]="active() !== 'payment'"
          [source]="payment()"
          [(client)]="sharedClient"
          [allowSelectClient]="allowSelectClient()"
          [submit]="saveTab"
        />
      }
      @if (has('charge')) {
        <app-charge-form
          [hidden]="active() !== 'charge'"
          [source]="charge()"
          [(client)]="sharedClient"
          [allowSelectClient]="allowSelectClient()"
          [submit]="saveTab"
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

  readonly #mayPay = inject(PaymentActions).isAllowed;
  /** If the other tab has unsaved input, a saved tab disappears, so that it can't be saved twice. */
  protected readonly tabs = linkedSignal(() => {
    // The two conditions exclude each other, so at least one tab remains. Without the right to
    // take payments, the charge tab is shown even if onlyPayment is set.
    const isHidden = { payment: !this.#mayPay, charge: this.#mayPay && this.onlyPayment() };
    return SEGMENTS.filter(({ key }) => !isHidden[key]);
  });
  /**
   * Goes back to the first tab whenever the tabs change, so it can't point to one that has been
   * dropped.
   */
  protected readonly active = linkedSignal<Tab | null>(() => this.tabs()[0]?.key ?? null);
  /**
   * Both forms write to this signal, so a client chosen on one tab also appears on the other. The
   * input itself stays unchanged.
   */
  protected readonly sharedClient = linkedSignal(() => this.client());
  protected readonly paymentForm = viewChild(PaymentFormComponent);
  protected readonly chargeForm = viewChild(ChargeFormComponent);
  /**
   * Outlives the save itself: if the user saves a payment and then abandons the charge, leaving
   * still reports the payment.
   */
  readonly #saved = signal<MoneyChange | undefined>(undefined);

  protected title(): string {
    const [first, second] = this.tabs();
    // With both tabs or none, the title is general. A single tab gives its own title, such as "New
    // charge".
    return second || !first ? 'New transaction' : first.title;
  }

  protected has(tab: Tab): boolean {
    return this.tabs().some(({ key }) => key === tab);
  }

  protected readonly leave = (): Promise<unknown> => this.handle.dismiss(this.#saved(), this.#saved()?.role);

  protected readonly mayLeave = (): Promise<boolean> => {
    // Hidden forms are included too, as input on the inactive tab would be lost as well. The
    // callback can bring a tab to the front.
    const forms = this.#forms().map(({ tab, form }) => [tab.key, form.edited] as const);
    return mayLeaveTabs(forms, (tab) => this.active.set(tab));
  };

  /** After saving, continues with the other tab if it has unsaved input. */
  protected readonly save = async (): Promise<void> => {
    // The order matters: the unsaved tabs are looked up after the save has finished. A refused
    // save returns false and leaves the modal open.
    if ((await this.saveTab()) && !this.#unsavedTabs().length) await this.leave();
  };

  protected readonly saveTab = async (): Promise<boolean> => {
    const change = await this.#forms()
      .find(({ tab }) => tab.key === this.active())
      ?.form.save();
    if (!change) return false;
    this.#saved.set(change);
    const unsaved = this.#unsavedTabs();
    // Setting the tabs also resets the active tab. If a payment is saved while the charge has
    // input, just the charge tab stays and becomes active.
    if (unsaved.length) this.tabs.set(unsaved);
    return true;
  };

  #unsavedTabs() {
    return this.#forms()
      .filter(({ form }) => form.edited.hasUnsavedInput())
      .map(({ tab }) => tab);
  }

  #forms() {
    const forms = { payment: this.paymentForm(), charge: this.chargeForm() };
    // A form is undefined until its tab has been rendered, so such a tab is skipped.
    return this.tabs().flatMap((tab) => {
      const form = forms[tab.key];
      return form ? [{ tab, form }] : [];
    });
  }
}
