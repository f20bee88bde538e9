import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, computed, effect, inject, input, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkCircle, chevronForward, informationCircleOutline } from 'ionicons/icons';
import type { Choices } from '@core/data/choices';
import { BusinessService } from '@core/people/business.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { now } from '@core/records/clock';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { BookingPermissionModel } from '../booking/booking-permission.model';
import { cancelWindow } from '../cancel-window';
import type { EventModel } from '../event.model';
import { ClassOfferComponent } from './class-offer.component';
import { ClassTapService } from './class-tap.service';
import { type EventView, classOffer } from './event-display';
import { EventMenuService } from './event-menu.service';
import type { EventRowLists } from './event-row-lists';

addIcons({ checkmarkCircle, chevronForward, informationCircleOutline });

/** Space for names that are still loading, so that rows don't grow and move away under a finger. */
const AWAITED = { trainer: '\u2007'.repeat(11), location: '\u2007'.repeat(7) };
const isAwaited = (list: Choices<unknown>) => !list.isLoaded() && !list.hasFailed();

/**
 * A session or class in a list. A tap opens a menu for staff, and the event or its booking for clients. After
 * a change, all event lists are marked as stale, and a `PagedList` reloads by itself.
 */
@Component({
  selector: 'app-event-item-component',
  imports: [
    AvatarRandomComponent,
    ClassOfferComponent,
    HelpTipDirective,
    IonIcon,
    NgTemplateOutlet,
    PlainDirective,
    PricePipe,
  ],
  templateUrl: './event-item.component.html',
  styleUrl: './event-item.component.css',
  host: { '[class.in-day]': 'isCalendarDayView()' },
})
export class EventItemComponent {
  readonly #business = inject(BusinessService);
  readonly #menu = inject(EventMenuService);
  readonly #state = inject(StateService);
  readonly #taps = inject(ClassTapService);

  readonly event = input.required<EventModel>();
  readonly lists = input.required<EventRowLists>();
  /** In the calendar's lists and day view, which have their own menu. */
  readonly isCalendarEvent = input(false);
  /** As a tile in the calendar's day view. */
  readonly isCalendarDayView = input(false);
  /** In the list of classes that clients can book: a tap books, joins the waiting list, or cancels. */
  readonly isClasses = input(false);
  /** Shows whether the client is booked in. */
  readonly showBookingStatus = input(false);
  /** A date of a class on a booking page, which handles the taps itself. */
  readonly isBooking = input(false);
  readonly isMakingPayment = input(false);
  readonly paymentAmount = input(0);

  protected readonly menuHead = viewChild.required<TemplateRef<unknown>>('menuHead');

  protected readonly view = computed((): EventView => ({
    ...this.lists().view(),
    isCalendar: this.isCalendarEvent(),
    isDayView: this.isCalendarDayView(),
  }));
  protected readonly display = computed(() => this.lists().displayOf(this.event(), this.view()));
  protected readonly clock = computed(() => this.display().time.split(' '));
  /** For screen readers: many events have the same title, and the day and time are outside the button. */
  protected readonly spokenTime = computed(() =>
    format('EEEE d MMMM, h:mm aa', this.event().date, DATE_TIME_PATTERN),
  );
  protected readonly isReconciled = computed(() => this.#business.isEventReconciled(this.event()));
  protected readonly isStatusShown = computed(() => this.isBooking() || this.showBookingStatus());

  /** A client's bookings include classes with the client on the waiting list. */
  protected readonly isWaiting = computed(
    () => this.showBookingStatus() && !this.display().isBooked && isTrue(this.event().client_waiting_list.in),
  );

  protected readonly parts = computed((): readonly string[] => {
    const { amount, duration, subTitle, ...names } = this.display();
    const { isClientApp, isDayView } = this.view();
    const { trainers, locations } = this.lists();
    const trainerName = isAwaited(trainers) ? AWAITED.trainer : names.trainerName;
    const locationName = isAwaited(locations) ? AWAITED.location : names.locationName;
    // In the day view, the price is next to the spots.
    const parts = isDayView
      ? [locationName, duration, subTitle]
      : isClientApp
        ? [trainerName, locationName, amount, duration]
        : [locationName, amount, duration, subTitle];
    return parts.filter(Boolean);
  });

  protected readonly stripe = computed(() => {
    if (!this.isCalendarEvent() || this.isClasses()) return null;
    return this.lists().colorOf(this.event());
  });

  protected readonly offer = computed(() => {
    const event = this.event();
    const { signup_class_pay_options } = this.#state.globalState.clientSettings();
    const isDisallowed = signup_class_pay_options === BookingPermissionModel.DISALLOW_BOOKING;
    return classOffer(event, this.display(), cancelWindow(event, now()).text, isDisallowed);
  });

  constructor() {
    effect(() => this.lists().findNew(this.event()));
  }

  protected handleTap(): void {
    const displayOf = (event: EventModel) => this.lists().displayOf(event, this.view());
    if (!this.view().isClientApp) {
      void this.#menu.open(this.menuHead(), this.event(), displayOf, this.isCalendarEvent());
    } else if (!this.isBooking() && (!this.isClasses() || this.offer().isTappable)) {
      void this.#taps.handle(this.event(), displayOf, this.isClasses());
    }
  }
}
