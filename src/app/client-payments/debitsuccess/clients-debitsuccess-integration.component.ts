/*
 * Shows one client's Debitsuccess record and runs the actions on it: choosing a payment category,
 * and adding, suspending or annotating schedules and suspensions. The data is read from the host
 * page's `settings`, and `record` is derived from it, so a change becomes visible once the host's
 * `stored` list is reloaded or its row replaced. Actions that can move money end in `#changed`,
 * which also marks totals as outdated, while a changed note only needs `refresh`. The client's id
 * is read before waiting for an answer, because the host may show another client afterwards.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  addOutline,
  chevronDownOutline,
  chevronUpOutline,
  createOutline,
  helpCircleOutline,
  trashOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { choicesFor } from '@core/data/cached-list';
import type { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ChoiceFieldComponent } from '@core/ui/field/choice-field.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { PaymentCategoryModel } from '@app/finances/payment-category.model';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientMembershipModel } from '@app/packages/client-membership.model';
import { MembershipRecurringPaymentScheduleComponent } from '@app/packages/membership-periods/membership-recurring-payment-schedule.component';
import { MembershipService } from '@app/packages/membership.service';
import type { MethodHost } from '../method-host';
import { ClientsDebitsuccessRecurringPaymentComponent } from './clients-debitsuccess-recurring-payment.component';
import { ClientsDebitsuccessSuspensionConfirmComponent } from './clients-debitsuccess-suspension-confirm.component';
import { ClientsDebitsuccessSuspensionNoteComponent } from './clients-debitsuccess-suspension-note.component';
import { ClientsDebitsuccessSuspensionComponent } from './clients-debitsuccess-suspension.component';
import { PaymentGatewayDebitsuccessClientSettingsComponent } from './debitsuccess-client-settings.component';
import {
  type DebitsuccessSchedule,
  type DebitsuccessSuspension,
  type SubAccount,
  debitsuccessRecord,
  holdsPayments,
} from './debitsuccess-record';

// `ion-icon` looks icons up by name in a shared registry, so an icon that the template names must
// be registered before it can be drawn.
addIcons({
  addOutline,
  chevronDownOutline,
  chevronUpOutline,
  createOutline,
  helpCircleOutline,
  trashOutline,
});

/**
 * Appended to the question in `removeSuspension` when `holdsPayments` is true. It starts with a
 * line break and contains markup, so the message has to be shown as HTML.
 */
const COLLECTS_HELD_PAYMENTS =
  '<br/><strong>Warning:</strong> If you remove this suspension, debitsuccess will charge the client for all of the ' +
  'previously suspended/missed payments onto the next scheduled cycle in full (usually not recommended).';

/** A client's Debitsuccess account, with its payment method, schedules and suspensions. */
@Component({
  selector: 'app-clients-debitsuccess-integration-component',
  imports: [
    ChoiceFieldComponent,
    HelpTipDirective,
    IonIcon,
    PaymentGatewayDebitsuccessClientSettingsComponent,
    PlainDirective,
    PricePipe,
    RetryComponent,
    SafePipe,
  ],
  templateUrl: './clients-debitsuccess-integration.component.html',
  styleUrl: './clients-debitsuccess-integration.component.css',
})
export class ClientsDebitsuccessIntegrationComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #memberships = inject(MembershipService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);
  /**
   * Evaluated once, when the component is created. `isAllowAdd` therefore follows changes of its
   * inputs and the host, but not a later change of this permission.
   */
  readonly #canSeeFinances = inject(BusinessService).trainerAllowed(
    TrainerConstants.FINANCES_CLIENTS_PERMISSION,
  );

  readonly host = input.required<MethodHost>();
  /** Whether it is in the client's own list of recurring payments, where nothing can be changed. */
  readonly isClientRecurring = input(false);
  readonly subAccounts = input<Choices<SubAccount>>();
  readonly categories = input<Choices<PaymentCategoryModel>>();

  /**
   * The host's `settings` is an empty object while no row is stored, so `debitsuccessRecord` has
   * to accept a record without any fields.
   */
  protected readonly record = computed(() => debitsuccessRecord(this.host().settings()));
  /**
   * All three conditions must hold: it is not the client's own list, the trainer has the finance
   * permission, and the host allows adding payments.
   */
  protected readonly isAllowAdd = computed(
    () => !this.isClientRecurring() && this.#canSeeFinances && this.host().isAllowAddPayment,
  );
  /** A new choice is shown immediately, and undone if the service rejects it. */
  protected readonly category = linkedSignal(() => this.record().category);
  /**
   * Uses the saved category instead of the one just picked in `category`, so the choices on offer
   * stay the same while a save is pending.
   */
  protected readonly offeredCategories = computed(() =>
    choicesFor(this.categories()?.rows() ?? [], this.record().category),
  );
  /**
   * Both inputs are optional, and one that was not passed is left out. With only `categories`
   * bound, the result has a single entry.
   */
  protected readonly lists = computed(() => [this.subAccounts(), this.categories()].filter((list) => !!list));
  /**
   * Gives an empty array both when no list was passed and while the list has not loaded yet, so an
   * unfinished list never shows partial rows.
   */
  protected readonly accounts = computed(() =>
    this.subAccounts()?.isLoaded() ? this.subAccounts()?.rows() : [],
  );
  protected readonly unfolded = signal<ReadonlySet<string>>(new Set());

  /**
   * Toggles one id: with `a` and `b` unfolded, `fold('a')` leaves `b`, and `fold('c')` gives `a`,
   * `b` and `c`. A new set is built each time because a signal compares by identity and would not
   * report a set changed in place.
   */
  protected fold(id: string): void {
    this.unfolded.update(
      (ids) => new Set(ids.has(id) ? [...ids].filter((other) => other !== id) : [...ids, id]),
    );
  }

  protected connectionOf({
    has_connected_membership,
    membership_minimal_term: term,
  }: DebitsuccessSchedule): string {
    // Converted to a number first because the text `'0'` would count as true by itself. Zero, null
    // and a missing flag all give an empty label, while a flag of 1 with a term of 12 gives
    // "(connected membership with minimal term 12)".
    if (!Number(has_connected_membership)) return '';
    return term ? `(connected membership with minimal term ${term})` : '(connected membership)';
  }

  /**
   * An arrow function, so that it can be handed over as a callback and still reach this component.
   */
  protected readonly refresh = (): Promise<void> => this.#loader.during(() => this.host().stored.reload());

  /**
   * The marks are set before the reload is awaited, so the totals count as outdated even if the
   * reload fails. `markCollectedChanged` is optional on a host, hence the optional call.
   */
  async #changed(): Promise<void> {
    this.host().markCollectedChanged?.();
    await this.refresh();
  }

  /**
   * Without an argument the category is cleared, as `id` is then empty. The choice is displayed
   * before the request is sent and no loader covers the page, so the user can choose again or open
   * another client before the reply arrives.
   */
  protected async saveCategory(id = ''): Promise<void> {
    const { id: client } = this.host().client();
    this.category.set(id);
    const saved = await this.#writes.runWrite({
      send: () => this.#gateways.saveDebitSuccessPaymentCategory(client, id),
      rule: 'result',
      loader: 'none',
    });
    const host = this.host();
    // The reply belongs to the client that was open at the start. Without this check, its category
    // would be written into the row of the client opened since.
    if (host.client().id !== client) return;
    // Replacing the row updates `settings`, and through it `record` and `category`, without
    // another request. After a failure the old category returns only if the failed choice is still
    // displayed: if 5 is rejected after the user has moved on to 7, then 7 stays.
    if (saved) host.stored.replaceRow({ ...host.settings(), payment_category_id: id });
    else if (this.category() === id) this.category.set(this.record().category);
  }

  protected async suspend({ ds_id }: DebitsuccessSchedule): Promise<void> {
    // Read before the question is asked, so the request concerns the client whose schedule was
    // chosen.
    const { id } = this.host().client();
    const suspended = await this.#writes.runWrite({
      ask: { message: 'Are you sure you want to suspend this recurring schedule?' },
      send: () => this.#gateways.suspendRecurringPayment(id, ds_id),
      ok: 'Recurring schedule suspended',
      refused: 'Unable to suspend this recurring schedule',
    });
    if (suspended) await this.#changed();
  }

  /**
   * Works like `suspend`, but the question gains a warning if the suspension holds back payments,
   * since removing it lets them be charged together.
   */
  protected async removeSuspension(suspension: DebitsuccessSuspension): Promise<void> {
    const { id } = this.host().client();
    const removed = await this.#writes.runWrite({
      ask: {
        message:
          'Are you sure you want to remove this suspension?' +
          (holdsPayments(suspension) ? COLLECTS_HELD_PAYMENTS : ''),
      },
      send: () => this.#gateways.deleteDebitsuccessSuspensionNote(id, suspension.ds_id),
      rule: 'result',
      ok: 'Suspension removed',
    });
    if (removed) await this.#changed();
  }

  protected async note({ ds_id, note }: DebitsuccessSuspension): Promise<void> {
    const inputs = { clientId: this.host().client().id, scheduleId: ds_id, note };
    // A note does not affect any payment, so the record is reloaded without marking totals or
    // memberships as outdated.
    if (await this.#modal.openModal(ClientsDebitsuccessSuspensionNoteComponent, inputs, 'modal-popup'))
      await this.refresh();
  }

  protected async addSchedule(): Promise<void> {
    const inputs = { client: this.host().client() };
    // Saving closes the modal with an object, which is truthy, so the reload follows only an added
    // schedule.
    if (await this.#modal.openModal(ClientsDebitsuccessRecurringPaymentComponent, inputs))
      await this.#changed();
  }

  /** If the payments are for a membership, it can be suspended together with them. */
  protected async addSuspension(): Promise<void> {
    if (this.record().isMembershipConnected) {
      const look = 'modal-popup';
      const answer = await this.#modal.openModal(ClientsDebitsuccessSuspensionConfirmComponent, {}, look);
      // Answer 2 handles the suspension through the membership and then stops at the next line,
      // because 2 is not 1. Closing the popup without an answer stops there too, so only answer 1
      // goes on to the form for suspending payments alone.
      if (answer?.confirmation === 2) await this.#openMembership();
      if (answer?.confirmation !== 1) return;
    }
    const inputs = { client: this.host().client() };
    if (await this.#modal.openModal(ClientsDebitsuccessSuspensionComponent, inputs)) await this.#changed();
  }

  /**
   * Loads the memberships anew instead of relying on the record, which knows only the id of the
   * connected one and may be out of date.
   */
  async #openMembership(): Promise<void> {
    const client = this.host().client();
    const { membershipId } = this.record();
    // A function, so that the request starts only when the loader calls it. `lastValueFrom` turns
    // the reply into a promise, and rejects if the request fails or completes without a value.
    const read = async () =>
      rowsOf<{ readonly id: string }>(
        await lastValueFrom(this.#memberships.getClientMemberships(client.id, true)),
      );
    // An error message has already been shown.
    const memberships = await this.#loader.duringVisit(read).catch(() => null);
    // Null means that loading failed. An empty list is not null, so it continues to the message
    // about a missing membership.
    if (!memberships) return;
    const found = memberships.find(({ id }) => id === membershipId);
    if (!found) {
      this.#toast.danger('Membership no longer exists');
      // The record still points to a membership that is gone, so it is loaded again.
      return this.refresh();
    }
    const membership = new ClientMembershipModel(found);
    // Pausing is offered only for a membership that is not paused already.
    const inputs = { membership, client, isDebitsuccessConnected: true, isShowPause: !membership.is_paused };
    if (await this.#modal.openModal(MembershipRecurringPaymentScheduleComponent, inputs))
      await this.#changed();
  }
}
