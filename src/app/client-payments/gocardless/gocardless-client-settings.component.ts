/*
 * Shows the mandate that the host page has loaded and lets the user add, replace, view or remove
 * it. The host owns the data: the mandate is derived from its settings, and after a successful
 * change the component reloads the host's `stored` list instead of editing anything itself. Adding
 * and replacing share one form, while removing and viewing send their request through the write
 * service.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { documentTextOutline, swapHorizontalOutline, trashOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { WriteService } from '@core/data/write.service';
import { PageBrowser } from '@core/device/page-browser';
import { AlertService } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { StorageService } from '@core/session/storage.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { gocardlessSetting } from '@app/gateways/client-gateway-settings';
import { PaymentGatewayGocardlessControlsComponent } from '@app/gateways/gocardless/gocardless-controls.component';
import { GocardlessNoticesComponent } from '@app/gateways/gocardless/gocardless-notices.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import type { MethodHost } from '../method-host';
import { RemovalWarning } from '../removal-warning.service';

// Makes the icons available by name: `documentTextOutline` is what the template calls
// `document-text-outline`. An icon used in the template but not registered here or elsewhere would
// not be drawn.
addIcons({ documentTextOutline, swapHorizontalOutline, trashOutline });

/** A client's bank account and mandate at GoCardless, for the business and for the client. */
@Component({
  selector: 'app-payment-gateway-gocardless-client-settings-component',
  imports: [
    GocardlessNoticesComponent,
    IonIcon,
    ListFrameComponent,
    PaymentGatewayGocardlessControlsComponent,
  ],
  template: `
    <app-list-frame
      [list]="host().stored"
      skeleton="facts"
      picture="assets/icon/client_transactions_empty.svg"
      text="No bank account details stored yet"
      action="Add Bank Account"
      [hasButton]="false"
      (add)="add()"
    >
      <app-payment-gateway-gocardless-controls-component [settings]="mandate()" [isOnlyView]="true" />
      <button type="button" class="action-row" (click)="view()">
        <ion-icon name="document-text-outline" />View mandate
      </button>
      <button type="button" class="action-row" (click)="replace()">
        <ion-icon name="swap-horizontal-outline" />Replace Bank Account
      </button>
      @if (!isClientApp && host().isAllowAddPayment) {
        <button type="button" class="action-row danger" (click)="remove()">
          <ion-icon name="trash-outline" />Remove Bank Account
        </button>
      }
      <app-gocardless-notices guarantee="The Direct Debit Guarantee" [settings]="mandate()" />
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PaymentGatewayGocardlessClientSettingsComponent {
  readonly #alert = inject(AlertService);
  readonly #browser = inject(PageBrowser);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #warning = inject(RemovalWarning);
  readonly #writes = inject(WriteService);
  /**
   * Read once, when the component is created. It is a plain value and not a signal, so the Remove
   * button would not follow a later change.
   */
  protected readonly isClientApp = inject(StorageService).isClientApp();

  readonly host = input.required<MethodHost>();

  /**
   * Follows the host's settings, so the displayed mandate and the values given to the form change
   * together after a reload.
   */
  protected readonly mandate = computed(() => gocardlessSetting(this.host().settings()));

  /**
   * `isAdd` is false when an existing account is replaced. If the form returns a falsy result, the
   * list is not reloaded and stays as it is.
   */
  protected async add(isAdd = true): Promise<void> {
    const inputs = { clientId: this.host().client().id, settings: this.mandate(), isAdd };
    if (await this.#gateways.openForm(Gateway.GOCARDLESS, inputs)) await this.host().stored.reload();
  }

  protected async replace(): Promise<void> {
    const message = markup`Are you sure you want to remove the current mandate and create a new mandate for ${this.host().clientName()}?`;
    // Only the answer "yes" goes on. No request is sent here, so the current mandate is untouched
    // by the confirmation alone; the form does the rest.
    if ((await this.#alert.ask({ message })) === 'yes') await this.add(false);
  }

  protected async remove(): Promise<void> {
    const hint = 'If only the account changes, replace it instead.';
    // Must be awaited before the question is asked, because its text is part of the message. It
    // depends on whether the client also has a card that can take over the recurring payments.
    const effect = await this.#warning.warningFor(this.host().client().id, 'bank account', hint);
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Confirm removal',
        message: markup`Are you sure you want to remove the stored Bank Account info for ${this.host().clientName()}?<br/>${effect}`,
      },
      send: () => this.#gateways.deleteGocardlessCard(this.host().client().id),
      ok: 'Gocardless has been removed successfully',
      refused: 'Unable to remove Gocardless',
    });
    // Without a confirmed and successful removal, neither the host nor the list is touched.
    if (!removed) return;
    // The host may leave this method out, in which case the step is skipped and only the list is
    // reloaded.
    this.host().markCollectedChanged?.();
    await this.host().stored.reload();
  }

  protected async view(): Promise<void> {
    // Called before the first await, while the click is still being handled, since browsers may
    // block a window opened later. Both outcomes below complete it, with either `show` or
    // `giveUp`, and a new branch has to do the same.
    this.#browser.prepare();
    const found = await this.#writes.runWrite({
      send: () => this.#gateways.getGoCardlessMandate(this.host().client().id),
      refused: 'Some errors occurred, please try again',
    });
    if (found) await this.#browser.show(String(found['success']), { header: 'Mandate', page: 'the mandate' });
    else this.#browser.giveUp();
  }
}
