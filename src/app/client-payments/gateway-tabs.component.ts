/*
 * Lays out a client's page for a provider as tabs and shows the part that belongs to the chosen
 * one. The page passed in holds the state, such as the open tab, the payments and the stored
 * method, and clicks call its methods, so nothing is kept here. Any tab other than payments and
 * recurring shows the content placed inside this component. The buttons below it appear only once
 * a stored method has been loaded and the page allows new payments. The strip of tabs itself
 * depends on the client's `force_clientpay_type`.
 */
import { Component, computed, inject, input } from '@angular/core';
import { BusinessService } from '@core/people/business.service';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { canSeeFinances } from '@app/clients/client-rights';
import { TransactionListComponent } from '@app/finances/transaction-list/transaction-list.component';
import type { ClientGatewayPage, GatewayTab } from './client-gateway-page';
import { ClientsRecurringCardPaymentsComponent } from './recurring/clients-recurring-card-payments.component';

/** The tabs of a client's page for a payment provider. The payment method goes inside. */
@Component({
  selector: 'app-gateway-tabs',
  imports: [ClientsRecurringCardPaymentsComponent, SegmentComponent, TransactionListComponent],
  template: `
    @let host = page();
    @if (host.client().force_clientpay_type) {
      <div class="tab-strip">
        <app-segment
          [isSwitch]="true"
          [options]="tabs()"
          [chosen]="host.tab()"
          (chosenChange)="host.openTab($event ?? 'settings')"
        />
      </div>
    }
    @if (host.tab() === 'payments') {
      <app-transaction-list
        [list]="host.payments"
        [client]="host.client()"
        [text]="'No ' + host.method + ' payments found'"
        [onlyPayments]="true"
        [viewOnly]="isViewOnly"
        [addable]="host.isAllowAddPayment"
        [showStatus]="true"
        [isHideReceipt]="true"
        (update)="host.onMoneyChange()"
      />
    } @else if (host.tab() === 'recurring') {
      <app-clients-recurring-card-payments-component [page]="host" />
    } @else {
      <ng-content />
      @if (host.hasNewPayment && host.isAllowAddPayment && host.stored.isLoaded() && !host.stored.isEmpty()) {
        <div class="foot">
          @if (host.hasRecurring) {
            <button type="button" class="quiet-button" (click)="host.openRecurring()">
              New recurring payment
            </button>
          }
          <button type="button" class="main-button" (click)="host.addPayment()">New payment</button>
        </div>
      }
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    /* Tabs of equal width would squeeze the long words on a phone. */
    @media (width < 480px) {
      .tab-strip {
        --part-width: auto;
      }
    }
  `,
})
export class GatewayTabsComponent {
  /** Debitsuccess payments can only be changed at Debitsuccess. */
  protected readonly isViewOnly = !canSeeFinances() || inject(BusinessService).isIncludeDebitSuccess();
  /**
   * The whole page object is passed rather than separate inputs, because the template both reads
   * its signals and calls its actions. Being required, it can't be read while this component is
   * being constructed, so `tabs` reads it lazily.
   */
  readonly page = input.required<ClientGatewayPage>();

  /**
   * Settings come first and payments second, with recurring payments added only if the page
   * supports them. A page with the method "card" and no recurring payments gets two tabs, the
   * second called "Card payments". The `as const` keeps the key a literal, which in the
   * conditional array could widen to a plain string and no longer fit `GatewayTab`.
   */
  protected readonly tabs = computed((): readonly { key: GatewayTab; title: string }[] => {
    const { hasRecurring, method, settingsTitle } = this.page();
    return [
      { key: 'settings', title: settingsTitle },
      { key: 'payments', title: method === 'card' ? 'Card payments' : 'Bank payments' },
      ...(hasRecurring ? [{ key: 'recurring' as const, title: 'Recurring payments' }] : []),
    ];
  });
}
