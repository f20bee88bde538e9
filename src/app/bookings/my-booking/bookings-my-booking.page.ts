/*
 * Lists a client's bookings in two tabs, upcoming and past, each with its own paged list over the
 * shared bookings state. The active tab is part of that state too, so other code can choose it
 * before opening this page. On entry, an event requested by a notification goes first: its search
 * switches to the upcoming tab and loads pages until the event turns up. Otherwise the current
 * tab's list is entered.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ToastService } from '@core/feedback/toast.service';
import { BasePage } from '@core/page/base-page';
import { compare } from '@core/records/objects';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { SegmentComponent, type SegmentOption } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';
import { RequestedEvent, EVENT_NOT_IN_ACCOUNT } from '@app/events/requested-event';
import { EventListComponent } from '@app/events/event-list/event-list.component';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventModel } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { BookingService } from '../booking.service';
import { bookingsState } from '../bookings.state';

// Registers the icon, so that it can be used by name.
addIcons({ addOutline });

const PAGE_SIZE = 20;

type Tab = 'upcoming' | 'past';
const TABS: readonly SegmentOption<Tab>[] = [
  { key: 'upcoming', title: 'Upcoming' },
  { key: 'past', title: 'Past' },
];

/** A client's bookings. Tapped notifications also open this page, and then their event. */
@Component({
  selector: 'app-bookings-my-booking',
  imports: [EventListComponent, IonIcon, SegmentComponent],
  templateUrl: './bookings-my-booking.page.html',
  styles: `
    .ways {
      display: grid;
      gap: 12px;
      margin-top: 24px;
    }

    .ways ion-icon {
      margin-left: -6px;
      font-size: 24px;
    }
  `,
})
export default class BookingsMyBookingPage extends BasePage {
  readonly #events = inject(EventService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #users = inject(UserService);
  readonly #booking = inject(BookingService);

  protected readonly tabs = TABS;
  /**
   * Read from the shared state, as the booking flow sets it to upcoming after a successful
   * booking.
   */
  protected readonly tab = computed(() => this.#state.of(bookingsState).activeTab());
  protected readonly lists = new EventRowLists();
  readonly #upcoming = new PagedList<EventModel>({
    slice: () => this.#state.of(bookingsState).upcoming,
    // This request counts in pages, while the one for past events takes an offset.
    load: ({ page }) => this.#events.getClientBookingEvent({ page }),
    record: EventModel,
    pageSize: PAGE_SIZE,
    // Earliest first, so the next booking is on top. It sorts a copy and leaves the loaded array
    // as it is.
    arrange: (events) => events.toSorted((one, other) => compare(one.date, other.date)),
  });
  readonly #past = new PagedList<EventModel>({
    slice: () => this.#state.of(bookingsState).past,
    load: ({ offset }) => this.#events.getClientPastEvent(offset),
    record: EventModel,
    pageSize: PAGE_SIZE,
    // The arguments are swapped, so the latest booking comes first.
    arrange: (events) => events.toSorted((one, other) => compare(other.date, one.date)),
  });
  protected readonly list = computed(() => (this.tab() === 'past' ? this.#past : this.#upcoming));

  readonly #settings = computed(() => this.#state.globalState.clientSettings());
  protected readonly canBookClass = computed(
    () => !this.#settings().hide_classes && this.#booking.isAllowAvailableClasses(),
  );
  /**
   * Empty if sessions aren't offered; otherwise the wording tells whether the client requests or
   * books.
   */
  protected readonly sessionText = computed(() => {
    if (!this.#booking.isSessionOffered()) return '';
    return this.#booking.isAllowRequestSession() ? 'Request a session' : 'Book a session';
  });

  /** The notification is about a change, so the list is reloaded. The event may be on a later page. */
  readonly #requestedEvent = new RequestedEvent(
    '/event-info',
    () => this.isOnTop(),
    async (id, isWanted) => {
      this.#state.of(bookingsState).activeTab.set('upcoming');
      const list = this.#upcoming;
      // Looks through the current rows on each call, so it also finds events from pages loaded
      // since.
      const find = () => list.rows().find((event) => event.id === id);
      this.#state.markEventsChanged();
      void list.enter();
      await list.reload();
      // With full pages of 20, the 45th event needs the reload and two more pages. The failure
      // check ends the loop when a page can't be loaded.
      while (!find() && list.hasMore() && !list.hasFailed()) await list.more();
      // Only a list that was read to its end shows that the event is missing. After a failure,
      // nothing can be said about it.
      if (!find() && !list.hasFailed() && isWanted()) this.#toast.danger(EVENT_NOT_IN_ACCOUNT);
      return find();
    },
  );

  constructor() {
    super();
    this.enterOnReturn();
  }

  async ngOnEnter(): Promise<void> {
    this.lists.enter();
    void this.#users.getClientSettings();
    // If no event was requested, there is nothing to wait for on the left, and the list is entered
    // instead.
    await (this.#requestedEvent.enter() ?? this.list().enter());
  }

  protected onTabChange(tab: Tab | null): void {
    this.#state.of(bookingsState).activeTab.set(tab ?? 'upcoming');
    // Must follow the change of tab, as the list is computed from it.
    void this.list().enter();
  }

  protected readonly refresh = async (): Promise<void> => {
    // Waits for all three, which run side by side, so it ends with the slowest.
    await Promise.all([this.#users.refreshClientSettings(), this.lists.refresh(), this.list().refresh()]);
  };

  protected goto(path: string): void {
    void this.#nav.navigateForward(path);
  }
}
