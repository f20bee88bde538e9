/*
 * Frames the tabs for a client's bookings and decides which of them appear. Each entry loads the
 * settings, from which the tabs and the title are computed; with no tab left, the client is sent
 * to the dashboard. The sessions tab opens a page of its own instead of a tab. On the classes tab
 * a filter by trainer is offered, whose result goes to the shared calendar state and to a store
 * kept per user.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { AppConstants } from '@core/constants/app.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { TrainerService } from '@core/people/trainer.service';
import { PerUserStore } from '@core/session/per-user-store';
import { UserService } from '@core/session/user.service';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { HeaderComponent } from '@core/ui/header/header.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RoutedTabsComponent } from '@core/ui/routed-tabs/routed-tabs.component';
import { NavService } from '@core/utilities/nav.service';
import { CalendarService } from '@app/calendar/calendar.service';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { BookingService } from '../booking.service';
import { bookingTabs, titleOf } from './booking-tabs';
import { CalendarFilterModalComponent } from './calendar-filter-modal.component';

const HOME = '/tabs/bookings';
const SESSIONS = '/booking-session';

/** Clients make and find their bookings here. */
@Component({
  selector: 'app-bookings',
  imports: [
    FilterButtonComponent,
    HeaderComponent,
    IonRouterOutlet,
    PageHeaderComponent,
    RoutedTabsComponent,
  ],
  template: `
    @if (isClasses()) {
      <app-page-header [title]="title()" [isTab]="true">
        <app-filter-button slot="end" [count]="trainerIds().length" (click)="openCalendarFilter()" />
      </app-page-header>
    } @else {
      <app-header-component [title]="title()" />
    }
    @if (isReady()) {
      <app-routed-tabs [home]="home" [tabs]="tabs()" />
    }
    <div class="tab-outlet"><ion-router-outlet [swipeGesture]="false" /></div>
  `,
})
export default class BookingsPage extends BasePage {
  readonly #booking = inject(BookingService);
  readonly #calendar = inject(CalendarService);
  readonly #filter = new PerUserStore<readonly string[]>(AppConstants.CLIENT_FILTER_CLASSESS_KEY);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);
  readonly #trainers = inject(TrainerService);
  readonly #users = inject(UserService);

  protected readonly home = HOME;
  protected readonly header = viewChild(HeaderComponent);
  /** Whether the settings have loaded, which say what the business hides. */
  protected readonly isReady = signal(false);
  /**
   * Set on each entry, because the router's address is a plain value that a computed signal
   * wouldn't follow.
   */
  protected readonly isClasses = signal(false);
  readonly #lists = new EventRowLists();
  protected readonly trainerIds = computed(() =>
    this.#lists.withoutRemoved(this.#state.of(calendarState).trainerIds()),
  );
  /**
   * Settings are reloaded with every tab. If the tabs are still the same, the client must not be sent to the
   * first one.
   */
  protected readonly tabs = computed(
    () => {
      const { isAllowAvailableClasses, isSessionOffered } = this.#booking;
      const can = { classes: isAllowAvailableClasses(), sessions: isSessionOffered() };
      // Each run creates a new `open` function, but `JSON.stringify` leaves functions out, so the
      // comparison below sees only keys, titles and visibility.
      return bookingTabs(this.#state.globalState.clientSettings(), can).map((tab) =>
        tab.key === 'sessions' ? { ...tab, open: () => this.#openSessions() } : tab,
      );
    },
    { equal: (one, other) => JSON.stringify(one) === JSON.stringify(other) },
  );
  /**
   * Before the settings have loaded, a single tab can't be told from several, so the neutral title
   * is shown.
   */
  protected readonly title = computed(() => (this.isReady() ? titleOf(this.tabs()) : 'Bookings'));

  async ngOnEnter(): Promise<void> {
    this.isClasses.set(this.router.url.startsWith(`${HOME}/classes`));
    // The classes tab has another header without this check, hence the optional call. Nothing
    // waits for the result.
    void this.header()?.checkUnreadExpired();
    if (this.isClasses()) void this.#lists.trainers.load();
    try {
      await this.#loader.during(() => this.#users.getClientSettings());
    } finally {
      // Also runs if loading fails, so the tabs appear with the settings already in the state; the
      // error still goes on to the caller.
      this.isReady.set(true);
    }
    // Tested after loading, when the tabs are final. Replacing the address keeps the empty page
    // out of the way back.
    if (!this.tabs().length && this.isOnTop())
      await this.#nav.navigateRoot('/tabs/dashboard', { replaceUrl: true });
  }

  /**
   * If this is the only tab, the sessions page replaces this one, which would otherwise open it again on the way back. Its
   * back arrow then leads to the dashboard.
   */
  #openSessions(): Promise<boolean> {
    const replaceUrl = this.tabs().length === 1;
    // With one tab and a previous route under "/booking-session", the client is on the way back,
    // so this goes on to the dashboard instead of opening the sessions again. With two or more
    // tabs it goes forward and keeps this page in the history.
    return replaceUrl && this.#state.previousRoute.startsWith(SESSIONS)
      ? this.#nav.navigateBack('/tabs/dashboard')
      : this.#nav.navigateForward(SESSIONS, { replaceUrl });
  }

  protected async openCalendarFilter(): Promise<void> {
    const all = await this.#loader.during(() => this.#trainers.getAllWithDefault());
    // The client may have switched pages while the trainers loaded.
    if (!this.isOnTop()) return;
    const inputs = { trainers: this.#trainers.getAllActiveTrainer(all), trainerIds: this.trainerIds() };
    const choice = await this.#modal.openModal(CalendarFilterModalComponent, inputs);
    if (!choice) return;
    // Converted against the same list that the modal offered, so the ids and the trainers match.
    const chosen = this.#calendar.toFilter(choice.selectedIds, inputs.trainers);
    // The state updates the page at once, and the store keeps the same filter for this user. Both
    // must be set together or they would disagree.
    this.#state.of(calendarState).trainerIds.set(chosen);
    this.#filter.set(chosen);
  }
}
