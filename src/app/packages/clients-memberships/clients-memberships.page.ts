import { Component, computed, inject, linkedSignal } from '@angular/core';
import { lastValueFrom, map } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { PagedList } from '@core/data/paged-list';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientPage } from '@core/page/client-page';
import { BusinessService } from '@core/people/business.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import type { ClientGatewayFacts } from '../membership-card';
import { type ClientMembershipItemModel, membershipCards } from '../membership-cards';
import { MembershipClientItem } from '../membership-client-item/membership-client-item.component';
import { MembershipModel } from '../membership.model';
import { MembershipService } from '../membership.service';

const MEMBERSHIP_TABS = [
  { key: MembershipModel.ACTIVE_MODE, title: 'Active' },
  { key: MembershipModel.HISTORY_MODE, title: 'History' },
] as const;

/** The memberships that a client holds, and those that are over. Here the business sells them another one. */
@Component({
  selector: 'app-clients-memberships',
  imports: [ListFrameComponent, MembershipClientItem, SegmentComponent],
  template: `
    <app-list-frame
      [list]="list()"
      skeleton="facts"
      picture="assets/img/memberships_empty.svg"
      [text]="'No ' + tab() + ' memberships found'"
      [action]="isAllowAdd ? 'Add membership' : ''"
      (add)="onAssign()"
    >
      <app-segment
        slot="above"
        [isSwitch]="true"
        [options]="tabs"
        [chosen]="tab()"
        (chosenChange)="onTabChange($event)"
      />
      @for (held of list().rows(); track held.id) {
        <app-membership-client-item
          [membership]="held"
          [client]="client()"
          [isActive]="tab() === 'active'"
          [isClientManagement]="true"
          [facts]="tab() === 'active' ? facts() : {}"
          (refresh)="readGateway()"
        />
      }
    </app-list-frame>
  `,
})
export default class ClientsMembershipsPage extends ClientPage {
  readonly #business = inject(BusinessService);
  readonly #categories = inject(ServiceCateService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #memberships = inject(MembershipService);

  protected readonly tabs = MEMBERSHIP_TABS;
  protected readonly isAllowAdd = this.#business.trainerAllowed(
    TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
  );
  readonly #lists = { active: this.#listOf('active'), history: this.#listOf('history') };
  protected readonly tab = computed(() => this.state.clientsState.management.memberships.activeTab());
  protected readonly list = computed(() => this.#lists[this.tab()]);
  readonly #clientId = computed(() => this.client().id);
  /** Of the client who is open: the next one begins with none, while another way to pay changes only the client. */
  protected readonly facts = linkedSignal<unknown, ClientGatewayFacts>({
    source: this.#clientId,
    computation: () => ({}),
  });

  protected async onClientEnter(): Promise<void> {
    await Promise.all([this.list().enter(), this.readGateway()]);
  }

  protected onTabChange(tab: 'active' | 'history' | null): void {
    this.state.clientsState.management.memberships.activeTab.set(tab ?? 'active');
    void this.list().enter();
  }

  protected onAssign(): void {
    void this.#categories.getServiceCategories('membership', 'services-membership-list', this.client());
  }

  /** Payments that were linked there change what can be done. What couldn't be read leaves the facts as they were. */
  protected async readGateway(): Promise<void> {
    const { id } = this.client();
    const facts = await this.#factsOf(id).catch(() => null);
    if (facts && id === this.client().id) this.facts.set(facts);
  }

  async #factsOf(id: string): Promise<ClientGatewayFacts | null> {
    switch (this.state.globalState.user().payment_gateway) {
      case Gateway.DEBITSUCCESS: {
        const [reply, subAccounts] = await Promise.all([
          lastValueFrom(this.#gateways.getClientDebitsuccess(id)),
          lastValueFrom(this.#gateways.getClientDebitsuccessSubAccounts(id)),
        ]);
        const settings = (payloadOf<ServerRecord>(reply)['success'] ?? {}) as ServerRecord;
        return {
          paymentGatewaySettings: settings,
          isDebitsuccessConnected: Boolean(settings['ds_customer']),
          isDebitsuccessAllowSubAccount: settings['debitsuccess_allow_sub_accounts'],
          isDebitMainRecurringExists: Object.keys(settings['ds_schedules'] ?? {}).length > 0,
          isDebitSubRecurringExists: rowsOf(subAccounts).length > 0,
        };
      }
      case Gateway.STRIPE: {
        const reply = await lastValueFrom(this.#gateways.getClientStripe(id));
        const { card_details, cards } = payloadOf<ServerRecord>(reply);
        return { isStripeConnected: Boolean(card_details) && Array.isArray(cards) && cards.length > 0 };
      }
      case Gateway.EZIDEBIT: {
        const reply = await lastValueFrom(this.#gateways.getClientEzidebit(id));
        const stored = (payloadOf<ServerRecord>(reply)['success'] ?? {}) as ServerRecord;
        return { isEzidebitConnected: Boolean(stored['credit_card'] || stored['direct_debit']) };
      }
      default:
        return null;
    }
  }

  #listOf(mode: 'active' | 'history'): PagedList<ClientMembershipItemModel> {
    const isActive = mode === 'active';
    const isDebitSuccess = this.#business.isIncludeDebitSuccess();
    return new PagedList<ClientMembershipItemModel>({
      slice: () => this.state.clientsState.management.memberships[mode],
      load: () =>
        this.#memberships
          .getClientMemberships(this.client().id, isActive)
          .pipe(map((reply) => membershipCards(rowsOf(reply), { isActive, isDebitSuccess }))),
    });
  }
}
