/*
 * Takes a client's decision about a class through a question, a request and a result. Booking has
 * a path of its own: one run at a time, a card if it is missing, a fresh look at the permission
 * before a card payment, and then the write, which may ask about a double booking. Joining or
 * leaving a waiting list and cancelling instead hand their question and request to the shared
 * change service. Their questions name the class and the client in the same way.
 */
import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { ClientService } from '@core/people/client.service';
import { loadForClientText } from '@core/people/for-client-text';
import { PricePipe } from '@core/pipes/price.pipe';
import { now } from '@core/records/clock';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { cancelNotice } from '../cancel-window';
import { EventChanges } from '../event-changes.service';
import { EventConstants as Event } from '../event.constants';
import type { EventModel } from '../event.model';
import { BookingPermissionModel } from './booking-permission.model';
import {
  type BookingParams,
  bookingParams,
  bookingText,
  doubleBookingQuestion,
  needsPayMethod,
  preBookingPermission,
} from './booking-rules';

/**
 * Lets clients book and cancel classes, and join and leave waiting lists. Each method asks, sends the
 * request, shows the result, and resolves to whether it was done. The event lists are then marked as changed.
 */
@Injectable({ providedIn: 'root' })
export class ClassBooking extends BaseDataService {
  readonly #alert = inject(AlertService);
  readonly #changes = inject(EventChanges);
  readonly #clients = inject(ClientService);
  readonly #gateway = inject(PaymentGatewayService);
  readonly #loader = inject(LoaderService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);
  /**
   * The service is a singleton and the guard isn't told which class is booked, so while one
   * booking runs, it also holds off one for another class.
   */
  readonly #booking = new Guard();

  readonly getBookingPermission = (fields: ServerRecord) =>
    this.hapiGet(Event.GET_BOOKING_PERMISSION_REQUEST, fields);

  /** Loads whether the client can book and how, with a payment option preselected. Rejects if that fails. */
  async loadBookingPermission(fields: Readonly<Record<string, unknown>>): Promise<BookingPermissionModel> {
    // The request is made inside this function so that the loader covers it from start to end.
    const read = async () => payloadOf<object>(await lastValueFrom(this.getBookingPermission(fields)));
    return preBookingPermission(await this.#loader.during(read));
  }

  /**
   * Books a class with the chosen payment option. Clients without a card are first asked to add one. If this
   * resolves to false, the class may still be booked, on another phone or by a request whose reply was lost.
   */
  readonly onBookingClass = async (
    { id }: Pick<EventModel, 'id'>,
    permission: BookingPermissionModel,
    cost: number,
  ): Promise<boolean> => {
    const booked = await this.#booking.run(async () => {
      // Without a card there is nothing to charge, so closing the dialog ends the booking before
      // anything is sent.
      if (needsPayMethod(permission) && !(await this.#gateway.openClientPay())) return false;
      // A permission that offers no way to pay gives no params. The messages are shown before that
      // check, so the client still learns about the problem.
      const { params, problem, info } = bookingParams(permission, id);
      if (info) this.toast.info(info);
      if (problem) this.toast.danger(problem);
      if (!params) return false;
      // Only a card payment needs a confirmation. With mode 'deduct_package', for example, the
      // request is sent right away.
      const isByCard = params.mode === BookingPermissionModel.PAY_WITH_CARD;
      return (!isByCard || (await this.#isAgreed(id, cost))) && this.#sendBooking(params);
    });
    // The guard gives undefined for a call that it turned down, which callers see as a booking
    // that wasn't made.
    return booked ?? false;
  };

  /** Asks before charging the client, unless a relative has just made this booking. */
  async #isAgreed(event_id: string | undefined, cost: number): Promise<boolean> {
    // Remembered before the wait, because the client can move to another page while the permission
    // loads. The payment question would then appear out of context.
    const page = location.pathname;
    // The permission that the page holds may be outdated by now, so it is read again just before
    // the charge.
    const { already_booked } = await this.loadBookingPermission({ event_id });
    if (already_booked || location.pathname !== page) return false;
    const header = 'Payment Confirmation';
    // The message is markup. It shows the caller's cost, so 18 appears as 18.00, whatever the
    // second read says about prices.
    const message = `Are you sure you want to purchase this class for ${this.#price.transform(cost)}?<br/>The payment will be processed immediately.`;
    // The answer can also be 'no' or 'closed', and neither may lead to a charge.
    return (await this.#alert.ask({ header, message })) === 'yes';
  }

  async #sendBooking(params: BookingParams): Promise<boolean> {
    const booked = await this.#writes.runWrite({
      // This can run twice. If the reply reports a double booking and the client agrees, the
      // second request repeats the params with the answer added, as in force_book: true.
      send: (answers) => this.hapiSet(Event.BOOK_CLASS_REQUEST, { ...params, ...answers }),
      questionIn: doubleBookingQuestion,
      ok: 'Class booked',
      refused: 'Unable to book class',
    });
    if (booked) this.state.markEventsChanged();
    return Boolean(booked);
  }

  readonly onJoinWaitingList = async (
    permission: BookingPermissionModel,
    event: EventModel,
  ): Promise<boolean> => {
    // The server gets back what the permission listed as seen, together with the event.
    const request = { event_id: event.id, seen: permission.seen };
    const { waiting_list_join_confirmation_condition: price } = permission;
    // Each inner array is one paragraph, and its entries are lines.
    const paragraphs = [
      [price && `<b>${price}</b>`, await this.#about(event)],
      [
        'If you join the waiting list and a spot becomes available, you will be immediately booked in and sent a confirmation email.',
        cancelNotice(event, now(), { isWaiting: true }),
      ],
      ['Do you still wish to join the waiting list?'],
    ];
    // Empty lines are dropped before joining, so a missing price or an empty cancellation notice
    // leaves no blank line. Lines are separated by one break and paragraphs by two.
    const message = paragraphs.map((lines) => lines.filter(Boolean).join('<br/>')).join('<br/><br/>');
    return this.#changes.change({
      ask: { header: 'Join Waiting List', message },
      send: () => this.hapiSet(Event.JOIN_WAITING_LIST_REQUEST, request),
      ok: 'You have been added to the waiting list',
      refused: 'Unable to add you to the waiting list',
    });
  };

  readonly onLeaveWaitingList = async (event: EventModel): Promise<boolean> => {
    // The text is awaited before the change starts, so the question opens with the names already
    // in it.
    return this.#changes.change({
      ask: {
        header: 'Leave Waiting List',
        message: `Are you sure you want to remove yourself from the waiting list for this class?<br/>${await this.#about(event)}`,
      },
      send: () => this.hapiSet(Event.LEAVE_WAITING_LIST_REQUEST, { event_id: event.id }),
      ok: 'You have been removed from the waiting list',
      refused: 'Unable to remove you from the waiting list',
    });
  };

  readonly onCancelClass = async (event: EventModel): Promise<boolean> => {
    // Read before asking, so that the question can say what is refunded. If this rejects, the
    // client isn't asked and nothing is cancelled.
    const what = await this.readCancellation(event);
    return this.#changes.change({
      ask: {
        header: 'Cancel booking confirmation',
        message: `Are you sure you want to cancel this class booking?<br/>${what}`,
      },
      // As a function, the request is made only after the client has agreed.
      send: () => this.hapiSet(Event.CANCEL_BOOKED_CLASS_REQUEST, { event_id: event.id, date: event.date }),
      rule: 'payload',
      ok: 'Class booking has been cancelled',
      refused: 'Unable to cancel this booking',
    });
  };

  /**
   * Names the booking to cancel, and what the client gets back (markup). Rejects if there is no such booking.
   */
  async readCancellation(event: EventModel): Promise<string> {
    const request = this.hapiGet(Event.GET_CANCELLATION_BOOKED_CLASS_REQUEST, { event_id: event.id });
    const read = async () =>
      payloadOf<{ readonly refund_notification?: string | null }>(await lastValueFrom(request));
    const { refund_notification } = await this.#loader.duringVisit(read);
    // Without a refund text, the result is just the booking, with no break at the end.
    return [await this.#about(event), refund_notification].filter(Boolean).join('<br/>');
  }

  async #about(event: EventModel): Promise<string> {
    // The user is read at the time of the call, so the text follows a change of the signed-in
    // user.
    return bookingText(event, await loadForClientText(this.#clients, this.state.globalState.user()));
  }
}
