/*
 * Shows a client's transactions and, on a second tab, the payments collected by their payment
 * provider. Each tab has its own paged list, and the provider's list is loaded only when its tab
 * is opened. Above the transactions stand money tiles, whose figures come from shared state and
 * whose form depends on a client setting. Entering the page starts the transactions, the
 * provider's name and the settings side by side, and the first page of transactions also starts
 * the totals.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { OneRecord } from '@core/data/one-record';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { BasePage } from '@core/page/base-page';
import { gatewayOf } from '@core/people/client-gateway';
import { ClientModel } from '@core/people/client.model';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { clientSummary } from '@app/finances/finances.state';
import { ClientReportService } from '@app/finances/client-report.service';
import { balanceTiles, reportTiles } from '@app/finances/money-tiles';
import { MoneyTilesComponent } from '@app/finances/money-tiles.component';
import { rowClient } from '@app/finances/row-client';
import { TransactionListComponent } from '@app/finances/transaction-list/transaction-list.component';
import { TransactionModel } from '@app/finances/transaction.model';
import { PAYMENTS_STEP } from '@app/gateways/gateway-requests';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientFinancesService } from '../client-finances.service';
import { toFinances } from '../to-finances';
import { gatewayTransaction } from './gateway-transaction';
import { UserAvatarComponent } from './user-avatar.component';

type Tab = 'other_payments' | 'gateway_payments';

/** The signed-in client's charges and payments, and those payments that the provider collected. */
@Component({
  selector: 'app-past-payments-page',
  imports: [
    MoneyTilesComponent,
    PageHeaderComponent,
    RetryComponent,
    SegmentComponent,
    TransactionListComponent,
    UserAvatarComponent,
  ],
  template: `
    <app-page-header title="Transactions" [back]="back">
      @if (gateway(); as title) {
        <app-segment
          slot="below"
          [options]="[
            { key: 'other_payments', title: 'Transactions' },
            { key: 'gateway_payments', title },
          ]"
          [chosen]="tab()"
          (chosenChange)="openTab($event)"
        />
      }
    </app-page-header>
    @if (tab() === 'gateway_payments') {
      <app-transaction-list
        [list]="gatewayList"
        [client]="client()"
        [text]="'No ' + gateway() + ' payments found'"
        [onlyPayments]="true"
        [viewOnly]="true"
        [addable]="false"
        [showStatus]="true"
      />
    } @else {
      <app-transaction-list [list]="list" [client]="client()" [viewOnly]="true" [addable]="false">
        <app-retry slot="above" [lists]="[report]" />
        <div slot="above" class="sums">
          <app-avatar-component [size]="44" />
          <app-money-tiles class="small" [tiles]="tiles()" />
        </div>
      </app-transaction-list>
    }
  `,
  styles: `
    .sums {
      display: flex;
      align-items: center;
      gap: 6px;
      min-height: 87px;
      padding: 16px var(--side) 8px;
    }
  `,
})
export default class PastPaymentsPage extends BasePage {
  readonly #finances = inject(ClientFinancesService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #reports = inject(ClientReportService);
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);

  protected readonly back = toFinances();
  protected readonly tab = signal<Tab>('other_payments');
  /**
   * Builds a small client from the user's id and names only. Both lists and the totals take the
   * client from here, so they follow a change of user.
   */
  protected readonly client = computed(() => {
    const { id, first, last } = this.#state.globalState.user();
    return new ClientModel({ id, first, last });
  });
  /** If the business uses two providers: the one that has the client's payment method, or "". */
  readonly #storedGateway = signal('');
  /**
   * Prefers the provider found by #nameGateway and falls back to the general name of the user's
   * gateway while none has been found. The template uses the result both as the tab's title and in
   * the text for an empty list.
   */
  protected readonly gateway = computed(() => {
    const { payment_gateway } = this.#state.globalState.user();
    return payment_gateway ? this.#storedGateway() || gatewayOf(payment_gateway).name : '';
  });
  /** Whether the business shows clients the totals of charges and payments. Null until loaded, which hides them. */
  readonly #hasTotals = signal<boolean | null>(null);
  /**
   * Takes the figures from the shared clientSummary state. The page uses its own report record
   * just to start the load and to offer a retry. With the setting unknown there are no tiles, with
   * true the full report, and with false only the balance tiles.
   */
  protected readonly tiles = computed(() => {
    const report = this.#state.of(clientSummary).report();
    const hasTotals = this.#hasTotals();
    if (hasTotals === null) return [];
    return hasTotals ? reportTiles(report) : balanceTiles(report);
  });

  /** Load the totals separately, so that the rows neither wait for them nor fail with them. */
  protected readonly report = new OneRecord('totals', () => this.#reports.load(this.client().id));
  protected readonly list = new PagedList<TransactionModel>({
    load: async ({ page }) => {
      // Only the first page starts the totals, so a reload from the top renews them while
      // scrolling further down doesn't. The promise is deliberately not awaited.
      if (page === 1) void this.report.load();
      const reply = await lastValueFrom(this.#finances.getClientTransactions({ page }));
      const client = this.client();
      // The client is placed after the spread, so it replaces any client field that the row
      // brought along.
      return rowsOf<ServerRecord>(reply).map(
        (row) => new TransactionModel({ ...row, client: rowClient(row, client) }),
      );
    },
    idOf: ({ key }) => key,
    pageSize: PAYMENTS_STEP,
  });
  /**
   * This request continues from a row offset, whereas the transactions above are asked for by page
   * number.
   */
  protected readonly gatewayList = new PagedList<TransactionModel>({
    load: async ({ offset }) => {
      // Read before the request, so the payments are asked for and built with the same client even
      // if the user changes meanwhile.
      const client = this.client();
      const reply = await lastValueFrom(this.#gateways.getPastPayments(client.id, offset));
      return rowsOf<ServerRecord>(reply).map((row) => gatewayTransaction(row, client));
    },
    idOf: ({ key }) => key,
    pageSize: PAYMENTS_STEP,
  });

  async ngOnEnter(): Promise<void> {
    // Start on the transactions again, because only that list is entered below. The provider's
    // list is entered through openTab.
    this.tab.set('other_payments');
    // The last two catch their own failed requests, so neither a missing provider name nor missing
    // settings makes the entry fail.
    await Promise.all([this.list.enter(), this.#nameGateway(), this.#readSettings()]);
  }

  /**
   * The segment may report null, which counts as the transactions tab for both the signal and the
   * list. The tab is set before the wait, so it changes at once and the rows follow.
   */
  protected async openTab(tab: Tab | null): Promise<void> {
    this.tab.set(tab ?? 'other_payments');
    await (tab === 'gateway_payments' ? this.gatewayList : this.list).enter();
  }

  async #readSettings(): Promise<void> {
    // A failure becomes null, which is used below to tell it from a successful read.
    const isRead = await this.#users.getClientSettings().catch(() => null);
    const { hide_charges_payments } = this.#state.globalState.clientSettings();
    // Always ends with true or false, so the tiles appear even if the read failed. For example, a
    // failed read gives false and shows the balance tiles, while a successful one with
    // hide_charges_payments unset gives true and shows the full report.
    this.#hasTotals.set(Boolean(isRead) && !hide_charges_payments);
  }

  async #nameGateway(): Promise<void> {
    // Any other gateway value stands for one provider, so gatewayOf already gives the right name
    // and no request is needed.
    if (this.#state.globalState.user().payment_gateway !== Gateway.STRIPE_GOCARDLESS) return;
    // Until the payment method has loaded, or if that fails, the tab shows both providers' names.
    const method = await lastValueFrom(this.#finances.getPaymentMethods()).catch(() => null);
    if (!method) return;
    // A stored card is checked first, so it decides the name if bank details are present as well.
    // With neither, the tab keeps the general name.
    this.#storedGateway.set(method.card_data ? 'Stripe' : method.bank_account_data ? 'Gocardless' : '');
  }
}
