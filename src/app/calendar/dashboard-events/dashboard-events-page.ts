/*
 * Shared logic of the two dashboard event tabs. A subclass names its tab, and that value picks the
 * state slice, the stored trainer filter, the request and the sort order. On entry the stored
 * filter is copied into a signal before the list is entered, because the list's requests read
 * their trainer ids from it. Choosing trainers in the modal updates both the signal and the stored
 * filter.
 */
import { Directive, computed, inject, signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { PagedList } from '@core/data/paged-list';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { compare } from '@core/records/objects';
import { StateService } from '@core/state/state.service';
import { NavService } from '@core/utilities/nav.service';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventModel } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { CalendarService } from '../calendar.service';
import { dashboardState } from '../dashboard.state';
import { FirstEventsService } from './first-events.service';
import { shownTrainers } from './shown-trainers';

const PAGE_SIZE = 20;

/** Upcoming events, or past events to reconcile, of the selected trainers. */
@Directive()
export abstract class DashboardEventsPage extends BasePage {
  protected readonly events = inject(EventService);
  protected readonly loader = inject(LoaderService);
  protected readonly nav = inject(NavService);
  protected readonly state = inject(StateService);
  readonly #business = inject(BusinessService);
  readonly #calendar = inject(CalendarService);
  readonly #first = inject(FirstEventsService);
  readonly #modal = inject(ModalService);
  readonly #trainers = inject(TrainerService);

  /**
   * Read while the fields below are being initialised, before the fields of a subclass exist. An
   * override therefore has to be a getter, as a field would still be undefined at that time.
   */
  protected abstract get tab(): 'upcoming' | 'past';
  protected get isPast(): boolean {
    return this.tab === 'past';
  }

  readonly #shownTrainers = shownTrainers(
    this.isPast ? AppConstants.TRAINER_FILTER_PAST_KEY : AppConstants.TRAINER_FILTER_UPCOMING_KEY,
  );
  readonly #chosenIds = signal<readonly string[]>([]);
  protected readonly mayChoose = signal(false);
  protected readonly mayBook = signal(false);

  protected readonly lists = new EventRowLists();
  /** Empty for all trainers. */
  protected readonly trainerIds = computed(() => this.lists.withoutRemoved(this.#chosenIds()));
  protected readonly list = new PagedList<EventModel>({
    slice: () => this.state.of(dashboardState)[this.tab],
    // The first upcoming page may be answered by the preloaded reply. For another page, other
    // trainers or an outdated reply, take() returns undefined and the normal request is sent. The
    // past tab leaves the preloaded reply alone.
    load: ({ page }) =>
      this.isPast
        ? this.events.getPastEvent(page, this.trainerIds())
        : (this.#first.take(page, this.trainerIds()) ??
          this.events.getUpcomingEvent(page, this.trainerIds())),
    record: EventModel,
    dependsOn: () => this.trainerIds(),
    pageSize: PAGE_SIZE,
    isQuiet: true,
    // The factor turns the comparison round for past events: a result of 1 becomes -1, so the
    // order is reversed. toSorted returns a new array and leaves the given one unchanged.
    arrange: (events) => events.toSorted((a, b) => compare(a.date, b.date) * (this.isPast ? -1 : 1)),
  });

  constructor() {
    super();
    this.enterOnReturn();
  }

  ngOnEnter(): Promise<void> {
    this.#chosenIds.set(this.#shownTrainers.get());
    this.mayChoose.set(this.#shownTrainers.mayChoose());
    this.mayBook.set(this.#business.trainerAllowed(TrainerModel.CALENDAR_ALL_EDIT_PERMISSION));
    // Categories aren't loaded, as these rows don't show them.
    for (const names of [this.lists.trainers, this.lists.locations]) void names.load();
    return this.list.enter();
  }

  protected readonly refresh = async (): Promise<void> => {
    await Promise.all([this.lists.refresh(), this.list.refresh()]);
  };

  protected gotoCalendar(): void {
    void this.nav.navigateForward('/tabs/calendar');
  }

  protected async chooseTrainers(): Promise<void> {
    const [{ TrainerSelectionComponent }, trainers] = await this.loader.during(() =>
      Promise.all([import('@core/people/trainer-selection.component'), this.#trainers.getAllWithDefault()]),
    );
    // Loading the modal's code and the trainers takes time. If the user has moved on meanwhile,
    // the modal must not open over another page.
    if (!this.isOnTop()) return;
    const inputs = { trainers, selectedIds: this.trainerIds(), isShowSelectAll: true, isManage: true };
    // A modal closed without a result gives an empty object here, so isChanges is undefined and
    // the filter stays as it is.
    const { isChanges, selectedIds = [] } =
      (await this.#modal.openModal(TrainerSelectionComponent, inputs)) ?? {};
    if (!isChanges) return;
    const shownIds = this.#calendar.toFilter(selectedIds, trainers);
    this.#chosenIds.set(shownIds);
    // Without a selection, the next visit starts with the user's own events.
    this.#shownTrainers.set(selectedIds.length ? shownIds : undefined);
  }
}
