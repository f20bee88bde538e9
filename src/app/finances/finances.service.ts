import { Injectable, type Signal, inject, linkedSignal } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { clientSummary } from './finances.state';
import { BalanceModel } from './balance.model';
import { PaymentCategoryService } from './payment-category.service';
import { PaymentModel } from './payment.model';
import { PaymentTypeService } from './payment-type.service';
import { type RowOfClient, formerClient } from './row-client';
import { TransactionModel } from './transaction.model';

/** The filter of a finance page. */
export interface FinanceFilter {
  readonly showSearchBar?: boolean;
  readonly selectedClientIds?: readonly string[];
  /** The user has cleared the selection. */
  readonly isClear?: boolean;
}
export type FinanceFilters = Readonly<Record<string, FinanceFilter | undefined>>;

/** The payments, charges and balances of the business's clients. */
@Injectable({ providedIn: 'root' })
export class FinancesService extends BaseDataService {
  readonly #categories = inject(PaymentCategoryService);
  readonly #clients = inject(ClientService);
  readonly #types = inject(PaymentTypeService);
  /** Reset for each session, so that the next one doesn't start with clients selected in this one. */
  readonly #filters = linkedSignal<unknown, FinanceFilters>({
    source: () => this.state.globalState,
    computation: () => ({ balances: { showSearchBar: true } }),
  });

  async getTransactions(params: ServerRecord): Promise<readonly TransactionModel[]> {
    const rows = await this.#withClients(this.hapiGet(TransactionModel.CODE, params));
    return rows.map((row) => new TransactionModel(row));
  }

  /**
   * The latest version of a charge, or the given one if the service only returns the client's latest
   * transactions.
   */
  async getLatestCharge(charge: TransactionModel): Promise<TransactionModel> {
    const { charge_id, client_id } = charge;
    const request = { page: 1, transaction_client_id: [client_id], charge_id };
    const rows = rowsOf<Partial<TransactionModel>>(
      await lastValueFrom(this.hapiGet(TransactionModel.CODE, request)),
    );
    const found = rows.find((row) => row.charge_id === charge_id);
    return found ? new TransactionModel(found) : charge;
  }

  async getBalances(page = 1): Promise<readonly BalanceModel[]> {
    const rows = await this.#withClients(this.hapiGet(BalanceModel.CODE, { page }));
    return rows.map((row) => new BalanceModel(row));
  }

  /** Removed clients who still owe money. They can't be emailed any more. */
  async getFormerDebtors(): Promise<readonly ClientModel[]> {
    const [balances, clients] = await Promise.all([this.getBalances(), this.#clients.getAll()]);
    // A client whom a colleague has just removed is still among them.
    const shownIds = new Set(clients.map(({ id }) => id));
    return balances.flatMap(({ client, owing, is_removed }) =>
      client && owing && is_removed && !shownIds.has(client.id)
        ? [new ClientModel({ ...client, email: '' })]
        : [],
    );
  }

  /** A payment, with its client if the user can see them. */
  async getPayment(id: string): Promise<PaymentModel> {
    const sent = payloadOf<RowOfClient & { readonly type?: string; readonly category_id?: string }>(
      await lastValueFrom(this.hapiGet(PaymentModel.PAYMENT_REQUEST, { id })),
    );
    const [type, categories, client] = await Promise.all([
      this.#types.getByValue(sent.type),
      this.#categories.getAllWithRemoved(),
      this.#clients.getByIdAsync(sent.client_id),
    ]);
    const category = this.#categories.getById(categories, sent.category_id);
    const category_id = sent.category_id || '';
    const about = { type, category_id, category, client: client ?? formerClient(sent) };
    return new PaymentModel({ ...sent, type_id: sent.type, ...about });
  }

  /** With a `payment_key`, a new payment is added only once, even if it is sent again. */
  savePayment(payment: PaymentModel, payment_key?: string, more: ServerRecord = {}): Observable<Reply> {
    const { id, pt_id, client_id, date, amount, category_id, type_id, notes, status, email_receipt } =
      payment;
    return this.hapiSet(PaymentModel.PAYMENT_REQUEST, {
      id,
      pt_id,
      client_id,
      date,
      // Only a payment locked by its provider can lack an amount. The service ignores this value then.
      amount: amount || 0.1,
      category_id,
      type: type_id,
      notes,
      refunded: payment.refunded,
      refunded_amount: payment.refunded_amount || null,
      status,
      email_receipt,
      payment_key,
      ...more,
    });
  }

  /** Refunds the full amount. With `end_sold: 'ask'` it may return an `AfterRefund` instead. */
  refundPayment({ id }: PaymentModel, answers: ServerRecord = {}): Observable<Reply> {
    return this.hapiSet(PaymentModel.REFUND_REQUEST, { payment_id: id, ...answers });
  }

  deletePayment(id: string | undefined): Observable<Reply> {
    return this.hapiDelete(PaymentModel.PAYMENT_REQUEST, id);
  }

  deleteEziPayment(id: string | undefined): Observable<Reply> {
    return this.hapiDelete(PaymentModel.EZIDEBIT_PAYMENT_REQUEST, id);
  }

  saveClientCharge(charge: TransactionModel): Observable<Reply> {
    const { charge_id, client_id, date, amount, description } = charge;
    return this.hapiSet(PaymentModel.CHARGE_REQUEST, {
      charge_id: charge_id ?? undefined,
      client_id,
      created: date,
      charge: amount,
      description: description ?? '',
    });
  }

  deleteClientCharge(id: string | null | undefined): Observable<Reply> {
    return this.hapiDelete(PaymentModel.CHARGE_REQUEST, id);
  }

  /** The filters by tab. They last until the session ends. */
  getFilterData(): Signal<FinanceFilters> {
    return this.#filters.asReadonly();
  }

  setFilterData(tab: string, filter: FinanceFilter = {}): void {
    this.#filters.update((filters) => ({ ...filters, [tab]: filter }));
  }

  /** Call this after a change, so that pages about the open client reload their totals when next shown. */
  markChanged(): void {
    this.state.markStale(this.state.of(clientSummary));
  }

  async #withClients(answer: Observable<Reply>): Promise<readonly object[]> {
    const [reply, allClients] = await Promise.all([lastValueFrom(answer), this.#clients.getAll(true)]);
    const clients = byId(allClients);
    // Add the clients in place: there can be thousands of rows, and nothing else uses them.
    return rowsOf<RowOfClient>(reply).map((row) =>
      Object.assign(row, { client: clients.get(row.client_id) ?? formerClient(row) }),
    );
  }
}

type ClientsById = ReadonlyMap<string | undefined, ClientModel>;

const mapsByList = new WeakMap<readonly ClientModel[], ClientsById>();

/** Maps ids to clients. The map is kept for each list, as the same list is used again and again. */
export function byId(clients: readonly ClientModel[]): ClientsById {
  const found = mapsByList.get(clients) ?? new Map(clients.map((client) => [client.id, client]));
  mapsByList.set(clients, found);
  return found;
}
