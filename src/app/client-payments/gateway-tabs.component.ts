import { Component, computed, inject, input, output } from '@angular/core';
import type { PagedList } from '@core/data/paged-list';
import type { ClientModel } from '@core/people/client.model';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { seesMoney } from '@app/clients/client-rights';
import { PaymentActions } from '@app/finances/payment-actions.service';
import { TransactionListComponent } from '@app/finances/transaction-list/transaction-list.component';
import type { TransactionModel } from '@app/finances/transaction.model';

export type GatewayTab = 'settings' | 'payments';

/** The tabs of a client's page at a payment provider, with what was taken from them; what they have stored stands inside. */
@Component({
  selector: 'app-gateway-tabs',
  imports: [SegmentComponent, TransactionListComponent],
  template: `
    @if (client().force_clientpay_type) {
      <app-segment
        [isSwitch]="true"
        [options]="tabs()"
        [chosen]="tab()"
        (chosenChange)="open.emit($event ?? 'settings')"
      />
    }
    @if (tab() === 'payments') {
      <app-transaction-list
        [list]="payments()"
        [client]="client()"
        [text]="'No ' + method() + ' payments found'"
        [onlyPayments]="true"
        [viewOnly]="!seesMoney"
        [addable]="isAllowAddPayment"
        [showStatus]="true"
        [isHideReceipt]="true"
        (update)="update.emit()"
      />
    } @else {
      <ng-content />
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    app-segment {
      border-bottom: var(--hairline) solid var(--line);
    }
  `,
})
export class GatewayTabsComponent {
  protected readonly seesMoney = seesMoney();
  protected readonly isAllowAddPayment = inject(PaymentActions).isAllowed;

  readonly client = input.required<ClientModel>();
  readonly method = input.required<'card' | 'bank'>();
  readonly tab = input.required<GatewayTab>();
  readonly payments = input.required<PagedList<TransactionModel>>();
  readonly open = output<GatewayTab>();
  /** A payment was added, changed or removed. */
  readonly update = output<void>();

  protected readonly tabs = computed(() => [
    { key: 'settings' as const, title: 'Settings' },
    { key: 'payments' as const, title: this.method() === 'card' ? 'Card payments' : 'Bank payments' },
  ]);
}
