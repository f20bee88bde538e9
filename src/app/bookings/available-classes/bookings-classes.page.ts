/*
 * Shows bookable classes as a paged list or in a week or month calendar, with the mode, date and
 * loaded classes kept in the bookings state. The list and the calendar load separately but share
 * the trainer filter, on which both depend. Changing the mode or date changes `period`, which
 * tells the calendar what range it covers and is null in list mode. On entry, the saved filter and
 * mode are restored before either one starts loading.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { lastValueFrom } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { BasePage } from '@core/page/base-page';
import { now } from '@core/records/clock';
import { parse, toDay } from '@core/records/days';
import { compare } from '@core/records/objects';
import { PerUserStore } from '@core/session/per-user-store';
import { UserService } from '@core/session/user.service';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { DayListComponent } from '@core/ui/day-list/day-list.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SegmentComponent, type SegmentOption } from '@core/ui/segment/segment.component';
import { CalendarMonthEventsComponent } from '@app/calendar/lists/calendar-month-events.component';
import { CalendarWeekEventsComponent } from '@app/calendar/lists/calendar-week-events.component';
import { CalendarMonthComponent } from '@app/calendar/month/calendar-month.component';
import { PeriodBarComponent } from '@app/calendar/period-bar/period-bar.component';
import { CalendarRange } from '@app/calendar/range/calendar-range';
import { isSamePeriod, periodOf } from '@app/calendar/range/period';
import { WeekStart } from '@app/calendar/range/week-start';
import { EventItemComponent } from '@app/events/event-row/event-item.component';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventModel } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { type ClassesMode, bookingsState } from '../bookings.state';
import { classesWithin } from './classes-within';

const PAGE_SIZE = 20;

const MODES: readonly SegmentOption<ClassesMode>[] = [
  { key: 'list', title: 'List' },
  { key: 'week', title: 'Week' },
  { key: 'month', title: 'Month' },
];

/** Classes that a client can book, filtered by trainer. A tap on one books it. */
@Component({
  selector: 'app-bookings-classes',
  imports: [
    CalendarMonthComponent,
    CalendarMonthEventsComponent,
    CalendarWeekEventsComponent,
    DayListComponent,
    EventItemComponent,
    IonContent,
    ListFrameComponent,
    PeriodBarComponent,
    PullToRefreshComponent,
    RetryComponent,
    SegmentComponent,
  ],
  templateUrl: './bookings-classes.page.html',
})
export default class BookingClassesPage extends BasePage {
  readonly #events = inject(EventService);
  readonly #filter = new PerUserStore<readonly string[]>(AppConstants.CLIENT_FILTER_CLASSESS_KEY);
  readonly #mode = new PerUserStore<ClassesMode>(AppConstants.CLIENT_CLASSESS_TAB_KEY);
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  protected readonly weekStart = inject(WeekStart);

  protected readonly modes = MODES;
  /**
   * The slice is read through a function wherever it is needed, so the page follows the state if
   * it is replaced by a new one.
   */
  protected readonly slice = computed(() => this.#state.of(bookingsState).classes);
  protected readonly mode = computed(() => this.slice().mode());
  protected readonly date = computed(() => this.slice().currentDate());
  protected readonly day = computed(() => toDay(this.date()));
  /** The first day of the calendars, as past classes can't be booked. */
  protected readonly today = signal(toDay(now()));

  protected readonly lists = new EventRowLists();
  /**
   * The one filter for both loaders and both `dependsOn`, so the list and the calendar can't
   * request different trainers.
   */
  readonly #trainerIds = computed(() =>
    this.lists.withoutRemoved(this.#state.of(calendarState).trainerIds()),
  );
  protected readonly list = new PagedList<EventModel>({
    slice: () => this.slice(),
    load: ({ page }) => this.#events.getClientAvailableClasses({ trainer_ids: this.#trainerIds(), page }),
    record: EventModel,
    dependsOn: this.#trainerIds,
    pageSize: PAGE_SIZE,
    // Sorts a copy, earliest class first.
    arrange: (events) => events.toSorted((one, other) => compare(one.date, other.date)),
  });
  /** Null until the first day of the week is known. */
  protected readonly period = computed(
    () => {
      // In list mode there is no period at all. If `isSamePeriod` finds a new period equal to the
      // last one, the computed keeps the old object and its readers don't run again.
      const mode = this.mode();
      return mode === 'list' || !this.weekStart.isKnown()
        ? null
        : periodOf(mode, this.date(), this.weekStart.day());
    },
    { equal: isSamePeriod },
  );
  protected readonly events = new CalendarRange<EventModel>({
    name: 'classes',
    slice: () => this.slice().events,
    period: this.period,
    dependsOn: this.#trainerIds,
    load: async (period) => {
      // The clock is read at each load, not when the period is chosen. For a week that began on 2
      // March, a load at 10:00 on 4 March requests classes from that moment on, while a future
      // week is requested from midnight of its first day.
      const fields = { trainer_ids: this.#trainerIds(), ...classesWithin(period, new Date(now())) };
      const reply = await lastValueFrom(this.#events.getClientAvailableClasses(fields));
      return rowsOf(reply).map((event) => new EventModel(event));
    },
  });

  protected readonly content = viewChild(IonContent);
  protected readonly week = viewChild(CalendarWeekEventsComponent);
  /**
   * The day part of a date with a time: "2026-03-09 18:00:00" gives "2026-03-09".
   */
  protected readonly startOf = ({ date }: EventModel) => date.slice(0, 10);

  constructor() {
    super();
    this.enterOnReturn();
  }

  async ngOnEnter(): Promise<void> {
    // Set again on entry, as the page can outlive midnight. The next line compares with it, so it
    // has to come first.
    this.today.set(toDay(now()));
    // The date in the state may be from an earlier visit. If that day has passed, the page moves
    // on to the present.
    if (this.day() < this.today()) this.go(new Date(now()));
    // Several clients can share a phone.
    this.#state.of(calendarState).trainerIds.set(this.#filter.get() ?? []);
    // Like the filter, the mode must be in place before the lists are entered, as it decides what
    // loads below. Users without a saved mode get the list.
    this.slice().mode.set(this.#mode.get() ?? 'list');
    this.lists.enter();
    // Not awaited, so the classes don't wait for the settings.
    void this.#users.getClientSettings();
    this.events.enter();
    // The calendar's period stays null until the first day of the week has loaded, even though
    // `events` was entered above. In the other modes the second entry is just false, which
    // `Promise.all` accepts as already done.
    await Promise.all([this.weekStart.load(), this.mode() === 'list' && this.list.enter()]);
  }

  protected onTabChange(mode: ClassesMode | null): void {
    // Kept in the state for this session and in the user's store for the next one. A null tab
    // counts as the list.
    this.slice().mode.set(mode ?? 'list');
    this.#mode.set(mode ?? 'list');
    // The list isn't loaded on entry in a calendar mode, so switching to it has to do that.
    if (this.mode() === 'list') void this.list.enter();
  }

  protected go(date: Date): void {
    const first = new Date(now());
    // Compares whole days, so a time earlier today is kept, but yesterday becomes the present
    // moment. This holds for whatever date the calendar controls pass in.
    this.slice().currentDate.set(toDay(date) < toDay(first) ? first : date);
    void this.content()?.scrollToTop();
  }

  protected onMonthDayClick(day: string): void {
    // Signals compare dates by identity, so setting the same day again would notify their readers
    // for nothing.
    if (day !== this.day()) this.slice().currentDate.set(parse(day));
  }

  protected readonly refresh = async (): Promise<void> => {
    // Only the visible mode is reloaded. The chosen function is called below without its object,
    // so `refresh` and `load` must both work without a `this` from the call.
    const load = this.mode() === 'list' ? this.list.refresh : this.events.load;
    await Promise.all([
      this.#users.refreshClientSettings(),
      this.lists.refresh(),
      this.weekStart.refresh(),
      load(),
    ]);
  };
}
