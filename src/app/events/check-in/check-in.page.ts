/*
 * Shows the clients of one event and lets staff mark each of them as here, not here, or neither.
 * The event comes with the navigation and has to be set before its clients are loaded. The marks
 * are edited in a form apart from the loaded rows, and are combined with the rows only when they
 * are sent. Saving first reads the current marks again, so that changes by several people can be
 * merged. Choosing other clients is saved separately, and the list is then loaded again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { thumbsDown, thumbsDownOutline, thumbsUp, thumbsUpOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { DateFormats } from '@core/constants/date-formats';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { RefusedRead, rowsOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { BasePage } from '@core/page/base-page';
import { EditedForm } from '@core/page/edited-form';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { DATE_TIME_PATTERN } from '@core/records/days';
import { merge } from '@core/records/merge';
import { isTrue } from '@core/records/numbers';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { EventClientsChoice } from '../event-clients-choice.service';
import { EventHeadComponent } from '../event-head/event-head.component';
import type { EventDisplay } from '../event-row/event-display';
import { EventItemModel } from '../event.model';
import { EventService } from '../event.service';
import { type CheckIn, type Mark, type Marks, mark, marksOf, withMarks } from './check-in-marks';

// Registers the icons under their dashed names too, so the signs below can refer to thumbsUp as
// 'thumbs-up'.
addIcons({ thumbsDown, thumbsDownOutline, thumbsUp, thumbsUpOutline });

/**
 * Both are optional because the page can be entered without any navigation state.
 */
interface CheckInState {
  readonly event?: EventItemModel;
  readonly eventDisplay?: EventDisplay;
}

/** Staff mark here which clients have come to an event. */
@Component({
  selector: 'app-check-in',
  imports: [
    AvatarRandomComponent,
    EmptyStateComponent,
    EventHeadComponent,
    IonContent,
    IonIcon,
    PageHeaderComponent,
    PlainDirective,
    RetryComponent,
    SafePipe,
    SaveFooterComponent,
    SkeletonComponent,
  ],
  templateUrl: './check-in.page.html',
  styleUrl: './check-in.page.css',
})
export default class EventCheckInPage extends BasePage {
  readonly #business = inject(BusinessService);
  readonly #choice = inject(EventClientsChoice);
  readonly #dateTime = inject(DateTimePipe);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);

  /**
   * An event without an id means that the page hasn't been given one yet, which ngOnEnter relies
   * on.
   */
  protected readonly event = signal(new EventItemModel());
  protected readonly display = signal<Partial<EventDisplay>>({});
  /**
   * The defaults let the heading render while the display is still empty.
   */
  protected readonly head = computed(() => {
    const { photo = null, first = '', last = '', title = '' } = this.display();
    return { photo, first, last, title };
  });
  protected readonly startTime = computed(() =>
    this.#dateTime.transform(
      this.event().date,
      DateFormats.START_TIME_DETAILS,
      DATE_TIME_PATTERN,
      this.display().duration,
    ),
  );
  protected readonly rate = computed(() => {
    // The user's setting hides prices of classes only, while the trainer's restriction hides them
    // for sessions as well.
    const isHidden =
      (this.event().is_class && isTrue(this.#state.globalState.user().hide_schedule_rate)) ||
      this.#business.isLimitedBy(TrainerModel.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION);
    return (!isHidden && this.display().price) || '';
  });
  /**
   * Who is booked is fixed once the event has been reconciled or its editing is disabled.
   */
  protected readonly canChangeClients = computed(
    () => !this.event().disabled_edition && !this.#business.wasReconciled(this.event()),
  );

  /**
   * The event's id is looked up at each load, not when this field is set up.
   */
  protected readonly clientsCheckIn = new Choices('clients', () => this.#read());
  /** Clients who have been reconciled can't be changed here. */
  protected readonly isOpen = computed(() => this.clientsCheckIn.rows().some(({ settled }) => !settled));
  protected readonly edited = new EditedForm<Marks>('attendance', {
    opened: () => marksOf(this.clientsCheckIn.rows()),
    recordId: () => this.event().id ?? '',
    isReady: this.clientsCheckIn.isLoaded,
    // The arrow function is needed because onSave is a field that is assigned further down and
    // doesn't exist yet at this point.
    save: () => this.onSave(),
    // Colleagues may have marked other clients since.
    fit: ({ content, begun }, now) => merge(begun, content, now).mine,
  });
  readonly mayLeave = this.edited.mayLeave;

  constructor() {
    super();
    // Reloading is skipped while there are unsaved marks, so it can't change the rows beneath
    // them, and also if the first load hasn't succeeded.
    this.reloadOnReturn(() => {
      if (this.clientsCheckIn.isLoaded() && !this.edited.hasUnsavedInput())
        void this.clientsCheckIn.reloadQuietly();
    });
  }

  ngOnEnter(): void {
    // Coming back to the page keeps the event and the marks. The constructor takes care of
    // refreshing the list.
    if (this.event().id) return;
    const { event, eventDisplay } = (this.#navParams.state ?? {}) as CheckInState;
    // Without an id there is nothing to load, so the client list would stay empty. The page is
    // left instead.
    if (!event?.id) {
      this.#navParams.backRouter();
      return;
    }
    this.event.set(new EventItemModel(event));
    this.display.set(eventDisplay ?? {});
    void this.clientsCheckIn.load();
  }

  async #read(): Promise<readonly CheckIn[]> {
    const { id = '' } = this.event();
    try {
      return await this.#readRows();
    } catch (error) {
      // Only a refusal is a reason to look whether the event still exists. Other errors, such as a
      // lost connection, say nothing about that.
      const isGone = error instanceof RefusedRead && !(await this.#events.find(id));
      // The lookup takes time, and if another page is open by then, going back would close the
      // wrong one.
      if (isGone && this.isOnTop()) await this.onBack();
      // Passed on in either case, so that the list knows that loading has failed.
      throw error;
    }
  }

  async #readRows(): Promise<readonly CheckIn[]> {
    return rowsOf<CheckIn>(await lastValueFrom(this.#events.getClientsEventCheckIn(this.event().id ?? '')));
  }

  protected readonly signs = [
    { mark: 'missed', icon: 'thumbs-down', label: ': not here' },
    { mark: 'attended', icon: 'thumbs-up', label: ': here' },
  ] as const;

  protected nameOf({ client_first, client_last }: CheckIn): string {
    // Trimming removes the space that remains if one of the names is missing.
    return `${client_first ?? ''} ${client_last ?? ''}`.trim();
  }

  protected onCheckIn({ event_client_id: id }: CheckIn, set: Mark): void {
    // Tapping the same sign twice goes from 'attended' back to no mark, and tapping the other one
    // replaces it. The update returns a new object, which is how the signal notices the change.
    this.edited.form.update((marks) => mark(marks, id, set));
  }

  protected async openClientSelection(): Promise<void> {
    // Clients may have booked or cancelled since the page was opened.
    const event = await this.#loader.duringVisit(() => this.#events.find(this.event().id ?? ''));
    // The selection starts from the clients who are booked now, taken from the event just read and
    // not from the list on the page.
    const booked = event?.event_clients.map(({ client_id }) => client_id) ?? [];
    // The list is reloaded only if a new selection was saved. If the event isn't found, there is
    // no selection at all.
    if (event && (await this.#choice.chooseAndSave(event, booked)))
      await this.#loader.during(() => this.clientsCheckIn.load());
  }

  protected readonly onSave = async (): Promise<void> => {
    // Taken before the first wait, so the request and the names use the rows that were on the page
    // when saving began.
    const rows = this.clientsCheckIn.rows();
    // Colleagues may have marked other clients since.
    const done = await this.#merges.save({
      form: this.edited,
      opened: this.edited.opened(),
      typed: this.edited.form(),
      // Uses the plain read, because the one for the list may leave the page when the event is
      // gone, which would interfere with the save.
      read: async () => marksOf(await this.#readRows()),
      // The merged marks go into the rows as they were loaded. Rows that have been settled are
      // sent with their attendance unchanged.
      send: (marks) => this.#events.saveClientsEventCheckIn(withMarks(rows, marks)),
      names: Object.fromEntries(rows.map((row) => [row.event_client_id, this.nameOf(row)])),
      rule: 'result',
      ok: 'Attendance changes saved',
    });
    // The user may have moved on while saving. Going back or reloading would then affect a page
    // they aren't looking at.
    if (!this.isOnTop()) return;
    if (done) await this.onBack();
    // If a client is no longer booked, the marks of the others can be saved after reloading.
    else await this.clientsCheckIn.load();
  };

  protected readonly onBack = () => this.#navParams.goBack('/tabs/dashboard/upcoming');
}
