import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { documentTextOutline, swapHorizontalOutline, trashOutline } from 'ionicons/icons';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { PagedList } from '@core/data/paged-list';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { openExternal } from '@core/device/open-external';
import { AlertService } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { StorageService } from '@core/session/storage.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { gocardlessSetting } from '@app/gateways/client-gateway-settings';
import { PaymentGatewayGocardlessControlsComponent } from '@app/gateways/gocardless/gocardless-controls.component';
import { GocardlessNoticesComponent } from '@app/gateways/gocardless/gocardless-notices.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';

addIcons({ documentTextOutline, swapHorizontalOutline, trashOutline });

/** The bank account and the mandate that a client has given, for the business and for the client. */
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
      [list]="list()"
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
      @if (!isClientApp) {
        <button type="button" class="action-row danger" (click)="remove()">
          <ion-icon name="trash-outline" />Remove Bank Account
        </button>
      }
      <app-gocardless-notices guarantee="The Direct Debit Guarantee" [settings]="mandate()" />
    </app-list-frame>
    @if (isAllowAddPayment() && !isClientApp && list().isLoaded() && !list().isEmpty()) {
      <div class="foot">
        <button type="button" class="main-button" (click)="addPayment.emit()">New payment</button>
      </div>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PaymentGatewayGocardlessClientSettingsComponent {
  readonly #alert = inject(AlertService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #writes = inject(WriteService);
  protected readonly isClientApp = inject(StorageService).isClientApp();

  /** Loads what the provider says of the client; empty when there is no mandate. */
  readonly list = input.required<PagedList<ServerRecord>>();
  /** What it has loaded, also without a mandate. */
  readonly settings = input.required<ServerRecord>();
  readonly clientId = input.required<string>();
  readonly clientFirst = input('');
  readonly clientLast = input('');
  readonly isAllowAddPayment = input(false);
  readonly addPayment = output<void>();

  protected readonly mandate = computed(() => gocardlessSetting(this.settings()));
  readonly #name = computed(() => `${this.clientFirst()} ${this.clientLast()}`.trim());

  protected async add(isAdd = true): Promise<void> {
    const inputs = { clientId: this.clientId(), settings: this.mandate(), isAdd };
    if (await this.#gateways.openForm(Gateway.GOCARDLESS, inputs)) await this.list().reload();
  }

  protected async replace(): Promise<void> {
    const message = markup`Are you sure you want to remove the current mandate and create a new mandate for ${this.#name()}?`;
    if ((await this.#alert.ask({ message })) === 'yes') await this.add(false);
  }

  protected async remove(): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Confirm removal',
        message: markup`Are you sure you want to remove the stored Bank Account info for ${this.#name()}?<br/>Any recurring payments will also be cancelled.`,
      },
      send: () => this.#gateways.deleteGocardlessCard(this.clientId()),
      ok: 'Gocardless has been removed successfully',
      refused: 'Unable to remove Gocardless',
    });
    if (removed) await this.list().reload();
  }

  protected async view(): Promise<void> {
    const found = await this.#writes.runWrite({
      send: () => this.#gateways.getGoCardlessMandate(this.clientId()),
      refused: 'Some errors occurred, please try again',
    });
    if (found) openExternal(String(found['success']));
  }
}
