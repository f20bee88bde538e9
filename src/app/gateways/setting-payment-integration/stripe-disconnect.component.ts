/*
 * Asks for confirmation before a Stripe account is disconnected, without disconnecting anything
 * itself. The tick box writes the `isSure` signal and the computed answers read it, so the danger
 * answer is enabled while the box is ticked and disabled again when it is cleared. The decision
 * reaches the opener only as the modal's result.
 */
import { Component, computed, signal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { DISCONNECT_WARNING } from '../method-removal-warning';

/** Disconnecting Stripe can't be undone, so the user has to tick a box first. */
@Component({
  selector: 'app-payment-gateway-stripe-disconect-popup',
  imports: [PopupFrameComponent],
  template: `
    <app-popup-frame title="Disconnect Stripe account" [answers]="answers()">
      <p class="form-note">
        Are you sure you want to disconnect Stripe account?<br /><b>Warning:</b> all client cards will be
        deleted. {{ removalWarning }}
      </p>
      <label class="tick-row">
        <input #box type="checkbox" [checked]="isSure()" (change)="isSure.set(box.checked)" />
        <span>Please check to disconnect Stripe account and delete all Stripe related data forever.</span>
      </label>
    </app-popup-frame>
  `,
})
export class StripeDisconnectComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();
  protected readonly removalWarning = DISCONNECT_WARNING;
  protected readonly isSure = signal(false);
  protected readonly answers = computed<readonly PopupAnswer[]>(() => [
    { text: 'Close', act: () => this.handle.dismiss() },
    {
      text: 'Disconnect Stripe',
      // Only this answer passes a result. `Close` dismisses without one, so the opener can tell
      // the two apart by looking for `isConfirm`.
      act: () => this.handle.dismiss({ dismissed: true, isConfirm: true }),
      isDanger: true,
      isDisabled: !this.isSure(),
    },
  ]);

  constructor() {
    closeWithPage(this.handle);
  }
}
