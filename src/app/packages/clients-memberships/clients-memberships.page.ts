/*
 * Shows a client's memberships together with what the payment gateway knows about the client. On
 * entry the list and the gateway facts load side by side, and the facts then go to the cards of
 * the active tab, while history cards get an empty object. A card's refresh event reads only the
 * facts again. Each gateway replies in its own shape, which is reduced here to a few flags that
 * decide which payment actions a card offers.
 */
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { type Observable, lastValueFrom, map } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { BusinessService } from '@core/people/business.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { type ClientItemsState, clientMemberships } from '../packages.state';
import { ClientServicesTab } from '../client-services-tab';
import type { ClientGatewayFacts } from '../membership-card';
import { type ClientMembershipItemModel, membershipCards } from '../membership-cards';
import { MembershipClientItem } from '../membership-client-item/membership-client-item.component';
import { MembershipService } from '../membership.service';

/** A client's current and past memberships, where the business can sell another one. */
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
      @for (holding of list().rows(); track holding.id) {
        <app-membership-client-item
          [membership]="holding"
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
export default class ClientsMembershipsPage extends ClientServicesTab<ClientMembershipItemModel> {
  readonly #business = inject(BusinessService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #memberships = inject(MembershipService);

  protected readonly kind = 'membership';

  /**
   * A computed id only notifies when its value differs, so a new client object with the same id
   * leaves the facts alone.
   */
  readonly #clientId = computed(() => this.client().id);
  /** Reset when another client is opened, but not when the client's payment method changes. */
  protected readonly facts = linkedSignal<unknown, ClientGatewayFacts>({
    source: this.#clientId,
    // Empty facts count as "not connected", so nothing known about the previous client is used for
    // the next one.
    computation: () => ({}),
  });

  /**
   * Neither request waits for the other. A failed gateway request is caught in `readGateway`, so
   * it doesn't make entering the page fail.
   */
  protected override async onClientEnter(): Promise<void> {
    await Promise.all([super.onClientEnter(), this.readGateway()]);
  }

  protected slices(): ClientItemsState<ClientMembershipItemModel> {
    return this.state.of(clientMemberships);
  }

  protected load(isActive: boolean): Observable<readonly ClientMembershipItemModel[]> {
    // Passed on so that `membershipCards` can mark the whole list as linked when one of its rows
    // has a Debitsuccess schedule.
    const isDebitSuccess = this.#business.isIncludeDebitSuccess();
    return this.#memberships
      .getClientMemberships(this.client().id, isActive)
      .pipe(map((reply) => membershipCards(rowsOf(reply), { isActive, isDebitSuccess })));
  }

  /** Linked payments decide which actions are offered. If loading fails, the previous facts stay. */
  protected async readGateway(): Promise<void> {
    // Users who may not see payment methods cause no request, and their facts stay empty.
    if (this.#business.isLimitedBy(TrainerConstants.CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION)) return;
    const { id } = this.client();
    // Null stands for both a failed request and a gateway without facts. Neither replaces what is
    // already there.
    const facts = await this.#factsOf(id).catch(() => null);
    // Another client may have been opened while the request ran. The id from before the wait must
    // still match, or one client's facts would appear on another's cards.
    if (facts && id === this.client().id) this.facts.set(facts);
  }

  async #factsOf(id: string): Promise<ClientGatewayFacts | null> {
    switch (this.state.globalState.user().payment_gateway) {
      case Gateway.DEBITSUCCESS: {
        // Both replies are needed for a full set of flags. If one request fails, the other's
        // result is dropped too.
        const [reply, subAccounts] = await Promise.all([
          lastValueFrom(this.#gateways.getClientDebitsuccess(id)),
          lastValueFrom(this.#gateways.getClientDebitsuccessSubAccounts(id)),
        ]);
        // A reply without `success` becomes an empty record, which gives a client who isn't
        // connected instead of an error.
        const settings = (payloadOf<ServerRecord>(reply)['success'] ?? {}) as ServerRecord;
        // A record with `ds_customer` and one entry in `ds_schedules` gives a connected client
        // with a main schedule. Without `ds_schedules` the count is 0 and the flag false.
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
        // Card details alone aren't enough: with an empty `cards` list the client counts as not
        // connected.
        return { isStripeConnected: Boolean(card_details) && Array.isArray(cards) && cards.length > 0 };
      }
      case Gateway.EZIDEBIT: {
        const reply = await lastValueFrom(this.#gateways.getClientEzidebit(id));
        const stored = (payloadOf<ServerRecord>(reply)['success'] ?? {}) as ServerRecord;
        // Either a stored card or a stored direct debit is enough.
        return { isEzidebitConnected: Boolean(stored['credit_card'] || stored['direct_debit']) };
      }
      default:
        return null;
    }
  }
}
