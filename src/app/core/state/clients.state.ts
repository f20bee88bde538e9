/*
 * Holds what the client pages share: the list of clients, the chosen client, and the loaded data
 * of that client in one replaceable object. ClientManagementState keeps that object in a private
 * signal and exposes its parts through getters, so readers reach the current client's data without
 * knowing that it can be swapped. Opening a client goes through `startClient`, which sets the
 * client and puts an empty set of parts in place. The list itself, its tab and its search text lie
 * outside that object and survive the switch.
 */
import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { ClientConstants } from '@core/constants/client.constants';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import type { RecurringPayment } from '@core/people/client-recurring-payment';
import type { ProductModel } from '@app/catalogue/product.model';
import type { ClientNoteModel } from '@app/clients/clients-notes/client-note.model';
import type { EventModel } from '@app/events/event.model';
import type { ClientReport } from '@app/finances/client-report';
import type { TransactionModel } from '@app/finances/transaction.model';
import type { ClientMembershipItemModel } from '@app/packages/membership-cards';
import type { ClientPackageModel } from '@app/packages/client-package.model';
import { BaseState, ListState, createSlice } from './slice';

export class ClientAssessmentsState extends ListState {
  readonly clientSelected = signal<ClientModel | null>(null);
  readonly assessmentSelected = signal<unknown>(null);
}

/**
 * Two separate lists, so that each tab keeps its own rows, page, failure and load time when the
 * user switches between them.
 */
export class ClientEventsState {
  readonly upcoming = new ListState<EventModel>();
  readonly past = new ListState<EventModel>();
  readonly activeTab = signal<'upcoming' | 'past'>('upcoming');
}

export class ClientItemsState<T = unknown> {
  readonly active = new ListState<T>();
  readonly history = new ListState<T>();
  readonly activeTab = signal<'active' | 'history'>('active');
}

export class ClientPaymentMethodState {
  readonly activeTab = signal<string | null>(null);
  readonly payments = new ListState<TransactionModel>();
  readonly recurringPayments = new ListState<RecurringPayment>();
  /** What the gateway says of the client, in a single row. */
  readonly setting = new ListState<ServerRecord>();
  readonly subAccounts = new ListState();

  /** Before another gateway page opens, so that it begins with its first tab and its own data. */
  clearSetting(): void {
    // Null stands for no tab chosen yet, which is also the initial value.
    this.activeTab.set(null);
    this.setting.items.set([]);
    // With the rows gone, this must be false again, or the page would show an empty result instead
    // of placeholders while the new data loads.
    this.setting.isInit.set(false);
    // Zero is the load time of a list that was never filled. The payments, recurring payments and
    // sub-accounts keep their rows and times.
    this.setting.lastestUpdateTime.set(0);
  }
}

export class ClientFinancesState {
  readonly tabs = signal<readonly { readonly key: string; readonly title: string }[]>([]);
  readonly activeTab = signal<string | null>(null);
  readonly isTabChange = signal(false);
  readonly stripeSetting = signal<unknown>(null);
  readonly gocardlessSetting = signal<unknown>(null);
}

export class ClientSummaryState extends BaseState {
  /**
   * Replaces the signal that BaseState has just created, to give the report a narrower type. It
   * starts as an empty object, so readers must expect each value to be absent.
   */
  override readonly report = signal<ClientReport>({});
  readonly activeTab = signal<string | null>(null);
}

/** What belongs to one client only, and is made anew when another client is opened. */
class CurrentClientState {
  readonly summary = new ClientSummaryState();
  readonly form = new BaseState();
  readonly notifications = new BaseState();
  /**
   * Gets one minute instead of the five that BaseState sets by default.
   */
  readonly messaging = createSlice(BaseState, { timeRefresh: AppConstants.TIME_REFRESH_1MINS });
  readonly notes = new ListState<ClientNoteModel>();
  readonly family = new ListState<ClientModel>();
  readonly invoices = new ListState();
  readonly products = new ListState<ProductModel>();
  readonly files = new ListState();
  readonly events = new ClientEventsState();
  readonly memberships = new ClientItemsState<ClientMembershipItemModel>();
  readonly packages = new ClientItemsState<ClientPackageModel>();
  readonly paymentMethod = new ClientPaymentMethodState();
  readonly finances = new ClientFinancesState();
}

export class ClientManagementState extends ListState<ClientModel> {
  /** The status whose clients the list shows, and the search text, which stays between visits. */
  readonly activeTab = signal<string>(ClientConstants.ACTIVE_STATUS);
  readonly searchStr = signal('');
  readonly currentItem = signal<ClientModel | null>(null);
  /**
   * Private, so that the parts are replaced together and only by `startClient`. No part of one
   * client can then be mixed with those of another.
   */
  readonly #current = signal(new CurrentClientState());

  /** Opens another client: nothing of the one before is left to be shown. */
  startClient(client: ClientModel): void {
    this.currentItem.set(client);
    // Code that still holds a part of the earlier object, such as a request under way, goes on
    // writing to that one, which the getters no longer return.
    this.#current.set(new CurrentClientState());
  }

  /**
   * This getter and those below read the signal on each access, so a template or computed value
   * that uses them follows the change of client. A part stored in a field would stay with the
   * earlier one.
   */
  get summary() {
    return this.#current().summary;
  }
  get form() {
    return this.#current().form;
  }
  get notifications() {
    return this.#current().notifications;
  }
  get messaging() {
    return this.#current().messaging;
  }
  get notes() {
    return this.#current().notes;
  }
  get family() {
    return this.#current().family;
  }
  get invoices() {
    return this.#current().invoices;
  }
  get products() {
    return this.#current().products;
  }
  get files() {
    return this.#current().files;
  }
  get events() {
    return this.#current().events;
  }
  get memberships() {
    return this.#current().memberships;
  }
  get packages() {
    return this.#current().packages;
  }
  get paymentMethod() {
    return this.#current().paymentMethod;
  }
  get finances() {
    return this.#current().finances;
  }
}

export class ClientsState {
  readonly assessments = new ClientAssessmentsState();
  readonly management = new ClientManagementState();
}
