import { Injectable, computed, inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { isEventListRoute } from '@core/utilities/routes';
import { type BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import { paysWithPaypal } from '@app/events/booking/booking-rules';
import { ClassBooking } from '@app/events/booking/class-booking';
import type { EventModel } from '@app/events/event.model';
import { type PaypalOutcome, PaypalService } from '@app/gateways/paypal/paypal.service';
import { type BookingType, type StoreLimits, bookingsState } from '../bookings.state';
import { keepChoice } from '../pay-options/pay-options';

const MY_BOOKINGS = '/tabs/bookings/my-booking';

/**
 * The way of a client through the pages that book: from a list of events, perhaps by the store, and back to the list.
 *
 *     ngOnEnter() {
 *       const parked = this.#road.enter<Visit>('class_booking');
 *       const visit = parked ?? (this.#navParams.state as Visit);
 *       if (parked) … this.#road.reload({ event_id }, permission)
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

  /** One of a family that has its account with somebody else. */
  readonly isSubClient = computed(() => Boolean(this.#state.globalState.user().parent_family_account_id));

  /** Each arrival at a page that books: what it had left for the store, if the client comes from there. */
  enter<T extends object>(type: BookingType): T | null {
    const { previousRoute } = this.#state;
    if (isEventListRoute(previousRoute)) this.#state.mainPreviousRoute = previousRoute;
    const isBack = this.#navParams.state?.['bookingType'] === type;
    return isBack ? (this.#state.of(bookingsState).parked() as T | null) : null;
  }

  /** Reads again how an event can be booked. The way to pay that the client has chosen stays, as long as it is offered. */
  async reload(
    fields: Readonly<Record<string, unknown>>,
    known: BookingPermissionModel,
  ): Promise<BookingPermissionModel> {
    return keepChoice(await this.#classes.loadBookingPermission(fields), known);
  }

  /** Books one class the way that its permission names, be that PayPal or any other. */
  book(event: EventModel, permission: BookingPermissionModel, cost: number): Promise<boolean> {
    if (!paysWithPaypal(permission)) return this.#classes.onBookingClass(event, permission, cost);
    const order = { bookClassId: event.id ?? '', seen: permission.seen };
    const texts = { ok: 'Class booked', refused: 'Unable to book class' };
    return this.payWithPaypal(() => this.#paypal.classPayment(order), texts);
  }

  /** Lets a PayPal checkout make the booking, and tells what came of it. */
  async payWithPaypal(
    checkout: () => Promise<PaypalOutcome | undefined>,
    texts: { readonly ok: string; readonly refused: string },
  ): Promise<boolean> {
    const { status, orderId, problem } = (await checkout()) ?? {};
    // Without an order the client has been told why.
    if (!orderId || status === 'canceled') return false;
    // Also after a failure: the service may yet hear of the payment.
    this.#state.markEventsChanged();
    const isBooked = status === 'success' && !problem;
    if (isBooked) this.#toast.info(texts.ok);
    // A message that goes by itself might go unread, and money is at stake.
    else if (problem) await this.#alert.tell({ header: texts.refused, message: problem });
    else this.#toast.danger(texts.refused);
    return isBooked;
  }

  /** Leaves for the store, which leads back to the page of this kind. `visit` is what that page needs again. */
  async toStore(bookingType: BookingType, visit: object, limits: StoreLimits = {}): Promise<void> {
    const { parked, storeVisit } = this.#state.of(bookingsState);
    parked.set(visit);
    storeVisit.set({ ...limits, bookingType });
    this.#navParams.state = { bookingType };
    await this.#nav.navigateForward('/stores-booking-menu');
  }

  /** Back to the list that the client came from. */
  readonly leave = async (): Promise<void> => {
    this.#navParams.state = null;
    await this.#nav.navigateBack(this.#state.mainPreviousRoute || MY_BOOKINGS);
  };

  /** To where a family changes to another one's account. */
  readonly toFamily = (): Promise<unknown> => this.#nav.navigateForward('/setting-menu');

  /** After something was booked: to where it stands now. The lists have been marked by what has booked it. */
  async finish(): Promise<void> {
    this.#navParams.state = null;
    this.#state.of(bookingsState).activeTab.set('upcoming');
    await this.#nav.navigateRoot(MY_BOOKINGS);
  }
}
