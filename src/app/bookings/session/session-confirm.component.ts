/*
 * Shows the chosen session in a modal and either sends a request to the trainer or books it, by
 * PayPal or through the event service. Opening it renews the payment options, and the submit
 * button's state, the restriction text and the way of paying are all derived from them. A success
 * closes the modal with the action "back"; a failed attempt renews the options and leaves it open,
 * unless sessions are no longer offered. Each way of closing returns the client's comment to the
 * page.
 */
import { Component, type OnInit, type Signal, computed, inject, input, signal } from '@angular/core';
import type { OneRecord } from '@core/data/one-record';
import { WriteService } from '@core/data/write.service';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { forClientText } from '@core/people/for-client-text';
import type { TrainerModel } from '@core/people/trainer.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { newKey } from '@core/records/new-key';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import {
  bookingParams,
  doubleBookingQuestion,
  isDisabledBooking,
  needsPayMethod,
  paysWithPaypal,
} from '@app/events/booking/booking-rules';
import { EventService } from '@app/events/event.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';
import { BookingService, isNoWayToPay } from '../booking.service';
import { EventBookingPayOptionsComponent } from '../pay-options/event-booking-pay-options.component';
import { BookingFlow } from '../flow/booking-flow.service';
import { type OwnSession, type SessionBookingModel, clockTime, momentText } from './session-booking';

const BOOKED = 'Session has been booked';
const REFUSED = 'Unable to book session';

export interface ConfirmResult {
  readonly dismissed: true;
  /** "back" if it was booked or requested, "buy" to open the store. */
  readonly action?: 'back' | 'buy';
  /**
   * Present however the modal was closed, so the page can keep the comment even if nothing was
   * booked.
   */
  readonly description: string;
  /**
   * Set only after a PayPal payment, for the page to show the booking before the service lists it.
   */
  readonly paypalBookedInfo?: OwnSession;
}

/** The client's choice, as shown to them. */
export interface SessionChoice {
  readonly trainer: TrainerModel;
  readonly session: SessionBookingModel;
  /** The location, duration and price. */
  readonly facts: readonly string[];
  readonly policy: string;
}

/**
 * The last step of booking a session: the client pays for it, or sends a request that the trainer answers.
 */
@Component({
  selector: 'app-bookings-session-confirm',
  imports: [
    AvatarRandomComponent,
    EventBookingPayOptionsComponent,
    FORM,
    ModalFrameComponent,
    RetryComponent,
    SaveFooterComponent,
  ],
  templateUrl: './session-confirm.component.html',
  styleUrl: './session-confirm.component.css',
})
export class BookingsSessionConfirm implements OnInit {
  readonly #bookings = inject(BookingService);
  readonly #events = inject(EventService);
  readonly #gateway = inject(PaymentGatewayService);
  readonly #paypal = inject(PaypalService);
  readonly #price = inject(PricePipe);
  protected readonly flow = inject(BookingFlow);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);
  protected readonly forClientText = forClientText();
  readonly handle = injectModal<ConfirmResult>();

  /** The page's own signal, as prices and other details may change while this is open. */
  readonly choice = input.required<Signal<SessionChoice>>();
  /**
   * The payment options, loaded together with the latest price. They keep the client's choice after this is
   * closed.
   */
  readonly ways = input.required<OneRecord<BookingPermissionModel>>();

  /**
   * The first call reads the input and the second the page's signal inside it, so a change on the
   * page reaches everything computed from this without reopening the modal.
   */
  protected readonly shown = computed(() => this.choice()());
  protected readonly session = computed(() => this.shown().session);
  protected readonly isRequestSession = this.#bookings.isAllowRequestSession;
  /** Once this is closed, the page keeps the comment. */
  readonly #edited = new EditedForm('comment', {
    opened: () => ({ description: this.session().description }),
    // Identifies what the comment belongs to. Without a template its part stays empty, as in
    // "1//2026-03-12/09:00AM". Duration and location are left out, so changing them keeps the same
    // id.
    recordId: () => {
      const { trainer_id, session_type_id = '', date, time } = this.session();
      return [trainer_id, session_type_id, date, time].join('/');
    },
    isQuiet: true,
  });
  protected readonly description = fields(this.#edited.form).description;
  /** The session is booked only once, even if the client tries again after a lost reply. */
  readonly #key = newKey();
  /**
   * Set at the start of #book, before any check can stop it, and not reset here. Sending a request
   * leaves it false.
   */
  protected readonly wasSubmitted = signal(false);
  protected readonly moment = computed(() => momentText(this.session()));
  /**
   * An empty model stands in until there is a record, so the values computed from this need no
   * null check.
   */
  protected readonly info = computed(() => this.ways().record() ?? new BookingPermissionModel());
  /** Why the client can't even request the session (markup). */
  protected readonly restriction = computed(() => {
    // Applies only to requests, and only when the client has no way of paying. The text may come
    // as a string or as an object with a message; anything else counts as no restriction.
    const { exist_way_of_payment, restricted_services_text: text } = this.info();
    if (!this.isRequestSession() || exist_way_of_payment) return '';
    return (typeof text === 'string' ? text : text?.message) ?? '';
  });
  /** Until the payment options have loaded, they may be those of another session. */
  protected readonly canSubmit = computed(
    () => !this.ways().isLoaded() || (!this.restriction() && !isNoWayToPay(this.info())),
  );
  /**
   * While the options load, this and canSubmit are both true: submitting is not ruled out yet, but
   * it has to wait.
   */
  protected readonly isDisabledSubmit = computed(
    () => !this.ways().isLoaded() || isDisabledBooking(this.info(), this.session().cost),
  );

  constructor() {
    closeWithPage(this.handle);
  }

  ngOnInit(): void {
    void this.#refresh();
  }

  /**
   * The page relies on the result built here, so close through this method and not through the
   * handle. An action or PayPal booking that was not given is left out of the result altogether.
   */
  protected readonly close = (
    action?: ConfirmResult['action'],
    paypalBookedInfo?: OwnSession,
  ): Promise<boolean> => {
    this.#edited.drop();
    return this.handle.dismiss({
      dismissed: true,
      description: this.description(),
      ...(action && { action }),
      ...(paypalBookedInfo && { paypalBookedInfo }),
    });
  };
  /**
   * Takes no arguments, so nothing a caller passes along can be mistaken for an action.
   */
  protected readonly back = () => this.close();

  protected readonly submit = (): Promise<unknown> =>
    this.isRequestSession() ? this.#sendRequest() : this.#book();

  /**
   * Sends the time as the slot spells it, "09:00AM", whereas a booking sends "09:00" from
   * #sessionData. No price goes with a request.
   */
  async #sendRequest(): Promise<void> {
    const { trainer_id, duration, date, time, location_id, session_type_id } = this.session();
    const request = {
      trainer_id,
      description: this.description(),
      duration: duration ?? 0,
      date,
      time,
      location_id,
      session_type_id: session_type_id ?? null,
    };
    const sent = await this.#writes.runWrite({
      send: () => this.#events.sendRequestSession(request),
      ok: 'Your session request has been sent',
    });
    if (sent) await this.close('back');
    else await this.#refresh();
  }

  /**
   * The business may have changed its price, now require approval, or no longer offer sessions. A relative
   * may have used a credit.
   */
  async #refresh(): Promise<void> {
    await this.ways().renew();
    // Closes without an action, so the page can tell this from a completed booking.
    if (!this.#bookings.isSessionOffered()) await this.close();
  }

  /**
   * The order matters: PayPal branches off before the card and option checks, and a payment method
   * must exist before the booking parameters are worked out. Leaving at any of these checks sends
   * nothing.
   */
  async #book(): Promise<void> {
    this.wasSubmitted.set(true);
    if (paysWithPaypal(this.info())) return this.#bookWithPaypal();
    if (needsPayMethod(this.info()) && !(await this.#gateway.openClientPay())) return;
    // Reads the options again, as they may have changed while the client was adding a payment
    // method. A notice can appear together with valid parameters, but without parameters the
    // booking stops here.
    const { params, problem, info } = bookingParams(this.info());
    if (info) this.#toast.info(info);
    if (problem) this.#toast.danger(problem);
    if (!params) return;

    const { cost, session_type_id } = this.session();
    // The price is sent as the session's cost only for a template. For 45 minutes at 80 an hour
    // without one, cost is null, while price_seen still tells the service that the client saw 60.
    const session_data = { ...this.#sessionData(), cost: session_type_id ? cost : null };
    // The payment options were loaded for the price of an hour.
    const options = { ...params, price_seen: cost };
    const price = this.#price.transform(cost);
    const booked = await this.#writes.runWrite({
      ...(params.mode === BookingPermissionModel.PAY_WITH_CARD && {
        ask: {
          header: 'Payment Confirmation',
          message: `Are you sure you want to purchase this session for ${price}?<br/> The payment will be processed immediately.`,
        },
      }),
      // The answers are spread last, so they win over an option of the same name. The key is the
      // same for every attempt from this modal.
      send: (answers) =>
        this.#events.bookSession({
          session_data,
          booking_options: { ...options, ...answers },
          session_key: this.#key,
        }),
      questionIn: doubleBookingQuestion,
      ok: BOOKED,
      refused: REFUSED,
    });
    // Even if this failed, as the reply may have been lost.
    this.#state.markEventsChanged();
    if (booked) await this.close('back');
    else await this.#refresh();
  }

  /**
   * Unlike #book, this sends the cost even without a template.
   */
  async #bookWithPaypal(): Promise<void> {
    const { cost, date, time, trainer_id, name = '' } = this.session();
    const bookSessionData = {
      session_data: { ...this.#sessionData(), cost },
      booking_options: { class_id: 0 },
    };
    const { seen } = this.info();
    const checkout = () => this.#paypal.sessionPayment({ bookSessionData, seen }, doubleBookingQuestion);
    if (!(await this.flow.payWithPaypal(checkout, { ok: BOOKED, refused: REFUSED }))) return this.#refresh();
    // The date must have the form "2026-03-12 09:00:00", because daySlots compares its characters
    // 11 to 16 with the start of a slot. With isNew set, that slot is no longer offered.
    await this.close('back', { name, trainer_id, date: `${date} ${clockTime(time)}:00`, isNew: true });
  }

  /**
   * The whole length goes into the minutes, so 90 minutes are sent as 0 hours and 90 minutes. Cost
   * is absent because the two callers treat it differently.
   */
  #sessionData() {
    const { session_type_id, trainer_id, location_id, duration, date, time } = this.session();
    return {
      session_type_id: session_type_id ?? null,
      trainer_id,
      location_id,
      duration_hours: 0,
      duration_mins: duration ?? 0,
      date,
      time: clockTime(time),
    };
  }
}
