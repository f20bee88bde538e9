/*
 * Shows a bank account in a popup and answers 'confirmed' only if the user agrees. The opener
 * passes in the settings, the account and perhaps the bank's name, from which the lines and flags
 * for the template are computed. Nothing is stored here: the opener waits for the answer and does
 * the saving.
 */
import { Component, computed, inject, input } from '@angular/core';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { now } from '@core/records/clock';
import { format } from '@core/records/days';
import { StateService } from '@core/state/state.service';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import type { GocardlessSetting } from '../client-gateway-settings';
import { type GocardlessAccount, isBecs, confirmationLines } from './gocardless-account';

const { EURO_ZONE } = PaymentGatewayConstants.GOCARDLESS_SCHEME;

/** Asks the user to confirm a bank account and the terms of its mandate. */
@Component({
  selector: 'app-payment-method-gocardless-confirmation-component',
  imports: [PlainDirective, PopupFrameComponent],
  templateUrl: './gocardless-confirmation.component.html',
  styles: `
    .facts {
      padding: 6px 12px;
      margin-bottom: 12px;
      border: var(--hairline) solid var(--line);
      border-radius: 12px;
    }

    /* A number that is too long for its row moves to the next line. */
    .facts > div {
      flex-wrap: wrap;
      gap: 0 16px;
    }

    dd {
      margin-left: auto;
    }

    p {
      margin: 10px 0;
    }
  `,
})
export class PaymentMethodGocardlessConfirmationComponent {
  readonly handle = injectModal<'confirmed'>();
  /**
   * Read once when the popup is created, so a later change of the user isn't followed.
   */
  readonly #user = inject(StateService).globalState.user();

  readonly settings = input.required<GocardlessSetting>();
  readonly card = input.required<GocardlessAccount>();
  readonly bankName = input<string>();

  /** The business that the client authorises, even if staff enter the account. */
  protected readonly business = computed(() => this.settings().business_name ?? this.#user.business_name);
  /**
   * Set once when the popup is created, so the date shown doesn't change while it is open.
   */
  readonly #date = format('dd MMMM, yyyy', now());
  /**
   * The scheme decides which lines follow the date, name and email. If it has a line for the bank,
   * that line stays even without a bank name.
   */
  protected readonly lines = computed(() =>
    confirmationLines(this.settings().scheme, this.card(), this.#date, this.bankName()),
  );
  /**
   * At most one of this flag and the next is true, and for the UK both are false.
   */
  protected readonly isEuropean = computed(() => this.settings().scheme === EURO_ZONE);
  protected readonly isBecs = computed(() => isBecs(this.settings().scheme));
  /**
   * Close passes no value, which the account form takes as a refusal.
   */
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Close', act: () => this.handle.dismiss() },
    { text: 'Confirm', act: () => this.handle.dismiss('confirmed'), isMain: true },
  ];
}
