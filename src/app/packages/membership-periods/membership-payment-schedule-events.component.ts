/*
 * Lists the payment periods of a membership and carries out the changes a user makes to them.
 * Periods load into one shared signal; each is turned into a row with its text, its permitted
 * actions and its own save function. After a successful change the matching period is replaced in
 * that signal, which redraws the row, and isChanged is set for the host. A host can also pass in
 * an unsaved membership price, which is applied to the loaded periods and again after every
 * reload.
 */
import { Component, type OnInit, computed, inject, input, output, signal, viewChildren } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { isFuture, parse } from '@core/records/days';
import { markup } from '@core/records/markup';
import { PeriodRowComponent, saveTypedAmounts } from '@core/ui/period-row/period-row.component';
import { RESTORE_PERIOD, retryPayment } from '@core/ui/period-row/period-questions';
import { periodText } from '@core/ui/period-row/period-text';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { MembershipModel } from '@app/catalogue/membership.model';
import type { ClientMembershipModel } from '../client-membership.model';
import { MembershipPeriodModel } from '../membership-period.model';
import { periodActions, repriced } from '../membership-periods';
import { MembershipService } from '../membership.service';
import { MembershipSkipPaymentPeriodComponent } from './membership-skip-payment-period.component';

addIcons({ informationCircleOutline });

const CANNOT_RESTORE =
  'Unable to restore this payment as it has already gone past the scheduled payment date. ' +
  'If still required, you can perform a manual payment instead';
/**
 * Shown when the membership has no recurring payment id, before a new amount is saved.
 */
const NOT_CONNECTED =
  "Please be advised that since this membership isn't connected to the recurring payment, any changes will also need to " +
  'be adjusted on the payment schedule separately';
/**
 * Used both in the request that restores a period and in the local update after it, so the row
 * shows what was sent.
 */
const RESTORED = { deleted: false, skip_credits: false };

/**
 * The payment periods of a client's membership. Each can be skipped, restored, retried or get another amount.
 */
@Component({
  selector: 'app-membership-payment-schedule-events',
  imports: [IonIcon, PeriodRowComponent, RetryComponent, SkeletonComponent],
  template: `
    <h2 class="heading">Payment schedule event</h2>
    <app-retry [lists]="[periods]" />
    @if (!periods.isLoaded() && !periods.hasFailed()) {
      <app-skeleton kind="lines" [count]="6" />
    }
    @for (row of rows(); track row.period.id) {
      <app-period-row
        [controlId]="'recurring-payment-period-' + $index"
        [amount]="row.period.amount"
        [state]="row.period.label"
        [text]="row.text"
        [isSkipped]="row.isSkipped"
        [actions]="row.actions"
        [save]="row.save"
        (skip)="onDelete(row.period)"
        (restore)="onUndo(row.period)"
        (retry)="onRetry(row.period)"
      />
    }
    @if (hasMorePeriods()) {
      <p class="info">
        <ion-icon name="information-circle-outline" />
        <span>
          Only showing a few first periods. This membership will automatically rollover unless you manually
          cancel it.
        </span>
      </p>
    }
  `,
})
export class MembershipPaymentScheduleEvents implements OnInit {
  readonly #alert = inject(AlertService);
  readonly #memberships = inject(MembershipService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #toast = inject(ToastService);
  /**
   * Read once when the component is created, and used for every row's actions from then on.
   */
  readonly #hasFixedAmounts = inject(BusinessService).isSpecialPaymentGateway();

  readonly membership = input.required<ClientMembershipModel>();
  readonly client = input.required<ClientModel>();
  readonly viewOnly = input(false);
  /** Emits after each load whether the membership can no longer be edited. */
  readonly setAllowEditMembership = output<boolean>();

  readonly periods = new Choices('payment periods', () => this.#load());
  /**
   * The same signal that the loader fills, not a copy. Updating it changes the displayed rows
   * directly, and the next load replaces those updates.
   */
  readonly paymentPeriods = this.periods.rows;
  /** Whether a change may have affected what the client has or owes. */
  readonly isChanged = signal(false);
  /**
   * Empty until rows have rendered, so hasTyped is false while the periods load.
   */
  protected readonly periodRows = viewChildren(PeriodRowComponent);
  /** Whether typed amounts haven't been saved. */
  readonly hasTyped = computed(() => this.periodRows().some((row) => row.isChanged()));
  readonly storeTyped = () => saveTypedAmounts(this.periodRows());
  /** An unsaved price, which periods that load later must show too. */
  readonly #owing = signal<number | null>(null);

  protected readonly rows = computed(() =>
    this.paymentPeriods().map((period) => ({
      period,
      text: periodText(period.period_start, period.period_end),
      isSkipped: period.deleted || period.skip_credits || period.is_paused_period,
      actions: this.viewOnly() ? {} : periodActions(period, this.#hasFixedAmounts),
      // Bound to its own period, so the row component can save by passing just the amount.
      save: (amount: number) => this.#saveAmount(period, amount),
    })),
  );
  /**
   * Waits for the load, so the note doesn't appear above or without the periods it speaks of.
   */
  protected readonly hasMorePeriods = computed(
    () => this.periods.isLoaded() && this.membership().unlimited_membership,
  );

  ngOnInit(): void {
    // Loading reads the required inputs, which are set by now but weren't during construction.
    void this.periods.load();
  }

  /** Null restores the stored price and reloads the periods, as some may have their own amounts. */
  onOwingChange(amount: number | null): void {
    // Also covers the first call with null: nothing was overridden, so no reload is needed.
    if (amount === this.#owing()) return;
    // Must be set before the reload, because #load reads it to decide between stored and
    // overridden prices.
    this.#owing.set(amount);
    if (amount === null) void this.periods.load();
    else this.paymentPeriods.update((periods) => repriced(periods, amount));
  }

  async #load(): Promise<readonly MembershipPeriodModel[]> {
    const fields = { mode: MembershipModel.ACTIVE_MODE, client_id: this.client().id };
    const reply = await lastValueFrom(this.#memberships.getPaymentPeriods(this.membership().id, fields));
    const periods = rowsOf(reply).map((row) => new MembershipPeriodModel(row));
    // The flag is taken from the first period. With no periods the host is told false, so the
    // membership counts as editable.
    this.setAllowEditMembership.emit(periods[0]?.membership_is_not_editable ?? false);
    // Read after the reply has arrived, so a price typed while the request was running is still
    // applied.
    const owing = this.#owing();
    return owing === null ? periods : repriced(periods, owing);
  }

  /**
   * Finds the period by id in the current list, because the list may have been updated since the
   * action began. The replacement is a new object, which makes the signal notify; label is a
   * getter and follows the new flags by itself. An id no longer in the list changes no row, but
   * still sets isChanged.
   */
  #change({ id }: MembershipPeriodModel, changes: Partial<MembershipPeriodModel>): void {
    this.isChanged.set(true);
    this.paymentPeriods.update((periods) =>
      periods.map((period) =>
        period.id === id ? new MembershipPeriodModel({ ...period, ...changes }) : period,
      ),
    );
  }

  /**
   * Has three results: null when the user answers "no" to the notice, false when the notice ends
   * in some other way without a "yes" or when changePeriod gives null, and true otherwise.
   */
  async #saveAmount(period: MembershipPeriodModel, amount: number): Promise<boolean | null> {
    const { id, clientpay_recurring_payment_id } = this.membership();
    // Without a linked recurring payment, the user must first accept that the payment schedule has
    // to be adjusted separately.
    if (!clientpay_recurring_payment_id) {
      const sum = this.#price.transform(amount);
      const message = markup`The new amount for ${periodText(period.period_start, period.period_end)} is <b>${sum}</b>.<br/><br/>${NOT_CONNECTED}`;
      const question = { header: 'Change Amount', message, yes: 'Accept', no: 'Close' };
      const answer = await this.#alert.ask(question);
      if (answer !== 'yes') return answer === 'no' ? null : false;
    }
    const saved = await this.#memberships.changePeriod({
      send: () => this.#memberships.saveRecurringAmount(id, period.id, amount),
      ok: 'Amount has been changed successfully',
      refused: 'Unable to change amount of this period',
    });
    // Clearing can_be_repriced protects the amount set by hand. If this period is saved at 30 and
    // the membership price is then typed as 60, repriced leaves it at 30 while periods that can be
    // repriced go to 60.
    if (saved) this.#change(period, { amount, can_be_repriced: false });
    return saved !== null;
  }

  protected async onDelete(period: MembershipPeriodModel): Promise<void> {
    const inputs = { period, membership: this.membership(), client: this.client() };
    // The modal does the skipping itself and returns the changed fields. Closing it without a
    // result leaves the row alone.
    const result = await this.#modal.openModal(MembershipSkipPaymentPeriodComponent, inputs);
    if (result) this.#change(period, result.period);
  }

  protected async onUndo(period: MembershipPeriodModel): Promise<void> {
    // Still needed although periodActions looks at the date: a failed, deleted period offers
    // restore whatever its start. A list left open past the start day ends up here as well.
    if (!isFuture(parse(period.period_start))) {
      await this.#alert.info(CANNOT_RESTORE, 'Confirmation');
      return;
    }
    const { id, isEnableSuspFee, skip_charge, susp_fee } = period;
    // The fee is sent just when it was added after the periods were loaded; otherwise the request
    // leaves it out.
    const fee = isEnableSuspFee ? { susp_fee } : {};
    const saved = await this.#memberships.changePeriod({
      ask: RESTORE_PERIOD,
      // Sends skip_charge back with the value it has and resets the two flags in RESTORED. The
      // same reset is applied to the row once the service accepts.
      send: () => this.#memberships.saveRecurringPeriod({ id, skip_charge, ...RESTORED, ...fee }),
      ok: 'Period was restored successfully',
      refused: 'Unable to restore this period',
    });
    if (saved) this.#change(period, RESTORED);
  }

  protected async onRetry(period: MembershipPeriodModel): Promise<void> {
    const amount = this.#price.transform(period.amount);
    const saved = await this.#memberships.changePeriod({
      ask: retryPayment(this.client().shownName, amount),
      send: () => this.#memberships.retryRecurringPeriod(period.id),
      refused: 'Unable to retry this period',
      ignoresServiceText: false,
    });
    if (!saved) return;
    // The service's own text is the success message here, which is why no ok text is passed above.
    this.#toast.info(String(saved['success']));
    // Updates the row at once, before the reload finishes. The failed flag has to be cleared along
    // with setting paid, because label tests failed first and would otherwise keep showing
    // "Failed". With completed set, the row also stops offering actions, so it can't be retried
    // meanwhile.
    this.#change(period, {
      ...RESTORED,
      failed: false,
      paid: true,
      completed: true,
      recurring_item_paid: true,
    });
    // Bank payments take a few days. Only the service knows whether this one is paid or pending.
    await this.periods.load();
  }
}
