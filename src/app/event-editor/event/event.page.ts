/*
 * Runs the page on which a session, a class or a trainer's availability is added or edited. The
 * navigation state is taken once on entry and decides whether a stored event is loaded, a new form
 * is begun or the availability tab is opened. From then on the input lives in the draft: computed
 * signals derive permissions, tabs, texts and errors from it, and two effects fill in defaults and
 * the client's price as the lists arrive. Saving checks the form, sends it and closes the page,
 * while `leave` first goes through `mayLeave`, which may ask the user. A reload leaves the draft
 * alone once the user has started to change it.
 */
import {
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { arrowUndoOutline, banOutline, closeOutline, trashOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { OneRecord } from '@core/data/one-record';
import { AlertService } from '@core/feedback/alert.service';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { isPageCovered } from '@core/feedback/overlays';
import { EditorPage } from '@core/page/editor-page';
import { EditedForm } from '@core/page/edited-form';
import { BusinessService } from '@core/people/business.service';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { isUnlimited } from '@core/records/numbers';
import { StorageService } from '@core/session/storage.service';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { AddButtonComponent } from '@core/ui/add-button/add-button.component';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent, type SegmentOption } from '@core/ui/segment/segment.component';
import { ClassTemplateModel } from '@app/catalogue/templates/class-template.model';
import { SessionTemplateModel } from '@app/catalogue/templates/session-template.model';
import { EventConstants as Event } from '@app/events/event.constants';
import { EventModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { MessageService } from '@app/messaging/message.service';
import { MessagingConstants, SessionRequestStatus } from '@app/messaging/messaging.constants';
import { EventAvailabilityComponent } from '../availability/event-availability.component';
import { EventDetailsComponent } from '../details/event-details.component';
import { EventNotesComponent } from '../notes/event-notes.component';
import { EventWaitingListComponent } from '../waiting-list/event-waiting-list.component';
import { EventWorkoutComponent } from '../workout-tab/event-workout.component';
import { withClientPrice } from './event-clients';
import { EventDraft, type EditedEvent, NO_EVENT } from './event-draft';
import { useTemplate } from './event-template';
import { eventHead } from './event-head';
import { EventLists } from './event-lists';
import type { EventPageState, PlusTab, AvailabilityTab } from './event-page-state';
import { type SaveKind, formErrors } from './event-request';
import { EventSaving } from './event-saving';
import {
  type NewEvent,
  defaultDuration,
  newEventKey,
  newForm,
  requestedService,
  withDefaults,
} from './new-event';

// Registers the icons by name, so that `ion-icon` can find them without loading a file.
addIcons({ arrowUndoOutline, banOutline, closeOutline, trashOutline });

type MainTab = 'session_tab' | 'class_tab' | 'availability_tab';

const MAIN_TABS: readonly SegmentOption<MainTab>[] = [
  { key: 'session_tab', title: 'Book Session' },
  { key: 'class_tab', title: 'Book Class' },
  { key: 'availability_tab', title: 'Set Availability' },
];

/** Adds and edits sessions, classes and the trainers' availability. */
@Component({
  selector: 'app-event',
  imports: [
    AddButtonComponent,
    EventAvailabilityComponent,
    EventDetailsComponent,
    EventNotesComponent,
    EventWaitingListComponent,
    EventWorkoutComponent,
    IonContent,
    IonIcon,
    PageHeaderComponent,
    RetryComponent,
    SaveFooterComponent,
    SegmentComponent,
  ],
  templateUrl: './event.page.html',
  styleUrl: './event.page.css',
})
export default class EventPage extends EditorPage {
  readonly #alert = inject(AlertService);
  readonly #amounts = inject(TypedAmounts);
  readonly #business = inject(BusinessService);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #messages = inject(MessageService);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  protected readonly home = '/tabs/dashboard';

  /**
   * The callbacks refer to fields declared further down, such as `draft` and `stored`, so they may
   * only run once those have been initialised.
   */
  readonly #edited = new EditedForm<EditedEvent>('booking', {
    opened: () => NO_EVENT,
    // A new event has no id, so its key is built from the day, client and shown trainer. Day
    // 2026-06-12, client 4 and only trainer 2 shown give "new/2026-06-12/4/2"; with two trainers
    // shown, the last part is empty.
    recordId: ({ record: { id } }) => id ?? newEventKey(this.#given() ?? {}, this.#shownIds),
    isReady: (): boolean => this.isInitCompleted() && this.canEdit() && this.canSave(),
    comparedValues: ({ form }) => form,
    isDiscardable: (): boolean => this.draft.isNew() || !this.canEdit(),
    save: (): unknown => this.save(),
  });
  protected readonly draft = new EventDraft(this.#edited);
  protected readonly lists = new EventLists(this.draft);
  /** The stored event. Nothing can be saved until it has loaded. */
  protected readonly stored = new OneRecord('event', () => this.#read());

  readonly #saving = new EventSaving(this.draft, this.lists, this.#edited);
  readonly #guard = new Guard();
  /**
   * True from the moment the checks have passed until the save has ended. Meanwhile the page can't
   * be left and a reload can't replace the draft.
   */
  readonly #isSaving = signal(false);
  /**
   * The kind of save being attempted. `errors` reads it, so `#save` sets it before checking the
   * form.
   */
  protected readonly kind = signal<SaveKind>({ isSeries: false });
  protected readonly errors: FieldErrors = new FieldErrors(() =>
    formErrors(this.draft.form(), this.kind(), this.draft.bookedIds(), this.draft.record().cancelled),
  );

  /** Navigation state. */
  readonly #given = signal<EventPageState | null>(null);
  /** The trainers whose events the calendar showed when the page was opened. */
  readonly #shownIds = this.#state.of(calendarState).trainerIds();
  /** The page that opened this one. Stored now, as `previousRoute` changes if the user tries to go back. */
  readonly #origin = this.#state.previousRoute;
  protected readonly timeslot = computed(() => this.#given()?.timeslot);
  /**
   * The time of a tapped hour is dropped here. Without a given date, this is today.
   */
  protected readonly date = computed(() => toDay(this.#given()?.date ?? now()));

  /** Whether nothing is stored yet. For a stored time slot, the draft is new but not used. */
  protected readonly isNew = computed(() => this.draft.isNew() && !this.timeslot()?.id);
  protected readonly words = computed(() => eventWords(this.draft.form().is_class));
  protected readonly isReconciled = computed(() => this.#business.wasReconciled(this.draft.record()));
  /**
   * A new event is ready as soon as the navigation state is known, a stored one only after it has
   * loaded.
   */
  protected readonly isInitCompleted = computed(() =>
    this.isNew() ? Boolean(this.#given()) : this.stored.isLoaded(),
  );
  /**
   * For a new event either right is enough, as the choice of trainers is narrowed separately. For
   * a stored event the record itself decides, not the rights.
   */
  protected readonly canEdit = computed(() => {
    const { canEditAll, canEditOwn } = this.lists.rights;
    return this.draft.isNew() ? canEditAll || canEditOwn : !this.draft.record().disabled_edition;
  });
  /**
   * A new event waits for its defaults, which depend on lists that load after the form is shown.
   */
  protected readonly canSave = computed(() =>
    this.isNew() ? this.lists.hasDefaults() : this.stored.isLoaded(),
  );
  protected readonly canSaveSeries = computed(
    () => Boolean(this.draft.record().repeat_type) && !this.isReconciled(),
  );
  /** A changed schedule affects the later events, so this one can't be saved alone. */
  protected readonly isSeriesOnly = computed(
    () => this.canSaveSeries() && this.draft.form().isEditRecurringSchedule,
  );
  protected readonly saveText = computed(() => {
    if (this.isNew()) return `Book ${this.words().mode}`;
    return this.isSeriesOnly() ? 'Save + future recurring' : 'Save';
  });

  protected readonly mainTabs = MAIN_TABS;
  /**
   * Follows the kind of event in the draft, but `openMain` can override it, which is how the
   * availability tab gets selected. A later change of `is_class` resets it to the matching booking
   * tab.
   */
  protected readonly mainTab = linkedSignal<MainTab>(() =>
    this.draft.field.is_class() ? 'class_tab' : 'session_tab',
  );
  protected readonly isAvailabilityTab = computed(() => this.mainTab() === 'availability_tab');
  protected readonly tab = signal<string>(Event.FORM_DETAILS_TAB);
  /** Tabs opened so far. They are kept, with everything entered there. */
  protected readonly opened = signal<ReadonlySet<string>>(new Set());
  /**
   * The waiting list needs a stored, editable class with a limited number of places, as nobody has
   * to wait for an unlimited one.
   */
  protected readonly tabs = computed((): readonly SegmentOption[] => {
    const { is_class, class_max_number } = this.draft.form();
    const tabs = [
      { key: Event.FORM_DETAILS_TAB, title: 'Details' },
      { key: Event.FORM_NOTES_TAB, title: 'Notes' },
    ];
    if (this.draft.isNew() || this.draft.record().disabled_edition) return tabs;
    const workout = { key: Event.FORM_WORKOUT_TAB, title: 'Workout' };
    const count = this.draft.waitingCount();
    const waitingList = { key: Event.FORM_WAITING_LIST_TAB, title: 'Waiting list', count };
    return [...tabs, workout, ...(is_class && !isUnlimited(class_max_number) ? [waitingList] : [])];
  });

  protected readonly content = viewChild(IonContent);
  /**
   * Reads the host element instead of the component, because `#save` checks the typed amounts in
   * the DOM. A required query throws if there is no match, so the details must be rendered
   * whenever saving is possible.
   */
  protected readonly details = viewChild.required<EventDetailsComponent, ElementRef<HTMLElement>>(
    EventDetailsComponent,
    { read: ElementRef },
  );
  protected readonly workout = viewChild<PlusTab>('workout');
  protected readonly waitingList = viewChild<PlusTab>('waitingList');
  protected readonly availability = viewChild<AvailabilityTab>('availability');
  /**
   * The component behind the selected tab if that is the workout or the waiting list, otherwise
   * undefined. It is also undefined until that component has been rendered.
   */
  protected readonly plusTab = computed(() => {
    if (this.tab() === Event.FORM_WORKOUT_TAB) return this.workout();
    return this.tab() === Event.FORM_WAITING_LIST_TAB ? this.waitingList() : undefined;
  });
  /**
   * The availability tab may supply its own heading. Until it does, the heading of the event is
   * shown.
   */
  protected readonly head = computed(
    () => (this.isAvailabilityTab() && this.availability()?.head()) || eventHead(this.draft.form()),
  );

  constructor() {
    super();
    // Runs again whenever one of the lists or the trainers shown in the calendar change, since
    // each list is empty until loaded. Repeating it is harmless to the user's choices:
    // `withDefaults` keeps a chosen trainer, and replaces a category or location only if it is
    // missing from a loaded list.
    effect(() => {
      if (!this.isNew() || !this.#given()) return;
      const lists = {
        trainers: this.lists.trainers.rows(),
        categories: this.lists.categories.rows(),
        locations: this.lists.locations.rows(),
      };
      const shownIds = this.#state.of(calendarState).trainerIds();
      // Untracked, as the update reads the form that it changes. Tracking it would run the effect
      // again after each edit.
      untracked(() => this.draft.adjust((form) => withDefaults(form, lists, this.lists.rights, shownIds)));
    });
    effect(() => {
      const { clients } = this.lists;
      const given = this.#given();
      // The trainer has already read the price of a requested session.
      const hasPrice = given?.sessionApproved?.request_cost !== undefined;
      // A requested price of 0 also counts as a price, because `hasPrice` compares with undefined.
      // A free session thus stays free.
      if (!this.isNew() || !given || hasPrice || !clients.isLoaded()) return;
      // The draft's stored state and the form are both read untracked, so typing a price doesn't
      // trigger this effect and have the price worked out again.
      const opened = untracked(this.draft.stored);
      untracked(() => this.draft.adjust((form) => withClientPrice(form, opened, clients.rows())));
    });
    // Clients may have booked or cancelled.
    this.reloadOnReturn(() => {
      if (this.stored.isLoaded() && this.#isUntouched()) void this.stored.reloadQuietly();
    });
  }

  /**
   * A stored time slot takes precedence over an event, and an event without an id is treated as
   * new. The lists are loaded last in all three cases, so the form is already there when their
   * rows arrive.
   */
  async ngOnEnter(): Promise<void> {
    // Returning from a page opened by a tab: keep everything.
    if (this.#given()) return;
    const state = this.navParams.state as EventPageState | null;
    if (!state) {
      this.navParams.backRouter();
      return;
    }
    // Set before anything else: `timeslot`, `isNew` and the key of the draft read it, both effects
    // wait for it, and it marks the page as entered.
    this.#given.set(state);
    const { event, timeslot, defaultTab } = state;
    if (timeslot?.id) this.openMain('availability_tab');
    else if (event?.id) {
      // The event from the calling page must be opened before loading, because `#read` takes the
      // id from the draft.
      this.draft.open(new EventModel(event));
      await this.#loader.during(() => this.stored.load());
      if (defaultTab) this.openTab(defaultTab);
    } else {
      this.draft.begin(newForm(state, this.#storage.getUser()));
    }
    await this.lists.load();
  }

  /**
   * Serves both the first load and later reloads. The first result opens the draft, and a later
   * one renews it if the user hasn't touched it. If no event is found, there is nothing left to
   * edit and the page closes.
   */
  async #read(): Promise<EventModel | null> {
    const { id = '' } = this.draft.record();
    const record = await this.#events.find(id);
    if (!record) await this.close();
    else if (!this.stored.isLoaded()) this.draft.open(record);
    // If the user has begun to choose clients while it was reloading, those who booked since would be removed.
    else if (this.#isUntouched()) this.draft.renew(record);
    return record;
  }

  /**
   * Checked before a reload starts and again when its result arrives, as the user may have begun
   * something in between. A covered page counts as touched, because a choice made in an overlay
   * may not have reached the form yet.
   */
  #isUntouched(): boolean {
    return !this.#isSaving() && !this.#edited.hasUnsavedInput() && !isPageCovered();
  }

  protected openTab(tab: string): void {
    this.tab.set(tab);
    this.#open(tab);
  }

  /**
   * Only a new event changes its kind with the tab. Opening the availability tab leaves the form
   * as it is.
   */
  protected openMain(tab: MainTab): void {
    this.errors.clear();
    if (tab !== 'availability_tab' && this.isNew()) this.#changeKind(tab === 'class_tab');
    this.mainTab.set(tab);
    this.#open(tab);
  }

  /**
   * Switches between session and class. Clears the template and sets the default duration, but keeps the session's
   * price, as classes have a separate one. A requested session gets back the service that the client has chosen.
   */
  #changeKind(is_class: boolean): void {
    // Returning from the availability tab to the same kind ends here, so the chosen template and
    // duration survive.
    if (this.draft.form().is_class === is_class) return;
    const { categories, locations } = this.lists;
    const options = { categories: categories.rows(), locations: locations.rows() };
    const durationM = defaultDuration(this.#storage.getUser(), is_class);
    const none = is_class ? new ClassTemplateModel() : new SessionTemplateModel();
    const requested = is_class ? undefined : this.#given()?.sessionApproved;
    // The order matters. `is_class` is set first because `useTemplate` branches on it. The empty
    // template then sets the duration and cost to 0, so both are put back after it: a default
    // class length of 2700 seconds ends up as 45 minutes, not 0. The requested service comes last,
    // so its duration beats the default.
    this.draft.form.update((form) => ({
      ...useTemplate({ ...form, is_class }, none, options),
      durationM,
      cost: form.cost,
      ...(requested && requestedService(requested)),
    }));
  }

  #open(tab: string): void {
    // Creates a new set, because a signal doesn't notify its readers when it gets the same object
    // back.
    this.opened.update((opened) => new Set([...opened, tab]));
    void this.content()?.scrollToTop(500);
  }

  protected readonly leave = async (): Promise<void> => {
    if (await this.mayLeave()) await this.close();
  };

  /** Returns to the page that opened this one. The reconcile page needs the updated event. */
  protected readonly close = async (): Promise<void> => {
    // A load or save may finish when another page is already in front, and going back then would
    // close the wrong one.
    if (!this.isOnTop()) return;
    const isReconciling = this.#origin.includes('event-reconcile');
    // Replaces the state that this page was opened with before going back, so that it isn't left
    // behind for the page that opened this one.
    this.navParams.state = isReconciling ? { event: this.draft.record() } : null;
    this.#state.previousRoute = this.#origin;
    await this.back();
  };

  /**
   * Closes without asking about unsaved input, as the event it belonged to has been deleted.
   */
  protected async remove(): Promise<void> {
    if (await this.#events.openDeleteConfirm(this.draft.record())) await this.close();
  }

  /**
   * Works in both directions: a cancelled event is restored. Declining the confirmation changes
   * nothing.
   */
  protected async cancel(): Promise<void> {
    const event = this.draft.record();
    const cancelled = !event.cancelled;
    if (!(await this.#events.openCancelConfirm(event, cancelled))) return;
    // Only the record is replaced, not the form, so `leave` still notices unsaved input. `close`
    // can then hand the updated record to the reconcile page.
    this.draft.record.set(new EventModel({ ...event, cancelled }));
    // The user may have entered notes, such as the reason for cancelling.
    await this.leave();
  }

  /** Whether an approved session still has to be booked. It may have been booked in another window. */
  async #isUnbooked(approved: NewEvent['sessionApproved']): Promise<boolean> {
    if (!approved) return false;
    const request = this.#messages.getOneMessage(approved.request_id, MessagingConstants.MESSAGE_TYPE);
    try {
      const { request_status, request_is_booked } = await this.#loader.during(() => lastValueFrom(request));
      return request_status === SessionRequestStatus.APPROVED && !request_is_booked;
    } catch {
      // If the status can't be read, the session counts as unbooked: an unnecessary question is
      // better than a forgotten booking.
      return true;
    }
  }

  /** Asks before changes are lost. After "Yes", the page closes itself once everything is saved. */
  async mayLeave(): Promise<boolean> {
    const availability = this.availability();
    // Leaving is refused without a question while a save is running, as its outcome isn't known
    // yet.
    if (this.#isSaving() || availability?.isSaving()) return false;
    if (availability && !(await availability.mayLeave())) return false;
    // With a stored time slot the event draft isn't used, so the availability tab's answer is
    // enough.
    if (this.timeslot()?.id) return true;
    const canBook = this.isNew() && this.canEdit();
    const mustBook = canBook && (await this.#isUnbooked(this.#given()?.sessionApproved));
    // The offer to book takes the place of the question about unsaved changes, so the user isn't
    // asked twice.
    return mustBook ? this.#offerToBook() : this.#edited.mayLeave();
  }

  /** The client was told that the session was approved. Resolves to whether the user leaves without booking it. */
  async #offerToBook(): Promise<boolean> {
    const answer = await this.#alert.ask({
      message: 'You have approved this session, but it is not booked yet. Would you like to book it now?',
    });
    // Dropping the input keeps it from being treated as unsaved once the user has decided against
    // booking. Any answer other than "yes" or "no" changes nothing and keeps the page open.
    if (answer === 'no') this.#edited.drop();
    if (answer === 'yes') {
      // Also turns a class back into a session, which restores the requested service before it is
      // saved.
      this.openMain('session_tab');
      // If the client's price is still loading, the page only stays open.
      if (this.canSave()) await this.save();
    }
    return answer === 'no';
  }

  /**
   * If only the whole series can be saved, the ordinary button saves the series too.
   */
  protected readonly save = () => this.#save(this.isSeriesOnly());
  protected readonly saveSeries = () => this.#save(true);

  /** Ignores further taps on either button while saving. */
  async #save(isSeries: boolean): Promise<void> {
    await this.#guard.run(async () => {
      const requestId = this.#given()?.sessionApproved?.request_id;
      // Must come before the check below, as the errors depend on the kind of save.
      this.kind.set({ id: this.draft.record().id, isSeries, requestId });
      // The typed text is checked first, and an invalid amount ends the attempt before the form's
      // own errors are checked.
      if (!this.#amounts.areValid(this.details().nativeElement) || !this.errors.check()) {
        this.tab.set(Event.FORM_DETAILS_TAB);
        return;
      }
      this.#isSaving.set(true);
      // `finally` also runs when saving fails. If the flag stayed set, `mayLeave` would refuse
      // from then on. The error itself is still passed on, so the page doesn't close.
      const isSaved = await this.#saving.save(this.kind()).finally(() => {
        this.#isSaving.set(false);
        // Even after an error: the event may have been saved and only the reply lost.
        this.#state.markEventsChanged();
      });
      // An unsuccessful save keeps the page open with everything that was entered.
      if (isSaved) await this.close();
    });
  }
}
