/*
 * Asks how to skip one payment period and sends the choice to the server. Both buttons lead to
 * `#skip` and differ only in whether the linked charge is skipped too. It checks the typed fee,
 * asks for confirmation, saves, and closes with a new period object that holds the accepted state.
 * If any of these steps fails or is declined, the window stays open with the user's entries.
 */
import { Component, ElementRef, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { Guard } from '@core/feedback/guard';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { periodText } from '@core/ui/period-row/period-text';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { ClientMembershipModel } from '../client-membership.model';
import { MembershipPeriodModel } from '../membership-period.model';
import { MembershipService } from '../membership.service';
import { unpaidQuestion } from '../kept-bookings';

addIcons({ informationCircleOutline });

/** Skips a payment period of a client's membership, with or without its charge and credits. */
@Component({
  selector: 'app-membership-skip-payment-period-component',
  imports: [FORM, IonIcon, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Skip period">
      @if (isLinked()) {
        <p class="info">
          <ion-icon name="information-circle-outline" />
          <span
            >Would you like to skip this upcoming payment only, or also skip the charge that goes with
            it?</span
          >
        </p>
      }
      <app-switch-field
        [label]="'Skip membership credits between dates ' + duration()"
        [(isOn)]="entry.skip_credits"
      />
      @if (canHaveFee()) {
        <app-switch-field label="Add suspension fee" [(isOn)]="isEnableSuspFee" />
        @if (isEnableSuspFee() && !period().susp_fee) {
          <app-field label="Suspension fee" [isShort]="true">
            <app-number-control
              decimal="true"
              controlId="skip-recurring-payment-period-sups"
              [min]="0"
              [prefix]="currencySign()"
              [(model)]="entry.susp_fee"
            />
          </app-field>
        }
      }
      <app-save-footer
        slot="foot"
        [text]="isLinked() ? 'Skip both payment & charge' : 'Accept & continue'"
        [save]="isLinked() ? skipBoth : skipPayment"
      >
        @if (isLinked()) {
          <button type="button" class="quiet-button" (click)="skipPayment()">Skip payment only</button>
        }
      </app-save-footer>
    </app-modal-frame>
  `,
})
export class MembershipSkipPaymentPeriodComponent {
  readonly #memberships = inject(MembershipService);
  readonly #price = inject(PricePipe);
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Both buttons share this guard, so the two ways of skipping are run through one place and not
   * independently.
   */
  readonly #skipping = new Guard();
  protected readonly currencySign = inject(StateService).globalState.currencySign;

  readonly handle = injectModal<{ readonly dismissed: true; readonly period: MembershipPeriodModel }>();
  readonly period = input.required<MembershipPeriodModel>();
  readonly membership = input.required<ClientMembershipModel>();
  readonly client = input.required<ClientModel>();

  /**
   * Holds the edits. It starts from the input and is reset if another period is passed in, while
   * `period` itself keeps pointing to the one that was opened.
   */
  readonly #record = linkedSignal(() => this.period());
  protected readonly entry = fields(this.#record);
  protected readonly isEnableSuspFee = signal(false);
  protected readonly duration = computed(() =>
    periodText(this.period().period_start, this.period().period_end),
  );
  /**
   * Decides between one button and two. If it is false, the main button skips the payment and
   * sends `skip_charge` as false.
   */
  protected readonly isLinked = computed(() =>
    Boolean(this.client().force_clientpay_type && this.membership().clientpay_recurring_payment_id),
  );
  /**
   * Doesn't depend on the client's forced payment type, so a fee can be offered even where there
   * is a single button.
   */
  protected readonly canHaveFee = computed(() => {
    const { clientpay_recurring_payment_id, clientpay_debitsuccess_schedule_id } = this.membership();
    return Boolean(clientpay_recurring_payment_id && clientpay_debitsuccess_schedule_id);
  });

  /**
   * Arrow functions keep `this` when the template hands them to the footer as plain values.
   */
  protected readonly skipBoth = () => this.#skipping.run(() => this.#skip(true));
  protected readonly skipPayment = () => this.#skipping.run(() => this.#skip(false));

  async #skip(skip_charge: boolean): Promise<void> {
    // Comes first, so that an invalid fee stops the skip before the user is asked to confirm
    // anything.
    if (!this.#amounts.areValid(this.#element)) return;
    const { id, skip_credits, susp_fee } = this.#record();
    const skipped = { skip_charge, skip_credits, deleted: true };
    // With the switch off, the fee is left out instead of being sent as 0, so a stored fee stays
    // as it is. If the period already has a fee of 15, no input is shown, and switching the fee on
    // sends that 15 from the record.
    const fee = this.isEnableSuspFee() ? { susp_fee } : {};
    const sums = this.isEnableSuspFee()
      ? markup`The suspension fee is <b>${this.#price.transform(susp_fee)}</b>.`
      : '';
    const { id: membershipId } = this.membership();
    // Declining ends here, before anything is sent.
    if (!(await this.#memberships.openWaringBeforeSave(membershipId, 'skipping this period', sums))) return;
    // `send` takes the answers as an argument, so the same change can be sent with an answer about
    // booked events. They are spread after `ask_booked` and can replace it.
    const saved = await this.#memberships.changePeriod({
      send: (answers) =>
        this.#memberships.saveRecurringPeriod({ id, ...skipped, ...fee }, { ask_booked: 1, ...answers }),
      ok: 'Period was skipped successfully',
      refused: 'Unable to skip this period',
      questionIn: unpaidQuestion('Skip period', 'Skip'),
    });
    if (!saved) return;
    const isEnableSuspFee = this.isEnableSuspFee();
    // Later spreads win: the opened period is the base, and the accepted flags and the fee go on
    // top. Without a fee, the period keeps the one it had.
    const period = new MembershipPeriodModel({ ...this.period(), ...skipped, ...fee, isEnableSuspFee });
    await this.handle.dismiss({ dismissed: true, period });
  }
}
