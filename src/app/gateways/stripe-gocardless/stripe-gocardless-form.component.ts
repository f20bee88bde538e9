/*
 * Combines the card form and the bank account form in one modal with one save button. The
 * `provider` signal decides which form is visible, what the title says and which form is saved.
 * Both forms are rendered the whole time and one is merely hidden, so entries survive a switch
 * between them. The modal closes with the provider's key once its form reports that the payment
 * method was stored.
 */
import { Component, computed, input, linkedSignal, viewChild } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { GocardlessSetting } from '../client-gateway-settings';
import { PaymentGatewayGocardlessControlsComponent } from '../gocardless/gocardless-controls.component';
import { PaymentGatewayStripeControlsComponent } from '../stripe/stripe-controls.component';

const { STRIPE, GOCARDLESS } = Gateway;
type Provider = typeof STRIPE | typeof GOCARDLESS;

/** Adds a card or a bank account, for businesses that accept both. */
@Component({
  selector: 'app-payment-gateway-stripe-gocardless-form-component',
  imports: [
    ModalFrameComponent,
    PaymentGatewayGocardlessControlsComponent,
    PaymentGatewayStripeControlsComponent,
    SaveFooterComponent,
    SegmentComponent,
  ],
  template: `
    <app-modal-frame #frame [title]="title()">
      @if (!type()) {
        <app-segment
          slot="below"
          [options]="providers"
          [(chosen)]="provider"
          (chosenChange)="frame.scrollToTop()"
        />
      }
      <app-payment-gateway-stripe-controls-component
        [hidden]="!isCard()"
        [clientId]="clientId()"
        [publicKey]="stripeSetting().stripe_publishable_key ?? ''"
      />
      <app-payment-gateway-gocardless-controls-component
        [hidden]="isCard()"
        [clientId]="clientId()"
        [settings]="gocardlessSetting()"
      />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class PaymentGatewayStripeGocardlessFormComponent {
  /** Closes with the provider that stored the payment method. */
  readonly handle = injectModal<Provider>();

  readonly clientId = input.required<string>();
  readonly stripeSetting = input<{ readonly stripe_publishable_key?: string }>({});
  readonly gocardlessSetting = input<GocardlessSetting>({});
  /** Shows only this provider, without a choice. */
  readonly type = input<Provider>();

  protected readonly providers = [
    { key: STRIPE, title: 'Stripe' },
    { key: GOCARDLESS, title: 'GoCardless' },
  ] as const;
  /**
   * Starts with the given `type`, or with Stripe if there is none, and the segment can then
   * overwrite it. It is reset whenever `type` changes. A value of null counts as a bank account,
   * because `isCard` tests for Stripe alone.
   */
  protected readonly provider = linkedSignal<Provider | null>(() => this.type() ?? STRIPE);
  protected readonly isCard = computed(() => this.provider() === STRIPE);
  protected readonly title = computed(() =>
    this.isCard() ? 'Add Card (Stripe)' : 'Add Bank Account (Gocardless)',
  );
  protected readonly card = viewChild.required(PaymentGatewayStripeControlsComponent);
  protected readonly account = viewChild.required(PaymentGatewayGocardlessControlsComponent);

  protected readonly save = async (): Promise<void> => {
    // Read before waiting, so the modal reports the provider that was saved even if the user
    // switches the segment in the meantime.
    const provider = this.isCard() ? STRIPE : GOCARDLESS;
    const isStored = await (this.isCard() ? this.card().onSave() : this.account().onSubmit());
    // If nothing was stored, the modal stays open with the entries, so that the user can correct
    // them and save again.
    if (isStored) await this.handle.dismiss(provider);
  };
}
