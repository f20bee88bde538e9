/*
 * Builds the menu of a membership's card and carries out what is chosen in it. Every action takes
 * the same `HeldMembership`, which holds the membership, its client, the gateway facts and a
 * callback, so the service keeps nothing about a card between calls. Most actions open a modal or
 * start a request and, if that gives a truthy result, end in `#changed`, which marks the stored
 * lists as outdated before it tells the card. Linking payments takes more steps: it reads the
 * schedule first, and for Debitsuccess also the client's record, which decides which form opens.
 */
import { Injectable, computed, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import {
  banOutline,
  calendarOutline,
  createOutline,
  eyeOutline,
  linkOutline,
  pauseOutline,
  playOutline,
  timeOutline,
  trashOutline,
  unlinkOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { payloadOf, successOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { now } from '@core/records/clock';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { servicesState } from '@app/catalogue/catalogue.state';
import { MembershipModel } from '@app/catalogue/membership.model';
import { PaymentActions } from '@app/finances/payment-actions.service';
import { debitsuccessForm } from '@app/gateways/client-gateway-settings';
import { clientMethod } from '@app/gateways/gateways.state';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import {
  type ClientGatewayFacts,
  changesOf,
  gatewayTitle,
  linkActions,
  nextPaymentDay,
} from '../membership-card';
import { ClientMembershipItemModel } from '../membership-cards';
import { MembershipPauseComponent } from '../membership-pause/membership-pause.component';
import { MembershipRecurringPaymentScheduleComponent } from '../membership-periods/membership-recurring-payment-schedule.component';
import { MembershipScheduleComponent } from '../membership-schedule/membership-schedule.component';
import { MembershipService } from '../membership.service';
import { clientMemberships } from '../packages.state';
import { deletionNote } from '../kept-bookings';
import { MembershipChangeStartDateComponent } from './membership-change-start-date.component';
import { MembershipSetupLinkedPaymentScheduleComponent } from './membership-setup-linked-payment-schedule.component';

// Runs once when the module loads. The menus refer to icons by name, e.g. "link-outline", so an
// icon used in a new action has to be added here as well.
addIcons({
  banOutline,
  calendarOutline,
  createOutline,
  eyeOutline,
  linkOutline,
  pauseOutline,
  playOutline,
  timeOutline,
  trashOutline,
  unlinkOutline,
});

interface Schedule {
  /**
   * Takes its type from `nextPaymentDay`, which receives these items, so the two can't drift
   * apart.
   */
  readonly recurring_items?: Parameters<typeof nextPaymentDay>[0];
}

/** A client's membership, and the data that its card has loaded. */
export interface HeldMembership {
  readonly holding: ClientMembershipItemModel;
  readonly client: ClientModel;
  /**
   * Whether the card is in the active list. A past membership can only be deleted, and an active
   * one must be cancelled instead.
   */
  readonly isActive: boolean;
  /**
   * May still be empty while the page is reading the gateway. Actions that need a fact must cope
   * with its absence.
   */
  readonly facts: ClientGatewayFacts;
  /** Called after a change with the lists that need to reload: "active", "history" or "all_mode". */
  readonly changed: (lists: string) => unknown;
}

/** What the business can do with a client's membership. Lists that show it reload after a change. */
@Injectable({ providedIn: 'root' })
export class MembershipActions {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #clients = inject(ClientService);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #memberships = inject(MembershipService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #payments = inject(PaymentActions);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  /**
   * Without a gateway this is "", for which `linkActions` offers nothing.
   */
  readonly #gateway = computed(() => this.#state.globalState.user().payment_gateway ?? '');
  readonly #gatewayTitle = computed(() => gatewayTitle(this.#gateway()));

  /**
   * The menu of a card. In the list of a membership's clients, the service's text names the action for linked
   * payments. Changing a membership that is paid by card requires the right to take payments.
   */
  menu(card: HeldMembership, isAmongHolders: boolean): readonly MenuAction[] {
    const { holding, isActive } = card;
    const mayPay = this.#payments.isAllowed;
    // Applies to active memberships only, so a past one with linked payments can still be deleted
    // without the right to take payments.
    const isLocked = isActive && holding.hasLinkedPayments && !mayPay;
    if (isLocked || !this.#business.canChangePackagesAndMemberships()) return [];
    const { isShowChangeStartDate, isShowPause, isShowPauseOption } = changesOf(holding, this.#gateway());
    const link = linkActions(holding, this.#gateway(), card.facts);
    const connected = holding.recurring_connected ?? '';
    // Wrapped in functions, as building the menu must not start anything.
    const options = () => this.#openLinkedOptions(card);
    const setup = () => this.#setUpLink(card);
    const inputs = { membership: holding, client: card.client };
    // All actions are listed, and `isShown` picks the ones that fit. Only "Delete" can be shown
    // for a past membership, because each of the others requires `isActive`, directly or through
    // `canSetUpPayments`.
    return [
      {
        text: connected,
        icon: 'link-outline',
        isShown:
          isActive && mayPay && isAmongHolders && Boolean(connected) && connected !== '(paid in advance)',
        act: holding.isSetupLinked ? setup : options,
      },
      {
        text: `Linked ${this.#gatewayTitle()} payment options`,
        icon: 'link-outline',
        isShown: isActive && !isAmongHolders && link.options,
        act: options,
      },
      {
        text: `Setup linked ${this.#gatewayTitle()} payment schedule`,
        icon: 'link-outline',
        isShown: !isAmongHolders && this.canSetUpPayments(card, isAmongHolders),
        act: setup,
      },
      {
        text: 'Edit',
        icon: 'create-outline',
        isShown: isActive && !holding.is_paused,
        // Not wrapped in `#after`, since `openPeriods` reports its own changes.
        act: () => this.openPeriods(card, false),
      },
      {
        text: 'Change start date',
        icon: 'calendar-outline',
        isShown: isActive && isShowChangeStartDate,
        // No list is named, so only the active one reloads, as for the pause actions below.
        act: () => this.#after(card, this.#modal.openModal(MembershipChangeStartDateComponent, inputs)),
      },
      {
        text: 'Cancel',
        icon: 'ban-outline',
        isDanger: true,
        isShown: isActive,
        // A cancellation affects both lists. `ALL_MODE` is neither of the two modes that
        // `#changed` checks for, so it marks both as outdated.
        act: () => this.#after(card, this.#memberships.onCancel(holding), MembershipModel.ALL_MODE),
      },
      {
        text: 'Pause',
        icon: 'pause-outline',
        isShown: isActive && isShowPause,
        act: () => this.#after(card, this.#modal.openModal(MembershipPauseComponent, inputs)),
      },
      {
        text: 'Remove pause',
        icon: 'play-outline',
        isShown: isActive && isShowPauseOption,
        act: () => this.#after(card, this.#memberships.onRemovePause(holding)),
      },
      {
        text: 'Change pause',
        icon: 'time-outline',
        isShown: isActive && isShowPauseOption,
        // Opens the same modal as "Pause". The membership passed in already has its pause dates,
        // which tell the two cases apart.
        act: () => this.#after(card, this.#modal.openModal(MembershipPauseComponent, inputs)),
      },
      {
        text: 'Resume',
        icon: 'play-outline',
        isShown: isActive && holding.is_paused,
        act: () => this.#after(card, this.#memberships.onResume(holding, card.client)),
      },
      {
        text: 'Delete',
        icon: 'trash-outline',
        isDanger: true,
        isShown: !isActive,
        act: () => this.#delete(card),
      },
    ];
  }

  /** Whether the menu offers to set up automatic payments. */
  canSetUpPayments({ holding, isActive, facts }: HeldMembership, isAmongHolders: boolean): boolean {
    // In the list of a membership's clients the service's text decides, and the gateway facts
    // aren't used. On a client's own page `linkActions` decides from the facts.
    const isOffered = isAmongHolders
      ? holding.isSetupLinked
      : linkActions(holding, this.#gateway(), facts).setup;
    return isActive && this.#payments.isAllowed && isOffered;
  }

  /** Opens the payment periods. */
  async openPeriods(card: HeldMembership, viewOnly: boolean): Promise<void> {
    // The flags from `changesOf` are only added for an active membership. For a past one
    // `card.isActive && …` is false, and spreading false adds nothing.
    const result = await this.#modal.openModal(MembershipRecurringPaymentScheduleComponent, {
      membership: card.holding,
      client: card.client,
      viewOnly,
      // A linked schedule shows that the client is connected, even before the card has loaded this.
      isDebitsuccessConnected:
        card.facts.isDebitsuccessConnected || Boolean(card.holding.clientpay_debitsuccess_schedule_id),
      setLinkedStr: this.#gatewayTitle(),
      ...(card.isActive && changesOf(card.holding, this.#gateway())),
    });
    // A closed modal without a result changes nothing. If the result has no `mode`, the default of
    // `#changed` applies and the active list reloads.
    if (result) this.#changed(card, result.mode);
  }

  /** Opens the credits by period. */
  async openSchedule(card: HeldMembership, isClass: boolean): Promise<void> {
    const inputs = { membership: card.holding, isClass, isActive: card.isActive };
    // Takes any truthy result as a change, and then reloads the active list.
    if (await this.#modal.openModal(MembershipScheduleComponent, inputs)) this.#changed(card);
  }

  /**
   * The change has already started when its promise arrives here. A falsy result, such as from a
   * dismissed modal, leaves the lists as they are, and a rejection passes to the caller without
   * marking anything.
   */
  async #after(card: HeldMembership, change: Promise<unknown>, lists?: string): Promise<void> {
    if (await change) this.#changed(card, lists);
  }

  #openLinkedOptions(card: HeldMembership): Promise<void> {
    const word = this.#gatewayTitle();
    const isPaysmart = this.#gateway() === Gateway.PAYSMART;
    // Kept as a function so that the removal starts when the entry is chosen, not when this menu
    // opens.
    const remove = () =>
      this.#memberships.onRemoveLinkedPaymentSchedule(card.holding, card.client, word, isPaysmart);
    return this.#menu.open(`Linked ${word} payment options`, [
      {
        text: `Remove ${word} payment schedule`,
        icon: 'unlink-outline',
        isDanger: true,
        act: () => this.#after(card, remove()),
      },
      {
        text: `View ${word} payment schedule`,
        icon: 'eye-outline',
        // Opens the periods with `viewOnly` false, just like "Edit" in the card's menu.
        act: () => this.openPeriods(card, false),
      },
    ]);
  }

  /**
   * Reads everything before any form opens, so that Debitsuccess can be refused early if no period
   * is left to collect. The other gateways go straight to the general form.
   */
  async #setUpLink(card: HeldMembership): Promise<void> {
    const gateway = this.#gateway();
    const read = async () => {
      // The client's record is only read for Debitsuccess. For other gateways the null passes
      // through `Promise.all` unchanged and later selects the general form.
      const [schedule, record] = await Promise.all([
        lastValueFrom(this.#memberships.getScheduleItems(card.holding.id)),
        gateway === Gateway.DEBITSUCCESS ? this.#recordAtDebitSuccess(card) : null,
      ]);
      return { schedule: payloadOf<Schedule>(schedule), record };
    };
    // If either read fails, the result is null and no form opens.
    const loaded = await this.#loader.during(read).catch(() => null);
    if (!loaded || gateway === Gateway.PAYSMART) return;
    const { schedule, record } = loaded;
    if (record) await this.#linkToDebitsuccess(card, schedule, record);
    else await this.#openLinkForm(card);
  }

  /**
   * Used for clients who already have a payment method, whichever gateway it is. The lists reload
   * only if the form gives a truthy result.
   */
  #openLinkForm(card: HeldMembership): Promise<void> {
    const inputs = { membership: card.holding, client: card.client, setLinkedStr: this.#gatewayTitle() };
    return this.#after(card, this.#modal.openModal(MembershipSetupLinkedPaymentScheduleComponent, inputs));
  }

  /** Debitsuccess only collects payments for upcoming periods, and needs a payment method from new clients. */
  async #linkToDebitsuccess(card: HeldMembership, schedule: Schedule, record: ServerRecord): Promise<void> {
    // `Object.values` accepts a list as well as an object with keys, and a missing schedule gives
    // an empty list.
    const items = Object.values(schedule.recurring_items ?? []);
    // A record without `ds_customer` belongs to a client whom Debitsuccess doesn't know yet.
    const isNew = !record['ds_customer'];
    const start_date = nextPaymentDay(items, now());
    // Without any periods nobody can be linked. A new client also needs a next period: if the only
    // one runs from 1 to 8 May, then on 3 May `start_date` is "" and linking is refused, while a
    // connected client still gets the form.
    if (!items.length || (isNew && !start_date)) {
      await this.#alert.info('Unable to link recurring payment', 'Debitsuccess Integration');
      return;
    }
    if (!isNew) return this.#openLinkForm(card);
    // The form gets a copy whose start date is the first day that can be collected. The card's own
    // membership must keep its real start date, as it is still on the screen.
    const stored = await this.#gateways.openForm(Gateway.DEBITSUCCESS, {
      clientId: card.client.id,
      settings: debitsuccessForm(record),
      isAdd: true,
      membership: new ClientMembershipItemModel({ ...card.holding, start_date }),
    });
    if (!stored) return;
    // The payment type decides which other changes are possible.
    void this.#clients.readClientPay(card.client).catch(() => undefined);
    // Doesn't wait for `readClientPay`, whose failure is ignored because the link itself has
    // already been set up.
    this.#toast.info(`Linked ${this.#gatewayTitle()} payment schedule has been set up for the membership`);
    // The client has just been given a payment method, so the stored setting is outdated too.
    this.#state.markStale(this.#state.of(clientMethod).setting);
    this.#changed(card);
  }

  /**
   * Loads the client's record if the card hasn't yet, as clients with a payment method aren't asked for one.
   */
  async #recordAtDebitSuccess({ client, facts }: HeldMembership): Promise<ServerRecord> {
    // The page's facts include the record when it could be read, which saves a second request.
    if (facts.paymentGatewaySettings) return facts.paymentGatewaySettings;
    const reply = await lastValueFrom(this.#gateways.getClientDebitsuccess(client.id));
    return successOf(reply);
  }

  async #delete(card: HeldMembership): Promise<void> {
    // Read before asking, because the question tells how many upcoming bookings will have to be
    // paid for in another way. If this fails, nothing is asked or deleted.
    const { booked } = await this.#memberships.factsOf(card.holding.id);
    const question = markup`Are you sure you want to remove this Membership for ${card.client.shownName}?<br/> <strong>Warning: This will also remove all of the past related charges for this membership</strong>`;
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove membership',
        message: question + deletionNote(booked),
      },
      // Passed as a function, so that `runWrite` decides when the request is sent.
      send: () => this.#memberships.deleteClientMembership(card.holding.id),
      ok: 'Membership successfully removed',
      refused: 'Unable to delete membership',
      ignoresServiceText: true,
    });
    // Only past memberships offer "Delete", so the active list needn't reload.
    if (removed) this.#changed(card, MembershipModel.HISTORY_MODE);
  }

  /** Marks the lists as outdated, even if the user has left the page, so that they reload later. */
  #changed(card: HeldMembership, lists: string = MembershipModel.ACTIVE_MODE): void {
    const { active, history } = this.#state.of(clientMemberships);
    // The two conditions are negated so that "all_mode" passes both: "active" marks only the
    // active list, "history" only the history.
    if (lists !== MembershipModel.HISTORY_MODE) this.#state.markStale(active);
    if (lists !== MembershipModel.ACTIVE_MODE) this.#state.markStale(history);
    // Done for every change, whichever list it affects, since periods, pauses and deletions can
    // all alter what a client owes.
    this.#state.markMoneyChanged();
    // The catalogue counts the clients of each membership.
    this.#state.markStale(this.#state.of(servicesState).membership);
    // Comes last, so that a reload started by the callback already finds the lists marked as
    // outdated.
    card.changed(lists);
  }
}
