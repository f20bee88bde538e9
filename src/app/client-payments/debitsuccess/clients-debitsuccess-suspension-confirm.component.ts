/*
 * Offers two ways to suspend payments that are linked to a membership, and hands the chosen number
 * to whoever opened the popup. It changes nothing itself: `addSuspension` in the integration
 * component acts on the answer.
 */
import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { warningOutline } from 'ionicons/icons';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

addIcons({ warningOutline });

/** Asks whether to suspend only the payments, or the linked membership as well. */
@Component({
  selector: 'app-clients-debitsuccess-suspension-confirm-component',
  imports: [IonIcon, PopupFrameComponent],
  template: `
    <app-popup-frame title="Confirmation">
      <p class="warning">
        <ion-icon name="warning-outline" />
        <span>
          Creating this suspension will leave the linked membership's charges &amp; credits still active
          during the suspended periods. You may prefer to suspend them together...
        </span>
      </p>
      <button type="button" class="quiet-button" (click)="answer(1)">Understood, proceed</button>
      <button type="button" class="quiet-button" (click)="answer(2)">
        Suspend payments together with the membership charges and credits
      </button>
    </app-popup-frame>
  `,
  styles: `
    .quiet-button {
      width: 100%;
      height: auto;
      min-height: 50px;
      padding: 10px 16px;
      margin-top: 10px;
      white-space: normal;
    }
  `,
})
export class ClientsDebitsuccessSuspensionConfirmComponent {
  /**
   * 1 suspends the payments only, and 2 goes to the membership to suspend both. The numbers are
   * compared literally by the opener, so both sides must change together.
   */
  readonly handle = injectModal<{ readonly dismissed: true; readonly confirmation: 1 | 2 }>();

  constructor() {
    // Fields are initialised before the constructor body runs, so `handle` exists here.
    closeWithPage(this.handle);
  }

  protected answer(confirmation: 1 | 2): void {
    // Nothing follows the dismissal, so its promise is deliberately not awaited.
    void this.handle.dismiss({ dismissed: true, confirmation });
  }
}
