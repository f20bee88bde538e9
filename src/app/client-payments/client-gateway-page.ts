import { Directive, computed, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { type Observable, map, tap } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ModalService } from '@core/feedback/modal.service';
import { ClientPage } from '@core/page/client-page';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { markStale } from '@core/state/slice';
import { clientSummary } from '@app/finances/finances.state';
import { PaymentActions } from '@app/finances/payment-actions.service';
import { AddPaymentModal } from '@app/finances/payment-modal/add-payment-modal.component';
import { ClientsPauseRecurringPaymentsComponent } from '@app/finances/recurring/clients-pause-recurring-payments.component';
import { ClientsRecurringPaymentScheduleComponent } from '@app/finances/recurring/clients-recurring-payment-schedule.component';
import {
  type RecurringPayment,
  type SentRecurringPayment,
  toRecurringPayment,
} from '@app/finances/recurring/recurring-payment';
import { RecurringPaymentService } from '@app/finances/recurring/recurring-payment.service';
import { TransactionModel } from '@app/finances/transaction.model';
import { PAYMENTS_STEP } from '@app/gateways/gateway-requests';
import { clientMethod } from '@app/gateways/gateways.state';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { clientMemberships } from '@app/packages/packages.state';
import { clientPayments, clientRecurring } from './client-payments.state';
import type { MethodHost } from './method-host';
import { toPaymentFields } from './payment-fields';

export type GatewayTab = 'settings' | 'payments' | 'recurring';

/**
 * Base of a client's page for a payment provider: the stored payment method, and single and recurring
 * payments. The lists are kept until another client is opened.
 */
@Directive()
export abstract class ClientGatewayPage extends ClientPage implements MethodHost {
  readonly #clients = inject(ClientService);
  readonly #recurring = inject(RecurringPaymentService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavController);
  readonly #gateways = inject(PaymentGatewayService);
  readonly isAllowAddPayment = inject(PaymentActions).isAllowed;

  /** One of `PaymentGatewayConstants`. */
  protected abstract readonly gateway: string;
  /** Where payments are collected from, as shown in titles. */
  readonly method: 'card' | 'bank' = 'card';
  /** The title of the first tab. */
  readonly settingsTitle: string = 'Settings';
  /** Whether recurring payments are managed here instead of by the provider. */
  readonly hasRecurring: boolean = true;
  /** Whether the first tab has a button for a new payment. */
  readonly hasNewPayment: boolean = true;
  /** Loads the provider's data about the client. */
  protected abstract read(gateways: PaymentGatewayService, clientId: string): Observable<ServerRecord>;
  protected abstract hasStored(data: ServerRecord): boolean;
  /** Whether the payment method is a card, for providers that support bank accounts too. */
  protected isCard?(data: ServerRecord): boolean;

  readonly #method = computed(() => this.state.of(clientMethod));
  readonly tab = computed(() => (this.#method().activeTab() ?? 'settings') as GatewayTab);
  readonly settings = computed(() => this.#method().setting.items()[0] ?? {});

  /** A single row, or none for a client without a payment method. */
  readonly stored = new PagedList<ServerRecord>({
    load: () => {
      const client = this.client();
      return this.read(this.#gateways, client.id).pipe(
        tap((data) => {
          const hasNoMethod = !this.hasStored(data);
          const isCard = this.isCard?.(data);
          const now = this.#clients.refreshClientPay(client, hasNoMethod, isCard, this.gateway);
          if (now.force_clientpay_type !== client.force_clientpay_type) this.markCollectedChanged();
          if (hasNoMethod && this.#isOneOfTwo() && this.isOnTop()) this.#leaveForOther();
        }),
        map((data) => [data]),
      );
    },
    arrange: (rows) => rows.filter((data) => this.hasStored(data)),
    slice: () => this.#method().setting,
    dependsOn: () => this.client().id,
    idOf: () => this.gateway,
  });

  readonly payments = new PagedList<TransactionModel>({
    load: ({ offset }) => {
      const client = this.client();
      return this.#gateways
        .getPastPayments(client.id, offset)
        .pipe(map((reply) => rowsOf<ServerRecord>(reply).map((row) => this.toPayment(row, client))));
    },
    slice: () => this.state.of(clientPayments),
    dependsOn: () => this.client().id,
    idOf: ({ key }) => key,
    pageSize: PAYMENTS_STEP,
  });

  readonly recurring = new PagedList<RecurringPayment>({
    load: ({ offset }) =>
      this.#recurring
        .getRecurringPayments(this.client().id, offset)
        .pipe(map((reply) => rowsOf<SentRecurringPayment>(reply).map(toRecurringPayment))),
    slice: () => this.state.of(clientRecurring),
    dependsOn: () => this.client().id,
    pageSize: PAYMENTS_STEP,
  });

  #isOneOfTwo(): boolean {
    return this.state.globalState.user().payment_gateway === Gateway.STRIPE_GOCARDLESS;
  }

  /** Goes to the choice between two providers, as the client may have a payment method at the other one. */
  #leaveForOther(): void {
    const { gocardlessSetting, stripeSetting } = this.state.of(clientMethod);
    gocardlessSetting.set(null);
    stripeSetting.set(null);
    void this.#nav.navigateRoot('/clients-payments/stripe-gocardless', { animated: false, replaceUrl: true });
  }

  protected onClientEnter(): Promise<void> {
    // Somebody else may have removed the payment method. Without one, there is no way back from the other tabs.
    if (!this.client().force_clientpay_type) this.#method().clearSetting();
    return { settings: this.stored, payments: this.payments, recurring: this.recurring }[this.tab()].enter();
  }

  openTab(tab: GatewayTab): Promise<void> {
    this.#method().activeTab.set(tab);
    return this.onClientEnter();
  }

  async addPayment(): Promise<void> {
    const client = this.client();
    if (!(await this.#modal.openModal(AddPaymentModal, { client, onlyPayment: true }))) return;
    this.state.markMoneyChanged();
    if (this.isOnTop()) await this.openTab('payments');
  }

  /** Opens the schedule of a recurring payment to view or edit it. Without `item`, a new one can be added. */
  async openRecurring(item?: RecurringPayment, isRecurringForm = !item): Promise<void> {
    const inputs = { client: this.client(), item, isRecurringForm, viewOnly: !this.isAllowAddPayment };
    const closed = await this.#modal.openModal(ClientsRecurringPaymentScheduleComponent, inputs);
    if (closed?.isChanges) await this.onRecurringChange();
  }

  async pauseRecurring(item: RecurringPayment): Promise<void> {
    const inputs = { client: this.client(), item };
    if (await this.#modal.openModal(ClientsPauseRecurringPaymentsComponent, inputs))
      await this.onRecurringChange();
  }

  async onRecurringChange(): Promise<void> {
    this.markCollectedChanged();
    if (this.isOnTop()) await this.openTab('recurring');
  }

  /** Marks totals and memberships as outdated, as a payment that was due today may have been collected. */
  markCollectedChanged(): void {
    this.state.markMoneyChanged();
    this.state.markStale(this.state.of(clientMemberships).active);
  }

  /** Updates the client's totals on other pages, and the recurring payment that a card payment belongs to. */
  onMoneyChange(): void {
    markStale(this.state.of(clientSummary), this.state.of(clientRecurring));
  }

  protected toPayment(row: ServerRecord, client: ClientModel): TransactionModel {
    return new TransactionModel(toPaymentFields(row, client));
  }
}
