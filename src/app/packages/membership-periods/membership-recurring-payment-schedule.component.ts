/*
 * Lets the user edit the price, duration and start date of a client's membership beside its list
 * of payment periods. Saving checks the fields, stores amounts typed in the list, may ask for
 * confirmation and then merges the terms with the latest stored record. Pausing, resuming and
 * removing a pause or a linked schedule first offer to save open edits through the same `#store`,
 * so they act on a stored state. After a change the window closes through `#close`, whose result
 * tells the opener that something changed and, after a cancel, which lists to reload.
 */
import { Component, computed, inject, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { banOutline, pauseOutline, playOutline, timeOutline } from 'ionicons/icons';
import { RepeatTypes } from '@core/constants/repeat-types';
import { MergeService } from '@core/data/merge.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { MembershipModel } from '@app/catalogue/membership.model';
import type { ClientMembershipModel } from '../client-membership.model';
import { unpaidQuestion } from '../kept-bookings';
import { startDateError } from '../membership-card';
import { MembershipPauseComponent } from '../membership-pause/membership-pause.component';
import { MembershipService } from '../membership.service';
import { MembershipPaymentScheduleEvents } from './membership-payment-schedule-events.component';

addIcons({ banOutline, pauseOutline, playOutline, timeOutline });

/**
 * The result after a change. Leaving without changes dismisses the window with no result, so the
 * opener can tell the two apart.
 */
interface Changed {
  readonly dismissed: true;
  readonly isChanges: true;
  /** The lists that need to reload, if not only the active one. */
  readonly mode?: string;
}

/** Edits the terms and payment periods of a client's membership, and pauses or cancels it. */
@Component({
  selector: 'app-membership-recurring-payment-schedule-component',
  imports: [FORM, IonIcon, MembershipPaymentScheduleEvents, ModalFrameComponent, SaveFooterComponent],
  templateUrl: './membership-recurring-payment-schedule.component.html',
  styles: `
    .quiet {
      color: var(--text-2);
    }

    .remove {
      padding: 0 var(--side);
    }
  `,
})
export class MembershipRecurringPaymentScheduleComponent {
  /**
   * Injected values come first because later fields, such as the gateway flag and the currency
   * sign, read them while the instance is being created.
   */
  readonly #business = inject(BusinessService);
  readonly #memberships = inject(MembershipService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #globalState = inject(StateService).globalState;
  /**
   * Read once on creation, so a change of gateway has no effect on a window that is already open.
   */
  readonly #isSpecialPaymentGateway = this.#business.isSpecialPaymentGateway();

  readonly handle = injectModal<Changed>();
  readonly membership = input.required<ClientMembershipModel>();
  readonly client = input.required<ClientModel>();
  /** Whether the client pays through Debitsuccess, where the price can't be changed. */
  readonly isDebitsuccessConnected = input(false);
  readonly viewOnly = input(false);
  readonly isShowChangeStartDate = input(false);
  readonly isShowPause = input(false);
  readonly isShowPauseOption = input(false);
  /** The gateway's name on the screen. */
  readonly setLinkedStr = input('');

  /**
   * The options are functions because required inputs and the required view child throw if they
   * are read while the fields are being initialised. `termsOf` can stand below the class because
   * this runs when an instance is created, after the whole module has been evaluated.
   */
  protected readonly edited = new EditedForm('membership', {
    opened: () => this.membership(),
    comparedValues: termsOf,
    // Amounts typed in the list aren't part of the membership record, so comparing the terms alone
    // would miss them.
    hasUnsavedRows: () => this.list().hasTyped(),
    isDiscardable: () => this.isHideSave(),
    save: () => this.onSave(),
  });
  protected readonly record = this.edited.form;
  protected readonly entry = fields(this.record);
  protected readonly currencySign = this.#globalState.currencySign;
  /**
   * Exists once the template has rendered. Read it in handlers and callbacks, not in field
   * initialisers.
   */
  protected readonly list = viewChild.required(MembershipPaymentScheduleEvents);
  /**
   * While this is false, Save stays visible whatever the gateway is.
   */
  protected readonly isNotAllowEditMembership = signal(false);
  /**
   * If formatting gives an empty day, the label is empty too, instead of the word "Assigned" on
   * its own.
   */
  protected readonly assignDate = computed(() => {
    const day = format('dd MMM yyyy', this.membership().created_date, DATE_TIME_PATTERN);
    return day && `Assigned ${day}`;
  });
  /**
   * A term that matches no repeat type makes `find` return undefined. Spreading that adds nothing,
   * so the result then holds just the title.
   */
  protected readonly period = computed(() => {
    const { term_period = '' } = this.membership();
    const words = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === term_period);
    return { title: RepeatTypes.titleOf(term_period), ...words };
  });
  /**
   * All three conditions must hold. With an ordinary gateway, or without the Debitsuccess
   * connection, Save is shown.
   */
  protected readonly isHideSave = computed(
    () => this.#isSpecialPaymentGateway && this.isDebitsuccessConnected() && this.isNotAllowEditMembership(),
  );
  /**
   * With an ordinary gateway the duration can be updated. With the special one, the membership
   * must be unconnected and editing must be allowed. Where it can't be updated, `errors` ignores a
   * missing duration, which the user would have no way to correct.
   */
  readonly #isAllowUpdateDuration = computed(
    () =>
      !this.#isSpecialPaymentGateway ||
      (!this.membership().clientpay_connected && !this.isNotAllowEditMembership()),
  );

  /**
   * The order here is the order on the screen. "Remove pause" and "Change pause" depend on the
   * same input, so they appear together, while "Resume" depends on the membership itself.
   */
  protected readonly footerActions = computed(() =>
    [
      { text: 'Cancel', icon: 'ban-outline', isShown: true, act: () => this.onCancel() },
      { text: 'Pause', icon: 'pause-outline', isShown: this.isShowPause(), act: () => this.onPause() },
      {
        text: 'Remove pause',
        icon: 'play-outline',
        isShown: this.isShowPauseOption(),
        act: () => this.onRemovePause(),
      },
      {
        text: 'Change pause',
        icon: 'time-outline',
        isShown: this.isShowPauseOption(),
        // Changing a pause opens the same window as setting one.
        act: () => this.onPause(),
      },
      {
        text: 'Resume',
        icon: 'play-outline',
        isShown: this.membership().is_paused,
        act: () => this.onResume(),
      },
    ].filter(({ isShown }) => isShown),
  );

  /**
   * An entry is either a message or a falsy value for a valid field. `!(owing > 0)` also catches
   * undefined and NaN, which `owing <= 0` would let through. For example, a membership opened at
   * 50 and set to 0 gets the price error, but one opened at 0 doesn't.
   */
  protected readonly errors = new FieldErrors(() => {
    const { owing, term_count, unlimited_membership, start_date } = this.record();
    return {
      // A free membership can stay free.
      owing:
        !(owing > 0) &&
        this.edited.opened().owing > 0 &&
        'Payment amount must have value \u200b\u200bgreater than 0',
      term_count:
        !unlimited_membership &&
        !(term_count > 0) &&
        this.#isAllowUpdateDuration() &&
        'Duration must have value \u200b\u200bgreater than 0',
      start_date:
        this.isShowChangeStartDate() &&
        startDateError(start_date, this.membership(), this.client(), this.#globalState.user()),
    };
  });

  /** Unpaid periods show the new price immediately. It is saved with the rest of the form. */
  protected onOwingChange(amount: number): void {
    // An empty or zero amount isn't passed on. Going back to the opened price is passed as null:
    // with 50 opened, typing 60 sends 60 to the list, and typing 50 again sends null.
    if (amount) this.list().onOwingChange(amount === this.edited.opened().owing ? null : amount);
  }

  /** Each period is saved on its own, so there can be changes even if the user doesn't tap "Save". */
  protected readonly leave = () => (this.list().isChanged() ? this.#close() : this.handle.dismiss());

  /**
   * Storing and closing are separate so that `#offerToSave` can store the edits and keep the
   * window open.
   */
  protected readonly onSave = async (): Promise<void> => {
    if (await this.#store()) await this.#close();
  };

  /**
   * Resolves to true if the terms were stored, and to false if a check, the list, the user or the
   * merge stopped it. Callers go on only after true.
   */
  async #store(): Promise<boolean> {
    // The order matters: while a field is invalid, the typed rows aren't sent. Once they are
    // stored, nothing below undoes them, even if the user declines the question that follows.
    if (!this.errors.check() || !(await this.list().storeTyped())) return false;
    const { id, clientpay_recurring_payment_id } = this.membership();
    const { owing } = this.record();
    // Asks only about a new price on a membership without a recurring payment id. Changing 50 to
    // 60 asks if there is no id, but changing just the duration doesn't.
    const mustAsk = !clientpay_recurring_payment_id && owing !== this.edited.opened().owing;
    const costNote = markup`The new price is <b>${this.#price.transform(owing)}</b> per ${this.period().title}.`;
    if (mustAsk && !(await this.#memberships.openWaringBeforeSave(id, 'any changes', costNote))) return false;
    // The opened, typed and latest states are all cut down to the same four terms, so differences
    // in other fields of the membership play no part. The duration and its unlimited flag are
    // grouped, as the count has no meaning while the membership is unlimited.
    const saved = await this.#merges.save({
      opened: termsOf(this.edited.opened()),
      typed: termsOf(this.record()),
      // Read at the time of saving, because the record may have changed since the window was
      // opened.
      read: async () => termsOf(await this.#memberships.getLatest(this.membership())),
      // `answers` is spread last, so an answer to the question about bookings can replace
      // `ask_booked`.
      send: (terms, answers) =>
        this.#memberships.editClientMembership({
          mode: 'edit_membership',
          membership_client_id: id,
          ...terms,
          ask_booked: 1,
          ...answers,
        }),
      questionIn: unpaidQuestion('Edit membership', 'Save'),
      together: [['term_count', 'unlimited_membership']],
      names: { term_count: 'Membership duration', owing: 'Price' },
      ok: 'Membership has been updated',
      refused: 'Unable to update membership',
      ignoresServiceText: true,
    });
    if (!saved) return false;
    this.edited.end();
    // Matters when the window stays open after storing. If the user saves through `#offerToSave`
    // and then backs out of pausing, `leave` still reports the change.
    this.list().isChanged.set(true);
    return true;
  }

  /**
   * Uses `#store` instead of `onSave`, which would close the window before the chosen action has
   * run.
   */
  readonly #offerToSave = () => this.edited.offerToSave(() => this.#store());

  /**
   * Unlike the other actions, this one doesn't offer to save open edits first. It passes a mode
   * because a cancelled membership affects more than the active list.
   */
  protected async onCancel(): Promise<void> {
    if (await this.#memberships.onCancel(this.membership())) await this.#close(MembershipModel.ALL_MODE);
  }

  /**
   * Serves both "Pause" and "Change pause". If the pause window closes without a result, this one
   * stays open.
   */
  protected async onPause(): Promise<void> {
    if (!(await this.#offerToSave())) return;
    const inputs = { membership: this.membership(), client: this.client() };
    if (!(await this.#modal.openModal(MembershipPauseComponent, inputs))) return;
    // Close the two windows one after the other, so that the user can see what happens.
    setTimeout(() => void this.#close(), 200);
  }

  /**
   * The pause is removed only after the offer to save has been settled, as `&&` stops at the first
   * false.
   */
  protected async onRemovePause(): Promise<void> {
    if ((await this.#offerToSave()) && (await this.#memberships.onRemovePause(this.membership())))
      await this.#close();
  }

  protected async onResume(): Promise<void> {
    if (!(await this.#offerToSave())) return;
    if (await this.#memberships.onResume(this.membership(), this.client())) await this.#close();
  }

  /**
   * Both the gateway's name and whether Paysmart is included are handed to the service, which does
   * the removal. A falsy result keeps this window open.
   */
  protected async onRemoveLinked(): Promise<void> {
    if (!(await this.#offerToSave())) return;
    const removed = await this.#memberships.onRemoveLinkedPaymentSchedule(
      this.membership(),
      this.client(),
      this.setLinkedStr(),
      this.#business.isIncludePaysmart(),
    );
    if (removed) await this.#close();
  }

  /**
   * Without a mode, the result leaves it undefined, which stands for the active list alone.
   */
  async #close(mode?: string): Promise<void> {
    await this.handle.dismiss({ dismissed: true, isChanges: true, mode });
  }
}

/** The fields that "Save" stores. */
const termsOf = ({ term_count, owing, unlimited_membership, start_date }: ClientMembershipModel) => ({
  term_count,
  owing,
  unlimited_membership,
  start_date,
});
