import {
  Component,
  DestroyRef,
  type TemplateRef,
  computed,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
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
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { now } from '@core/records/clock';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ServiceCardComponent } from '@core/ui/service-card/service-card.component';
import { ServiceCreditsComponent } from '@core/ui/service-card/service-credits.component';
import { MembershipModel } from '@app/catalogue/membership.model';
import { debitsuccessForm } from '@app/gateways/client-gateway-settings';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import {
  type ClientGatewayFacts,
  changesOf,
  creditTitle,
  gatewayWord,
  linkActions,
  minimalTerm,
  nextPaymentDay,
  pauseState,
} from '../membership-card';
import { ClientMembershipItemModel } from '../membership-cards';
import { MembershipPauseComponent } from '../membership-pause/membership-pause.component';
import { MembershipRecurringPaymentScheduleComponent } from '../membership-periods/membership-recurring-payment-schedule.component';
import { MembershipScheduleComponent } from '../membership-schedule/membership-schedule.component';
import { MembershipService } from '../membership.service';
import { MembershipChangeStartDateComponent } from './membership-change-start-date.component';
import { MembershipSetupLinkedPaymentScheduleComponent } from './membership-setup-linked-payment-schedule.component';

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

/**
 * A membership that a client holds, with all that the business can do with it. After each change the lists that show it
 * load again as soon as they are in sight. `refresh` names them for a host that keeps its own: "active", "history" or
 * "all_mode".
 */
@Component({
  selector: 'app-membership-client-item',
  imports: [
    ClientAvatarComponent,
    DateTimePipe,
    HelpTipDirective,
    IonIcon,
    PlainDirective,
    PricePipe,
    SafePipe,
    ServiceCardComponent,
    ServiceCreditsComponent,
  ],
  templateUrl: './membership-client-item.component.html',
  styles: `
    small {
      margin-left: -4px;
      color: var(--text-2);
      font: 400 16px/22px var(--ion-font-family);
    }

    .text-button {
      position: relative;
      z-index: 2;
      display: block;
      font: 700 15px/20px var(--ion-font-family);
    }
  `,
})
export class MembershipClientItem {
  readonly #alert = inject(AlertService);
  readonly #clients = inject(ClientService);
  readonly #destroyed = inject(DestroyRef);
  readonly #gateways = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #memberships = inject(MembershipService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly membership = input.required<ClientMembershipItemModel>();
  readonly client = input.required<ClientModel>();
  readonly isActive = input(false);
  /** Inside a client's pages. */
  readonly isClientManagement = input(false);
  /** In the list of who holds a membership, where each card stands for a client. */
  readonly isViewActiveClient = input(false);
  readonly viewOnly = input(false);
  readonly facts = input<ClientGatewayFacts>({});
  readonly refresh = output<string>();

  protected readonly creditsOf = creditTitle;
  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');
  protected readonly title = computed(() => {
    const { client_name, membership_name } = this.membership();
    return (this.isViewActiveClient() ? client_name : membership_name) ?? '';
  });
  protected readonly otherName = computed(() => {
    const { original_name, membership_name } = this.membership();
    return !this.isViewActiveClient() && original_name !== membership_name ? (original_name ?? '') : '';
  });
  protected readonly state = computed(() => pauseState(this.membership()));
  protected readonly hasLink = computed(() => {
    const { clientpay_recurring_payment_id, clientpay_debitsuccess_schedule_id } = this.membership();
    return Boolean(clientpay_recurring_payment_id || clientpay_debitsuccess_schedule_id);
  });
  protected readonly canSeePayments = computed(
    () =>
      this.isActive() &&
      this.isClientManagement() &&
      Boolean(this.membership().clientpay_recurring_payment_id),
  );
  readonly #gateway = computed(() => this.#state.globalState.user().payment_gateway ?? '');
  readonly #gatewayWord = computed(() => gatewayWord(this.#gateway()));
  readonly #changes = computed(() => changesOf(this.membership(), this.#gateway()));
  protected readonly term = computed(() => minimalTerm(this.membership(), this.#gateway()));

  protected async open(): Promise<void> {
    const held = this.membership();
    const isActive = this.isActive();
    const isOfClient = this.isViewActiveClient();
    const { isShowChangeStartDate, isShowPause, isShowPauseOption } = this.#changes();
    const link = linkActions(held, this.#gateway(), this.facts());
    const connected = held.recurring_connected ?? '';
    const { tip } = this.state();
    const head = isOfClient ? this.head() : this.title() + (tip && ` (${tip})`);
    const options = () => this.#openLinkedOptions();
    const setup = () => this.#setUpLink();
    await this.#menu.open(head, [
      {
        text: connected,
        icon: 'link-outline',
        isShown: isActive && isOfClient && Boolean(connected) && connected !== '(paid in advance)',
        act: held.isSetupLinked ? setup : options,
      },
      {
        text: `Linked ${this.#gatewayWord()} payment options`,
        icon: 'link-outline',
        isShown: isActive && !isOfClient && link.options,
        act: options,
      },
      {
        text: `Setup linked ${this.#gatewayWord()} payment schedule`,
        icon: 'link-outline',
        isShown: isActive && !isOfClient && link.setup,
        act: setup,
      },
      {
        text: 'Edit',
        icon: 'create-outline',
        isShown: isActive && !held.is_paused,
        act: () => this.openPeriods(false),
      },
      {
        text: 'Change start date',
        icon: 'calendar-outline',
        isShown: isActive && isShowChangeStartDate,
        act: () => this.#changeBy(MembershipChangeStartDateComponent),
      },
      {
        text: 'Cancel',
        icon: 'ban-outline',
        isDanger: true,
        isShown: isActive,
        act: () => this.#after(this.#memberships.onCancel(held), MembershipModel.ALL_MODE),
      },
      {
        text: 'Pause',
        icon: 'pause-outline',
        isShown: isActive && isShowPause,
        act: () => this.#changeBy(MembershipPauseComponent),
      },
      {
        text: 'Remove pause',
        icon: 'play-outline',
        isShown: isActive && isShowPauseOption,
        act: () => this.#after(this.#memberships.onRemovePause(held)),
      },
      {
        text: 'Change pause',
        icon: 'time-outline',
        isShown: isActive && isShowPauseOption,
        act: () => this.#changeBy(MembershipPauseComponent),
      },
      {
        text: 'Resume',
        icon: 'play-outline',
        isShown: isActive && held.is_paused,
        act: () => this.#after(this.#memberships.onResume(held, this.client())),
      },
      {
        text: 'Delete',
        icon: 'trash-outline',
        isDanger: true,
        isShown: !isActive,
        act: () => this.#delete(),
      },
    ]);
  }

  protected async openSchedule(isClass: boolean): Promise<void> {
    const inputs = { membership: this.membership(), isClass, isActive: this.isActive() };
    if (await this.#modal.openModal(MembershipScheduleComponent, inputs)) this.#changed();
  }

  protected async openPeriods(viewOnly: boolean): Promise<void> {
    const result = await this.#modal.openModal(MembershipRecurringPaymentScheduleComponent, {
      membership: this.membership(),
      client: this.client(),
      viewOnly,
      isDebitsuccessConnected: this.facts().isDebitsuccessConnected,
      setLinkedStr: this.#gatewayWord(),
      ...(this.isActive() && this.#changes()),
    });
    if (result) this.#changed(result.mode);
  }

  async #changeBy(
    component: typeof MembershipPauseComponent | typeof MembershipChangeStartDateComponent,
  ): Promise<void> {
    const inputs = { membership: this.membership(), client: this.client() };
    if (await this.#modal.openModal<MembershipPauseComponent>(component as never, inputs)) this.#changed();
  }

  async #after(change: Promise<boolean>, lists?: string): Promise<void> {
    if (await change) this.#changed(lists);
  }

  #openLinkedOptions(): Promise<void> {
    const word = this.#gatewayWord();
    const isPaysmart = this.#gateway() === Gateway.PAYSMART;
    const remove = () =>
      this.#memberships.onRemoveLinkedPaymentSchedule(this.membership(), this.client(), word, isPaysmart);
    return this.#menu.open(`Linked ${word} payment options`, [
      {
        text: `Remove ${word} payment schedule`,
        icon: 'unlink-outline',
        isDanger: true,
        act: () => this.#after(remove()),
      },
      { text: `View ${word} payment schedule`, icon: 'eye-outline', act: () => this.openPeriods(false) },
    ]);
  }

  /** DebitSuccess takes payments only for periods to come, and asks new clients for a way to pay. */
  async #setUpLink(): Promise<void> {
    const gateway = this.#gateway();
    const read = async () =>
      payloadOf<{ readonly recurring_items?: Parameters<typeof nextPaymentDay>[0] }>(
        await lastValueFrom(this.#memberships.getScheduleItems(this.membership().id)),
      );
    const schedule = await this.#loader.during(read).catch(() => null);
    if (!schedule || gateway === Gateway.PAYSMART) return;
    const items = Object.values(schedule.recurring_items ?? []);
    const { isDebitsuccessConnected, paymentGatewaySettings = {} } = this.facts();
    const isNew = gateway === Gateway.DEBITSUCCESS && !isDebitsuccessConnected;
    const start_date = nextPaymentDay(items, now());
    if (gateway === Gateway.DEBITSUCCESS && (!items.length || (isNew && !start_date))) {
      await this.#alert.info('Unable to link recurring payment', 'Debitsuccess Integration');
      return;
    }
    if (!isNew) {
      const inputs = {
        membership: this.membership(),
        client: this.client(),
        setLinkedStr: this.#gatewayWord(),
      };
      if (await this.#modal.openModal(MembershipSetupLinkedPaymentScheduleComponent, inputs)) this.#changed();
      return;
    }
    const stored = await this.#gateways.openForm(Gateway.DEBITSUCCESS, {
      clientId: this.client().id,
      settings: debitsuccessForm(paymentGatewaySettings),
      isAdd: true,
      membership: new ClientMembershipItemModel({ ...this.membership(), start_date }),
    });
    if (!stored) return;
    void this.#readWayToPay(this.client().id);
    this.#toast.info(`Linked ${this.#gatewayWord()} payment schedule has been set up for the membership`);
    this.#state.markStale(this.#state.clientsState.management.paymentMethod.setting);
    this.#changed();
  }

  /** What the client pays with now decides about further changes. */
  async #readWayToPay(id: string | null | undefined): Promise<void> {
    await this.#clients.refreshStorage();
    const client = await this.#clients.getByIdAsync(id);
    const { currentItem } = this.#state.clientsState.management;
    const open = currentItem();
    if (!client || open?.id !== id) return;
    const { force_clientpay_type } = client;
    currentItem.set(this.#clients.setClientPaymentInfo(new ClientModel({ ...open, force_clientpay_type })));
  }

  async #delete(): Promise<void> {
    const { first, last } = this.client();
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove membership',
        message: markup`Are you sure you want to remove this Membership for ${first} ${last}?<br/> <strong>Warning: This will also remove all of the past related charges for this membership</strong>`,
      },
      send: () => this.#memberships.deleteClientMembership(this.membership().id),
      ok: 'Membership successfully removed',
      refused: 'Unable to delete membership',
      isOwnText: true,
    });
    if (removed) this.#changed(MembershipModel.HISTORY_MODE);
  }

  /** The user may have left the page by now, and must not find the old state there later. */
  #changed(lists: string = MembershipModel.ACTIVE_MODE): void {
    const { active, history } = this.#state.clientsState.management.memberships;
    if (lists !== MembershipModel.HISTORY_MODE) this.#state.markStale(active);
    if (lists !== MembershipModel.ACTIVE_MODE) this.#state.markStale(history);
    this.#state.markMoneyChanged();
    // The catalogue counts who holds a membership.
    this.#state.markStale(this.#state.servicesState.membership);
    if (!this.#destroyed.destroyed) this.refresh.emit(lists);
  }
}
