/*
 * Shows the events and time slots of the day, week or month around one current date, filtered by
 * trainer, category, location and client. The date, mode and filters live in the calendar slice of
 * the state service; the period is computed from them, and the two ranges load for a period.
 * Entering the page settles the date and filters before it enters the ranges, and the events also
 * wait for the first day of the week. Filter modals write their choice back to the slice, which
 * the ranges depend on. Bookings and time slots open on the event page, with their input in the
 * shared navigation params.
 */
import { Component, afterRenderEffect, computed, inject, signal, untracked, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { personOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import { Guard } from '@core/feedback/guard';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { onReturn } from '@core/page/on-return';
import { BusinessService } from '@core/people/business.service';
import { TrainerSelectionComponent } from '@core/people/trainer-selection.component';
import { TrainerModel } from '@core/people/trainer.model';
import { now } from '@core/records/clock';
import { parse, toDay } from '@core/records/days';
import { PerUserStore } from '@core/session/per-user-store';
import { StorageService } from '@core/session/storage.service';
import { type CalendarMode, calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { AddButtonComponent } from '@core/ui/add-button/add-button.component';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { EventSkeletonListComponent } from '@core/ui/event-skeleton/event-skeleton-list.component';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SegmentComponent, type SegmentOption } from '@core/ui/segment/segment.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventModel } from '@app/events/event.model';
import { BlockFrameModel } from '../block-frame.model';
import { CalendarService } from '../calendar.service';
import { CalendarDayComponent } from '../day/calendar-day.component';
import { FilterLists, type OthersFilter, storeFilter, storedFilter } from '../filters/calendar-filter';
import { CalendarOnthersFilterComponent } from '../filters/calendar-onthers-filter.component';
import { CalendarMonthEventsComponent } from '../lists/calendar-month-events.component';
import { CalendarWeekEventsComponent } from '../lists/calendar-week-events.component';
import { CalendarMonthComponent } from '../month/calendar-month.component';
import { PeriodBarComponent } from '../period-bar/period-bar.component';
import { CalendarRange } from '../range/calendar-range';
import { type Period, dayAfter, isSamePeriod, monthOf, periodOf, stepBy } from '../range/period';
import { WeekStart } from '../range/week-start';

addIcons({ personOutline });

const MODES: readonly SegmentOption<CalendarMode>[] = [
  { key: 'day', title: 'Day' },
  { key: 'week', title: 'Week' },
  { key: 'month', title: 'Month' },
];

/** The business's calendar, by day, week or month. */
@Component({
  selector: 'app-calendar',
  imports: [
    AddButtonComponent,
    CalendarDayComponent,
    CalendarMonthComponent,
    CalendarMonthEventsComponent,
    CalendarWeekEventsComponent,
    EmptyStateComponent,
    EventSkeletonListComponent,
    FilterButtonComponent,
    IonContent,
    IonIcon,
    PageHeaderComponent,
    PeriodBarComponent,
    PullToRefreshComponent,
    RetryComponent,
    SegmentComponent,
  ],
  templateUrl: './calendar.page.html',
  styleUrl: './calendar.page.css',
})
export default class CalendarPage extends BasePage {
  readonly #business = inject(BusinessService);
  readonly #calendar = inject(CalendarService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #weekStart = inject(WeekStart);
  /**
   * One guard for both ways to the event page: opening a time slot and adding a booking.
   */
  readonly #tap = new Guard();
  /** The client for whom the user came to book. Only the next booking is for them. */
  readonly #bookingFor = signal<string | undefined>(undefined);
  /**
   * Read only for users who may see all trainers, and written when the trainer modal returns a
   * choice.
   */
  readonly #trainerFilter = new PerUserStore<readonly string[]>(AppConstants.TRAINER_FILTER_CALENDAR_KEY);

  protected readonly slice = computed(() => this.#state.of(calendarState));
  protected readonly modes = MODES;
  protected readonly date = computed(() => this.slice().currentDate());
  /**
   * The current date as a day string. It is the key into both maps of days and the date given to a
   * new booking.
   */
  protected readonly day = computed(() => toDay(this.date()));
  protected readonly weekStartsOn = this.#weekStart.day;

  protected readonly canSeeAll = signal(false);
  protected readonly isAllowFab = signal(false);

  protected readonly lists = new EventRowLists();
  /**
   * Empty means all trainers, as in the requests.
   */
  protected readonly trainerIds = computed(() => this.lists.withoutRemoved(this.slice().trainerIds()));
  /** Null until the filters and the first day of the week have loaded. */
  protected readonly period = computed(() => this.#periodOf(this.date()), { equal: isSamePeriod });
  protected readonly events = new CalendarRange<EventModel>({
    name: 'events',
    // Passed as a function, so the slice is looked up when the range asks for it and not once at
    // construction.
    slice: () => this.slice().events,
    period: this.period,
    // Names what `load` reads besides the period. `#filter` is declared further down, so this
    // function must not run while the fields are still being initialised.
    dependsOn: () => [this.trainerIds(), this.#filter()],
    // A period includes its last day, but the request's end is exclusive. For a week that ends on
    // 8 March, the request says 9 March.
    load: async ({ from, to }) => {
      const request = this.#calendar.getEvents(from, dayAfter(to), this.trainerIds(), this.#filter());
      return rowsOf(await lastValueFrom(request)).map((event) => new EventModel(event));
    },
    // Months aren't preloaded: they can be large, and users change them less often.
    next: () =>
      this.slice().mode() === 'month'
        ? []
        : [1, -1].flatMap((count) => this.#periodOf(stepBy(this.slice().mode(), this.date(), count)) ?? []),
  });
  /**
   * Loads a whole month whatever the mode, so moving between days of one month keeps the period. A
   * month doesn't depend on the first day of the week, so this range waits only for the filters.
   */
  protected readonly blockFrames = new CalendarRange<BlockFrameModel>({
    name: 'time slots',
    slice: () => this.slice().blockFrames,
    period: computed(() => (this.slice().isInit() ? monthOf(this.date()) : null), { equal: isSamePeriod }),
    // The request sends no other filter, so a change of category, location or client needn't load
    // the slots again.
    dependsOn: () => this.trainerIds(),
    load: async ({ from }) => {
      const request = this.#calendar.getBlockedFrames(from, this.trainerIds());
      // Either list may be missing from the reply. Both end up in one list of slots.
      const { avail = [], blocked = [] } = payloadOf<Partial<Record<'avail' | 'blocked', readonly object[]>>>(
        await lastValueFrom(request),
      );
      return [...avail, ...blocked].map((slot) => new BlockFrameModel(slot));
    },
  });
  protected readonly loaded = [
    this.events,
    this.blockFrames,
    this.lists.trainers,
    this.lists.locations,
    this.lists.categories,
  ];
  /**
   * Undefined when the range has no entry for the day, whereas the time slots below fall back to
   * an empty list.
   */
  protected readonly dayEvents = computed(() => this.events.days().get(this.day()));
  protected readonly dayBlockFrames = computed(() => this.blockFrames.days().get(this.day()) ?? []);

  /** The trainer shown, if there is only one. With several, an hour blocked by one is still free for the others. */
  protected readonly onlyTrainerId = computed(() => {
    const active = this.lists.trainers.rows().filter((trainer) => !trainer.is_deactivated);
    const chosen = this.trainerIds();
    // No choice means all trainers, so all the active ones count as shown.
    const shown = chosen.length ? chosen : active.map(({ id }) => id);
    // Trainers whom the user may not edit drop out first. If a, b and c are shown and only b may
    // be edited, the result is b. If a and b may be edited, `others` holds b and the result is
    // null. If none may, `id` defaults to null.
    const [id = null, ...others] = shown.filter((each) => this.#business.isAllowTrainerEdit(each));
    return others.length ? null : id;
  });

  readonly #others = computed((): OthersFilter => {
    const { categoryIds, locationIds, clientIds, rememberOtherFilter } = this.slice();
    return {
      categoryIds: categoryIds(),
      locationIds: locationIds(),
      clientIds: clientIds(),
      rememberOtherFilter: rememberOtherFilter(),
    };
  });
  readonly #filterLists = new FilterLists();
  /**
   * Renames the lists to the request's parameters and drops the empty ones, since an omitted list
   * doesn't filter. With one category chosen and nothing else, only `cats` remains.
   */
  readonly #filter = computed(() => {
    const {
      categoryIds: cats,
      locationIds: locs,
      clientIds: clients,
    } = this.#filterLists.withoutDeleted(this.#others());
    const chosen = { cats, locs, clients };
    return Object.fromEntries(Object.entries(chosen).filter(([, ids]) => ids.length));
  });
  /**
   * Counts the kinds of filter, not the items in them: three categories and one client make 2.
   * Trainers aren't included.
   */
  protected readonly filterCount = computed(() => Object.keys(this.#filter()).length);

  protected readonly content = viewChild(IonContent);
  /**
   * Undefined while the week list isn't rendered.
   */
  protected readonly week = viewChild(CalendarWeekEventsComponent);

  constructor() {
    super();
    onReturn(() => this.#moveToToday());
    // Start another week or month at the top. The day view scrolls to its first event by itself.
    afterRenderEffect(() => {
      // Read only to make the effect depend on it. Equal periods don't notify, so choosing another
      // day of the same week doesn't scroll to the top.
      this.period();
      // Untracked, so that the content element appearing or being replaced doesn't cause a scroll
      // by itself.
      if (this.slice().mode() !== 'day') untracked(() => void this.content()?.scrollToTop());
    });
  }

  /**
   * The order matters: the date and the filters must be settled before the ranges are entered, or
   * these would start from the previous ones. The first day of the week can come last, because the
   * period of the events stays null until it is known.
   */
  async ngOnEnter(): Promise<void> {
    const { clientId, isOpenBooking } = this.#navParams.state ?? {};
    // Set on each entry, so a client from an earlier visit isn't carried over.
    this.#bookingFor.set(isOpenBooking ? (clientId as string) : undefined);
    // The params are shared and outlive this visit. Clearing them keeps a later entry from taking
    // up the same booking again.
    if (isOpenBooking) this.#navParams.state = null;
    // Either permission is enough, be it for all calendars or only the user's own.
    this.isAllowFab.set(
      this.#business.trainerAllowed(TrainerModel.CALENDAR_ALL_EDIT_PERMISSION) ||
        this.#business.trainerAllowed(TrainerModel.CALENDAR_OWN_EDIT_PERMISSION),
    );
    this.#moveToToday();
    this.#restoreFilters();
    this.lists.enter();
    // Not awaited, so the calendar doesn't wait for lists that only tidy up the filters.
    void this.#loadFilterLists();
    this.events.enter();
    this.blockFrames.enter();
    await this.#weekStart.load();
  }

  /**
   * Takes the date as a parameter because it also works out the neighbouring periods to preload.
   * Callers must expect null.
   */
  #periodOf(date: Date): Period | null {
    const { mode, isInit } = this.slice();
    return isInit() && this.#weekStart.isKnown() ? periodOf(mode(), date, this.weekStartsOn()) : null;
  }

  /** If the calendar was showing today, keep it on today after midnight. */
  #moveToToday(): void {
    const { currentDate, lastLook } = this.slice();
    const before = toDay(lastLook());
    // If the last look was on 3 March and today is 4 March, a calendar on 3 March moves to 4
    // March. One on 10 March stays there, as it wasn't showing today.
    if (toDay(now()) !== before && this.day() === before) currentDate.set(new Date(now()));
    // Must follow the comparison above, which needs the previous value.
    lastLook.set(now());
  }

  /**
   * Runs on each entry. Users who may see all trainers get their stored choice back; the others
   * are set to their own trainer id each time.
   */
  #restoreFilters(): void {
    const slice = this.slice();
    const own = [this.#storage.getUser().ownTrainerId ?? ''].filter(Boolean);
    this.canSeeAll.set(this.#business.trainerAllowed(TrainerModel.CALENDAR_ALL_PERMISSION));
    const stored = this.canSeeAll() ? this.#trainerFilter.get() : own;
    // Without a stored choice, the user's own trainer is only the starting point: once `isInit` is
    // true, a later entry keeps the selection in the slice.
    if (Array.isArray(stored)) slice.trainerIds.set(stored);
    else if (!slice.isInit()) slice.trainerIds.set(own);
    // If nothing is stored, the slice keeps the filters it already has.
    const filter = storedFilter(this.#storage);
    if (filter) this.#applyFilter(filter);
    // Comes last, because both periods are null until then and would otherwise be computed before
    // the filters are in place.
    slice.isInit.set(true);
  }

  /** Loads the lists behind the filters, so that deleted items, which users can't deselect, no longer count. */
  async #loadFilterLists(): Promise<void> {
    // Without a connection the filters stay as they are.
    if (!navigator.onLine) return;
    const { categories, locations, clients } = this.#filterLists;
    const { categoryIds, locationIds, clientIds } = this.#others();
    // Only lists whose filter is in use are loaded. For an unused one, `Promise.all` gets the
    // number 0, which counts as done.
    await Promise.all([
      categoryIds.length && categories.load(),
      locationIds.length && locations.load(),
      clientIds.length && clients.load(),
    ]);
    // Keep the result. Otherwise a new category would bring back a filter that no longer applies.
    const stored = storedFilter(this.#storage);
    // Read after the wait and handled apart from the filter in use, as the two can differ.
    if (stored) storeFilter(this.#storage, this.#filterLists.withoutDeleted(stored));
    // Reads the current filter again, so a choice made while the lists were loading isn't replaced
    // by an older one.
    this.#applyFilter(this.#filterLists.withoutDeleted(this.#others()));
  }

  /**
   * Changes only the slice, not the storage.
   */
  #applyFilter(filter: OthersFilter): void {
    const slice = this.slice();
    slice.categoryIds.set(filter.categoryIds);
    slice.locationIds.set(filter.locationIds);
    slice.clientIds.set(filter.clientIds);
    slice.rememberOtherFilter.set(filter.rememberOtherFilter);
  }

  protected async openTrainerFilter(): Promise<void> {
    const active = this.lists.trainers.rows().filter((trainer) => !trainer.is_deactivated);
    // The additional entry counts when `toFilter` checks whether all are selected. With four
    // active trainers, all five entries must be chosen for the filter to become empty.
    const trainers = [new TrainerModel(TrainerModel.NO_ASSIGNED_TRAINER), ...active];
    const choice = await this.#modal.openModal(TrainerSelectionComponent, {
      trainers,
      selectedIds: this.trainerIds(),
      isShowSelectAll: true,
      isManage: true,
    });
    // Closing the modal without a choice changes nothing.
    if (!choice?.selectedIds) return;
    const chosen = this.#calendar.toFilter(choice.selectedIds, trainers);
    this.slice().trainerIds.set(chosen);
    // The slice updates the page now; the store brings the choice back on a later entry.
    this.#trainerFilter.set(chosen);
  }

  protected async openOthersFilter(): Promise<void> {
    const choice = await this.#modal.openModal(CalendarOnthersFilterComponent, {
      filter: this.#others(),
      lists: this.#filterLists,
    });
    if (choice) this.#applyFilter(choice);
  }

  protected go(date: Date): void {
    this.slice().currentDate.set(date);
  }

  /** The week shows all its days. A new booking is added to the chosen one. */
  protected chooseDay(day: string): void {
    this.go(parse(day));
    // Does nothing when the week list isn't shown; then only the date changes.
    this.week()?.onScrollToDate(day);
  }

  protected onMonthDayClick(day: string): void {
    // Each `Date` is a new object to the signal, so setting the same day again would count as a
    // change.
    if (day !== this.day()) this.go(parse(day));
  }

  protected onFabClick(): void {
    this.#add({ date: this.day() });
  }

  protected hourSegmentClicked(date: string): void {
    this.#add({ date, isHourSegment: true });
  }

  protected openTimeslot(timeslot: BlockFrameModel): void {
    void this.#tap.run(() => {
      // Set before navigating, so that the params are in place when the event page opens.
      this.#navParams.state = { timeslot };
      return this.#nav.navigateForward('/event');
    });
  }

  #add(state: { readonly date: string; readonly isHourSegment?: boolean }): void {
    void this.#tap.run(() => {
      // The client is undefined unless the user came here to book for one.
      this.#navParams.state = { ...state, clientId: this.#bookingFor() };
      return this.#nav.navigateForward('/event');
    });
  }

  /**
   * An arrow function, so it can be handed over as a value and keep its `this`. The promise
   * fulfils once all three are done and rejects as soon as one fails.
   */
  protected readonly doRefresh = (): Promise<unknown> =>
    Promise.all([this.events.load(), this.blockFrames.load(), this.#weekStart.refresh()]);
}
