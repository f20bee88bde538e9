import { Injectable, type Signal, computed, inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import { doubleBookingQuestion, paysWithPaypal } from '@app/events/booking/booking-rules';
import { ClassBooking } from '@app/events/booking/class-booking';
import type { EventModel } from '@app/events/event.model';
import { type PaypalOutcome, PaypalService } from '@app/gateways/paypal/paypal.service';
import { type BookingType, bookingsState } from '../bookings.state';
import { keepChoice } from '../pay-options/pay-options';
import { canVisitStore } from './booking-offer';

const MY_BOOKINGS = '/tabs/bookings/my-booking';

/**
 * Leads a client through the booking pages: from a list of events, perhaps to the store, and back to the list.
 *
 *     ngOnEnter() {
 *       const parked = this.#flow.enter<Visit>('class_booking');
 *       const visit = parked ?? (this.#navParams.state as Visit);
 *       if (parked) … this.#flow.reload({ event_id }, this.permission)
 */
@Injectable({ providedIn: 'root' })
export class BookingFlow {
  readonly #alert = inject(AlertService);
  readonly #classes = inject(ClassBooking);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #paypal = inject(PaypalService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);

  /** Whether the client belongs to a family and doesn't have its master account. */
  readonly isSubClient = computed(() => Boolean(this.#state.globalState.user().parent_family_account_id));

  /** Whether to offer the client the store, to buy a package or membership for this booking. */
  readonly hasStore = (permission: BookingPermissionModel): boolean =>
    canVisitStore(permission, this.isSubClient());

  /**
   * Call this on each arrival at a booking page. Returns the state that it had before a visit to the store,
   * if there was one.
   */
  enter<T extends object>(type: BookingType): T | null {
    const { previousRoute } = this.#state;
    if (previousRoute.startsWith('/tabs/')) this.#state.mainPreviousRoute = previousRoute;
    const isBack = this.#navParams.state?.['bookingType'] === type;
    return isBack ? (this.#state.of(bookingsState).parked() as T | null) : null;
  }

  /** Reloads how an event can be booked. The client's latest payment option stays, if it is still available. */
  async reload(
    fields: Readonly<Record<string, unknown>>,
    known: Signal<BookingPermissionModel>,
  ): Promise<BookingPermissionModel> {
    const fresh = await this.#classes.loadBookingPermission(fields);
    return keepChoice(fresh, known());
  }

  /** Books one class with the chosen payment option, including PayPal. */
  book(event: EventModel, permission: BookingPermissionModel, cost: number): Promise<boolean> {
    if (!paysWithPaypal(permission)) return this.#classes.onBookingClass(event, permission, cost);
    const order = { bookClassId: event.id ?? '', seen: permission.seen };
    const texts = { ok: 'Class booked', refused: 'Unable to book class' };
    return this.payWithPaypal(() => this.#paypal.classPayment(order, doubleBookingQuestion), texts);
  }

  /** Books with a PayPal checkout, and shows the result. */
  async payWithPaypal(
    checkout: () => Promise<PaypalOutcome | undefined>,
    texts: { readonly ok: string; readonly refused: string },
  ): Promise<boolean> {
    const { status, orderId, problem } = (await checkout()) ?? {};
    // Without an order, the client has already been told why.
    if (!orderId || status === 'canceled') return false;
    // Even after a failure, as the service may still receive the payment.
    this.#state.markEventsChanged();
    const isBooked = status === 'success' && !problem;
    if (isBooked) this.#toast.info(texts.ok);
    // A toast might disappear before it is read, and this is about money.
    else if (problem) await this.#alert.tell({ header: texts.refused, message: problem });
    else this.#toast.danger(texts.refused);
    return isBooked;
  }

  /**
   * Opens the store with what can pay for an event on this date. The store returns to the booking page of this type, which
   * then needs the state in `visit`.
   */
  async toStore(
    bookingType: BookingType,
    visit: object,
    date: string,
    { event_pay_options, restricPackages, restricMemberships }: BookingPermissionModel,
  ): Promise<void> {
    const { parked, storeVisit } = this.#state.of(bookingsState);
    parked.set(visit);
    storeVisit.set({
      bookingType,
      date,
      allowPackageIds: restricPackages,
      allowMembershipIds: restricMemberships,
      isOnlyPackageMembershipBooking:
        event_pay_options === BookingPermissionModel.PAY_WITH_MEMBERSHIP_PACKAGE,
    });
    this.#navParams.state = { bookingType };
    await this.#nav.navigateForward('/stores-booking-menu');
  }

  /** Returns to the list from which the client came. */
  readonly leave = async (): Promise<void> => {
    this.#navParams.state = null;
    await this.#nav.navigateBack(this.#state.mainPreviousRoute || MY_BOOKINGS);
  };

  /** Opens the page where a family switches accounts. */
  readonly toFamily = (): Promise<unknown> => this.#nav.navigateForward('/setting-menu');

  /**
   * Shows the client's bookings after a successful one. The event lists have already been marked as changed.
   */
  async finish(): Promise<void> {
    this.#navParams.state = null;
    this.#state.of(bookingsState).activeTab.set('upcoming');
    await this.#nav.navigateRoot(MY_BOOKINGS);
  }
}
