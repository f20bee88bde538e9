/*
 * Tells the trainer that no payment provider is connected and, if their permissions include the
 * settings, offers a button to the integration settings.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BusinessService } from '@core/people/business.service';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { NavService } from '@core/utilities/nav.service';

/** Shown in a client's finances while the business has no payment provider. */
@Component({
  selector: 'app-clients-payment-integration',
  imports: [EmptyStateComponent, IonContent],
  template: `
    <ion-content>
      <app-empty-state
        picture="assets/icon/client_transactions_empty.svg"
        text="No payment provider connected"
      >
        @if (maySetUp) {
          <button type="button" class="main-button" (click)="openSettings()">
            Explore payment integrations
          </button>
        }
      </app-empty-state>
    </ion-content>
  `,
  styles: `
    button {
      margin-top: 24px;
    }
  `,
})
export default class ClientPaymentIntegrationPage {
  readonly #nav = inject(NavService);

  /**
   * Read once when the page is created, so a permission that changes later doesn't show or hide
   * the button on an open page. Without the permission only the text remains.
   */
  protected readonly maySetUp = inject(BusinessService).trainerAllowed(TrainerConstants.SETTINGS_PERMISSION);

  protected openSettings(): void {
    void this.#nav.navigateForward('/setting-payment-integration');
  }
}
