import { Injectable, inject } from '@angular/core';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { now } from '@core/records/clock';
import { isTrue } from '@core/records/numbers';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { BookingPermissionModel } from '../booking/booking-permission.model';
import { withLatestDetails } from '../booking/booking-rules';
import { ClassBooking } from '../booking/class-booking';
import type { EventModel } from '../event.model';
import { type EventDisplay, isOutdated } from './event-display';

/**
 * Navigation state of the pages that open when a client taps an event: "event-info" and the two for booking
 * classes.
 */
export interface ClientEventState {
  readonly event: EventModel;
  readonly eventDisplay: EventDisplay;
  /** For the booking pages. */
  readonly bookingInfo?: BookingPermissionModel;
}

/** Handles a client's tap on an event: shows it, or lets the client book, cancel or leave the waiting list. */
@Injectable({ providedIn: 'root' })
export class ClassTapService {
  readonly #classes = inject(ClassBooking);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #tap = new Guard();

  /** Set `isClasses` for lists of classes to book, where tapping a booked class cancels it. */
  async handle(
    event: EventModel,
    displayOf: (event: EventModel) => EventDisplay,
    isClasses: boolean,
  ): Promise<void> {
    const eventDisplay = displayOf(event);
    const { isBooked } = eventDisplay;
    const isOver = event.cancelled || event.start.getTime() < now();
    if (!isBooked && !isOver && isTrue(event.client_waiting_list.in))
      await this.#tap.run(() => this.#classes.onLeaveWaitingList(event));
    else if (!isTrue(event.class_enable_booking) || isOver || (isBooked && !isClasses))
      this.#open('/event-info', { event, eventDisplay });
    else if (isBooked) await this.#tap.run(() => this.#classes.onCancelClass(event));
    else await this.#tap.run(() => this.#book(event, displayOf));
  }

  async #book(known: EventModel, displayOf: (event: EventModel) => EventDisplay): Promise<void> {
    const page = location.pathname;
    const bookingInfo = await this.#classes.loadBookingPermission({ event_id: known.id });
    if (location.pathname !== page) return;
    if (bookingInfo.already_booked) {
      // For example by a parent, since the list was loaded.
      this.#refuse('You are already booked into this class.');
      return;
    }
    const event = withLatestDetails(known, bookingInfo);
    if (isOutdated(known, event)) this.#state.markEventsChanged();
    const state = { event, eventDisplay: displayOf(event), bookingInfo };
    if (isOfferedWithOthers(event)) {
      const { EventBookClassOptionsComponent } = await this.#loader.duringVisit(
        () => import('../popups/event-book-class-options.component'),
      );
      const choice = await this.#modal.openModal(EventBookClassOptionsComponent, state, 'modal-popup');
      if (choice)
        this.#open(choice.isMultiBooking ? '/event-classes-booking' : '/event-class-booking', state);
    } else if (bookingInfo.class_details?.is_full_class) await this.#wait(event, bookingInfo);
    else this.#open('/event-class-booking', state);
  }

  async #wait(event: EventModel, bookingInfo: BookingPermissionModel): Promise<void> {
    const { disable_waiting_list, waiting_list_join_enabled, waiting_list_joined } =
      bookingInfo.class_details ?? {};
    if (waiting_list_joined) await this.#classes.onLeaveWaitingList(event);
    else if (!disable_waiting_list && waiting_list_join_enabled)
      await this.#classes.onJoinWaitingList(bookingInfo, event);
    // The last spot was taken after the list was loaded.
    else this.#refuse('Sorry, this class is already booked out');
  }

  #refuse(text: string): void {
    this.#toast.danger(text);
    this.#state.markEventsChanged();
  }

  #open(path: string, state: ClientEventState): void {
    this.#navParams.state = { ...state };
    void this.#nav.navigateForward(path);
  }
}

/** Several dates of a recurring class can be booked at once if it has free spots. */
function isOfferedWithOthers(event: EventModel): boolean {
  const { repeat_type, repeat_type_value, class_max_number, event_settings } = event;
  const isFull = class_max_number > 0 && Number(event_settings.class_left_spaces ?? 1) <= 0;
  return event.is_class && Boolean(repeat_type && repeat_type_value) && !isFull;
}
