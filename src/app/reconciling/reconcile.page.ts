/*
 * Shows a past event's clients with their charges, lets the trainer reconcile or undo each one,
 * and then finishes the event. `ngOnEnter` takes the event from the navigation state and loads the
 * clients, the restrictions and the current event side by side. The `event` signal and the loaded
 * reply feed the computed rows and totals. A change to a client goes through a write and then
 * `#reload`, so amounts come from the service instead of being patched here. Finishing has a fixed
 * order: strict credit check, question about open clients, notes, then the write.
 */
import { Component, Injector, afterNextRender, computed, inject, signal, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  addOutline,
  banOutline,
  chevronForward,
  createOutline,
  informationCircleOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { ClientSettingsConstants } from '@core/constants/client-settings.constants';
import { DateFormats } from '@core/constants/date-formats';
import { OneRecord } from '@core/data/one-record';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { toPhotoUrl } from '@core/records/base-model-helpers';
import { DATE_TIME_PATTERN } from '@core/records/days';
import { markup, plainMarkup } from '@core/records/markup';
import { isTrue, toBit } from '@core/records/numbers';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { isEventListRoute } from '@core/utilities/routes';
import { markStale } from '@core/state/slice';
import type { BookingRestrictions, RequiredService } from '@app/events/booking-restrictions';
import { EventClientsChoice } from '@app/events/event-clients-choice.service';
import { EventHeadComponent } from '@app/events/event-head/event-head.component';
import { type EventDisplay, eventDisplay, trainerOf } from '@app/events/event-row/event-display';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventItemModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { NoteFieldsComponent } from '@app/events/event-notes/note-fields.component';
import type { UnreconcileInfo } from '@app/events/popups/unreconcile-info';
import { justPaidQuestion } from '@app/finances/just-paid-question';
import { clientMemberships, clientPackages } from '@app/packages/packages.state';
import { EventReconcileClientComponent, type ReconcileRequest } from './event-reconcile-client.component';
import {
  EventReconcileFinishComponent,
  type FinishData,
  type Payers,
} from './event-reconcile-finish.component';
import type { ReconcileClient } from './reconcile-client';
import { ReconcileNotes } from './reconcile-notes';
import { type SentReconciliation, toReconciliation } from './reconciliation';
import { unreconcileSummary, statusText } from './spot-texts';

// Ionic finds an icon by its name only after it has been registered, so this runs once when the
// module loads, before the page is drawn.
addIcons({ addOutline, banOutline, chevronForward, createOutline, informationCircleOutline });

/** Navigation state. The event's own page passes back only `event`. */
interface ReconcileState {
  /**
   * Ignored without an id: the page then keeps the event it already holds, or goes back if it has
   * none.
   */
  readonly event?: EventItemModel;
  /**
   * When a later entry leaves this out, the display passed earlier stays in use.
   */
  readonly eventDisplay?: EventDisplay;
}

/** The clients whom finishing reconciles. */
interface OpenClients {
  /** How many the user knows of. */
  readonly not_finished: number;
  /**
   * Left out when nobody is open; otherwise it is what the finish modal returned.
   */
  readonly payers?: Payers;
}

/**
 * Completes the messages for a refused reconcile and a refused finish.
 */
const SUPPORT = 'please save screenshot and contact support';

/** Reconciles a past event: who attended, what each client is charged, and what is paid. */
@Component({
  selector: 'app-reconcile',
  imports: [
    AvatarRandomComponent,
    EmptyStateComponent,
    EventHeadComponent,
    HelpTipDirective,
    IonContent,
    IonIcon,
    NoteFieldsComponent,
    PageHeaderComponent,
    PlainDirective,
    RetryComponent,
    SaveFooterComponent,
    SkeletonComponent,
  ],
  templateUrl: './reconcile.page.html',
  styleUrl: './reconcile.page.css',
})
export default class EventReconcilePage extends BasePage {
  readonly #alert = inject(AlertService);
  readonly #choice = inject(EventClientsChoice);
  readonly #dateTime = inject(DateTimePipe);
  readonly #events = inject(EventService);
  /**
   * `showNotes` runs outside an injection context, where `afterNextRender` works only with an
   * explicit injector.
   */
  readonly #injector = inject(Injector);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #price = inject(PricePipe);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);

  /**
   * Replaced as a whole, never changed in place: `#refreshEvent` compares object identity to see
   * whether another event was set while it waited.
   */
  protected readonly event = signal(new EventItemModel());
  /**
   * Partial, because the page may be opened without a display; `display` fills the gaps with
   * blanks.
   */
  readonly #given = signal<Partial<EventDisplay>>({});
  readonly #lists = new EventRowLists();
  protected readonly words = computed(() => eventWords(this.event().is_class));
  protected readonly start = computed(() =>
    this.#dateTime.transform(this.event().date, DateFormats.START_TIME_DETAILS, DATE_TIME_PATTERN),
  );
  /** Until the trainers have loaded, the event as its row showed it. */
  protected readonly display = computed(() => {
    const { trainers, view } = this.#lists;
    const trainer = trainerOf(trainers.rows(), this.event());
    // The condition is that the list has loaded, not that a trainer was found, so an event whose
    // trainer isn't listed also moves on from the passed display.
    if (trainers.isLoaded()) return eventDisplay(this.event(), { trainer }, view());
    // The spread comes last, so passed values replace the blanks.
    return { photo: null, first: '', last: '', title: '', price: '', ...this.#given() };
  });

  protected readonly hideBookingPrices = computed(() => Boolean(this.#lists.view().hidesPrices));
  /**
   * Undefined instead of a formatter when prices are hidden, so a caller can drop the amount with
   * an optional call, as `rows` does for `charge`.
   */
  readonly #shownPrice = computed(() =>
    this.hideBookingPrices() ? undefined : (amount: number) => this.#price.transform(amount),
  );

  /** Reloaded after each change. */
  protected readonly loaded = new OneRecord('clients', async () => {
    const request = this.#events.getReconcileData(this.event().id ?? '');
    return payloadOf<SentReconciliation>(await lastValueFrom(request));
  });
  /**
   * Depends on both the event and the reply: if a refreshed event has another price or was
   * cancelled, the proposed charges change without a new request for the clients.
   */
  protected readonly reconcile = computed(() => {
    const { is_class, class_rate, cost, restrict_booking_opts, cancelled: isCancelled } = this.event();
    const sent = this.loaded.record();
    const isFree = restrict_booking_opts === ClientSettingsConstants.BOOKING_NO_PAYMENT_FREE;
    // A class is priced by `class_rate`, anything else by `cost`, and the free booking option
    // overrides both. A class with a rate of 20 gives 20, or 0 if its bookings are free.
    const price = isFree ? 0 : is_class ? class_rate : cost;
    return sent && toReconciliation(sent, { price, isCancelled });
  });
  /**
   * Also tells a first load from a later one, which decides the loader in `#load` and the kind of
   * lookup in `#refreshEvent`.
   */
  protected readonly isInit = computed(() => Boolean(this.reconcile()));
  protected readonly costDisplay = computed(() =>
    this.hideBookingPrices() ? '' : this.#price.transform(this.reconcile()?.cost),
  );
  /**
   * Empty until the clients have loaded. A null charge is formatted as 0, while `charge` is
   * undefined when prices are hidden.
   */
  protected readonly rows = computed(() =>
    (this.reconcile()?.clients ?? []).map((client) => ({
      client,
      first: client.firstlast.split(' ')[0],
      last: client.firstlast.split(' ')[1],
      photo: toPhotoUrl(client.photo_filename),
      text: statusText(client, this.#shownPrice()),
      charge: this.#shownPrice()?.(client.charged ?? 0),
    })),
  );

  /**
   * Loaded by `ngOnEnter` but not by `#reload`, so reconciling a client doesn't request it again.
   */
  protected readonly restrictions = new OneRecord('booking restrictions', async () => {
    const request = this.#events.getBookingRestrictions({ event_id: this.event().id });
    return payloadOf<Partial<BookingRestrictions>>(await lastValueFrom(request));
  });
  protected readonly isRestrictionEnable = computed(
    () => this.restrictions.record()?.restrict_booking_opts === 'package_membership',
  );
  /**
   * A kind with nothing ticked yields an empty string and is filtered out, so no stray line break
   * remains. One ticked package and no ticked membership give a single "Packages: ..." line.
   */
  protected readonly restrictionServices = computed(() => {
    const { packages, memberships } = this.restrictions.record() ?? {};
    return [ticked('Packages', packages), ticked('Memberships', memberships)].filter(Boolean).join('<br/>');
  });

  protected readonly content = viewChild(IonContent);
  /**
   * Has to be created in a field initializer, because `ReconcileNotes` calls `inject` in its own
   * fields.
   */
  protected readonly notes = new ReconcileNotes();
  /**
   * The very signal held by the notes, not a copy. Hiding the notes lasts until an edit makes them
   * differ from the opened ones, which shows them again.
   */
  protected readonly isShowNotes = this.notes.isShown;
  /**
   * The names are the two keys of the notes form, and `as const` keeps them literal types instead
   * of plain strings.
   */
  protected readonly noteFields = [
    { name: 'notes', title: 'Client notes', mark: 'Visible to client', isForClient: true },
    { name: 'reconcile_private_notes', title: 'Private notes', mark: 'Hidden', isForClient: false },
  ] as const;

  constructor() {
    super();
    // The guard leaves the first load to `ngOnEnter`.
    this.reloadOnReturn(() => this.isInit() && this.loaded.reloadQuietly());
  }

  /**
   * The event is set before anything loads, since the requests read its id from the `event`
   * signal.
   */
  async ngOnEnter(): Promise<void> {
    const { event, eventDisplay: display } = (this.#navParams.state ?? {}) as ReconcileState;
    if (event?.id) this.#setEvent(new EventItemModel(event));
    if (display) this.#given.set(display);
    // Without an id there is nothing to request, for example when the page was opened without
    // navigation state.
    if (!this.event().id) {
      this.#navParams.backRouter();
      return;
    }
    // Only an event list is remembered as the target of `onBack`. Coming back from another kind of
    // page leaves the earlier target in place.
    if (isEventListRoute(this.#state.previousRoute))
      this.#state.mainPreviousRoute = this.#state.previousRoute;
    // Not awaited, because `display` has the passed values to show until the trainers arrive.
    void this.#lists.trainers.load();
    // None of these needs another's result. If the fresh event arrives after the clients,
    // `reconcile` recomputes with its price.
    await Promise.all([this.#load(), this.restrictions.load(), this.#refreshEvent()]);
  }

  #setEvent(event: EventItemModel): void {
    // The notes take their record id and starting values from the event, so the two must be
    // replaced together.
    this.notes.update(event);
    this.event.set(event);
  }

  /** The event passed in may be outdated: the list may be old, or the event's own page may have just changed it. */
  async #refreshEvent(): Promise<void> {
    // Both are read before the wait. On the first entry `isReturn` is false, as the clients are
    // still loading; after a change it is true.
    const [known, isReturn] = [this.event(), this.isInit()];
    // The user may have removed the event on its own page.
    const found = await this.#events.find(known.id ?? '', isReturn);
    // Leaves only while the page is on top, so a user who has already moved on isn't navigated
    // away from another page.
    if (!found && this.isOnTop()) await this.onBack();
    // If the event was replaced during the request, for example by saved notes, the newer one is
    // kept and this answer is discarded.
    if (!found || this.event() !== known) return;
    this.#setEvent(new EventItemModel(found));
  }

  #load(): Promise<void> {
    // The first load uses the 'form' loader; once there are clients to show, later loads use
    // 'screen'.
    return this.#loader.during(() => this.loaded.load(), this.isInit() ? 'screen' : 'form');
  }

  /** Makes all lists that show money, credits or attendance reload. */
  #markChanged(): void {
    // Covers both kinds and both lists of each, because the page doesn't work out which of them a
    // deduction or its reversal has touched.
    for (const { active, history } of [this.#state.of(clientPackages), this.#state.of(clientMemberships)])
      markStale(active, history);
    this.#state.markMoneyChanged();
    this.#state.markEventsChanged();
  }

  async #reload(): Promise<void> {
    // Comes before the check below, because other lists are outdated even if the user has already
    // left this page.
    this.#markChanged();
    if (this.isOnTop()) await Promise.all([this.#load(), this.#refreshEvent()]);
  }

  protected onClientClick(client: ReconcileClient): Promise<void> {
    return client.is_reconciled ? this.#unreconcile(client) : this.#reconcile(client);
  }

  /**
   * First asks the service what undoing would affect, so that the question can list it, and sends
   * the write only after that.
   */
  async #unreconcile(client: ReconcileClient): Promise<void> {
    const { mode } = this.words();
    const request = this.#events.getUnreconcileInfo(this.event().id ?? '', client.event_client_id);
    const { kept_note, notes = [] } = await this.#loader.duringVisit(async () =>
      payloadOf<UnreconcileInfo>(await lastValueFrom(request)),
    );
    const reversed = markup`Are you sure you want to unreconcile this ${mode}? The following data will be reversed/removed: ${unreconcileSummary(client, this.#shownPrice())}`;
    // Empty parts are dropped, so a missing `kept_note` leaves no blank line.
    const message = [reversed, kept_note, ...notes].filter(Boolean).join('<br/>');
    const done = await this.#writes.runWrite({
      ask: { header: `Unreconcile ${mode}`, message },
      send: () => this.#events.unreconcileClient(client.event_client_id),
    });
    if (done) await this.#reload();
  }

  /**
   * Opens the client's form and hands it `send`. The form starts the write through this callback
   * while the page keeps the promise, so there is one reload after closing, however many attempts
   * were made.
   */
  async #reconcile(client: ReconcileClient): Promise<void> {
    const reconcile = this.reconcile();
    if (!reconcile) return;
    // Read once before the modal opens, so the form and the sent `cancelled` value describe the
    // same state even if the event is replaced meanwhile.
    const { is_class: isClass, cancelled: isCancelled, reconcile_private_notes: privateNote } = this.event();
    // The amounts in the form depend on whether the event was cancelled.
    const seen = { cancelled: toBit(isCancelled), payments_seen: client.payments_seen };
    // Holds every attempt, since a refused one may be followed by another. It stays empty if the
    // user closes the form without sending, and then nothing is reloaded.
    const tries: Promise<unknown>[] = [];
    const send = async (request: ReconcileRequest) => {
      const write = this.#writes.runWrite({
        // The answers are spread last, so a reply to the question overrides a field of the same
        // name in the request.
        send: (answers) => this.#events.reconcileClient({ ...request, ...seen, ...answers }),
        questionIn: justPaidQuestion,
        refused: `Unable to reconcile event client, ${SUPPORT}`,
      });
      tries.push(write);
      return Boolean(await write);
    };
    const hideBookingPrices = this.hideBookingPrices();
    const inputs = { client, reconcile, isClass, isCancelled, hideBookingPrices, privateNote, send };
    await this.#modal.openModal(EventReconcileClientComponent, inputs);
    // The modal closes with its page, possibly before the reply arrives.
    await Promise.all(tries);
    // Reload even after a failure: the service may have saved it before the connection dropped.
    if (tries.length) await this.#reload();
  }

  protected async openClientSelection(): Promise<void> {
    // With nobody booked, `clients` is absent and the selection starts from an empty list.
    const ids = (this.reconcile()?.clients ?? []).map(({ client_id }) => client_id);
    if (await this.#choice.chooseAndSave(this.event(), ids)) await this.#reload();
  }

  protected readonly onFinish = async (): Promise<void> => {
    const clients = this.reconcile()?.clients ?? [];
    // One such client blocks the whole event. Clients already reconciled don't carry this flag, so
    // they can't block it.
    if (clients.some((client) => client.not_enough_credits_strict)) {
      const message = "There are items above that can't be reconciled, you must address them first";
      await this.#alert.info(message, 'Unable to reconcile');
      return;
    }
    const isOpen = clients.some((client) => !client.is_reconciled);
    // With nobody open there is nothing to ask, and the event is finished with a count of 0 and no
    // payers.
    const open = isOpen ? await this.#askForOpen() : { not_finished: 0 };
    // Only null stops here. An answer with a count of 0 is still an object and goes on.
    if (!open) return;
    // Stored before the finishing write, so cancelling or failing here leaves the event
    // unfinished.
    if (!(await this.notes.store(this.event))) return;
    const { id = '' } = this.event();
    const done = await this.#writes.runWrite({
      send: () => this.#events.finishReconcile(id, open),
      ok: `${this.words().title} has been reconciled`,
      refused: `Unable to reconcile event, ${SUPPORT}`,
    });
    // The page stays open after a failure and shows the current state, since clients may have
    // changed since the last load.
    if (!done) return this.#reload();
    // Marks the lists without reloading this page, which is about to close.
    this.#markChanged();
    if (this.isOnTop()) await this.onBack();
  };

  /**
   * Asks which package or membership pays for the clients not reconciled yet, unless a colleague has reconciled them in
   * the meantime. Resolves to null if the user cancels.
   */
  async #askForOpen(): Promise<OpenClients | null> {
    const request = this.#events.getFinishReconcileData(this.event().id ?? '');
    const { finish_data: data } = await this.#loader.during(async () =>
      payloadOf<{ readonly finish_data?: FinishData }>(await lastValueFrom(request)),
    );
    // A reply without data, or a page the user has left, counts as cancelling.
    if (!data || !this.isOnTop()) return null;
    const { not_finished = 0 } = data;
    if (!not_finished) return { not_finished };
    const titles = data.clients_titles;
    // The amounts are part of the title text, so hiding prices means cutting them out of the text
    // itself.
    const clients_titles = this.hideBookingPrices() ? titles?.map(withoutCharge) : titles;
    const finishData = { ...data, clients_titles };
    const answer = await this.#modal.openModal(EventReconcileFinishComponent, { finishData });
    // Closing the modal without an answer counts as cancelling too.
    return answer?.isConfirm ? { not_finished, payers: answer.payers } : null;
  }

  protected onEdit(): void {
    // Hands over a new model, so the object in the `event` signal isn't itself given to the other
    // page.
    this.#navParams.state = { event: new EventItemModel(this.event()) };
    void this.#nav.navigateForward('/event');
  }

  /** The notes are below the client list, possibly off screen. */
  protected showNotes(isShown: boolean): void {
    this.isShowNotes.set(isShown);
    // Waits for the next render, because the notes add to the scroll height only once they are
    // drawn. The 300 is the scroll duration in milliseconds.
    if (isShown)
      afterNextRender(() => void this.content()?.scrollToBottom(300), { injector: this.#injector });
  }

  /** Unsaved notes would be lost. */
  readonly mayLeave = (): Promise<boolean> => this.notes.store(this.event);

  /**
   * Falls back to the dashboard if no event list has been remembered.
   */
  protected readonly onBack = (): Promise<boolean> =>
    this.#nav.navigateBack(this.#state.mainPreviousRoute || '/tabs/dashboard');
}

/** "Packages: Ten sessions, Class pass" */
function ticked(title: string, services: readonly RequiredService[] = []): string {
  // Gives an empty string when nothing is ticked, not a title without names, so that the caller
  // can filter it out.
  const names = services.filter(({ checked }) => isTrue(checked)).map(({ text }) => plainMarkup(text));
  return names.length ? `${title}: ${names.join(', ')}` : '';
}

/** "Ana Lima" for "Ana Lima (Attended, charged $20.00)". */
const withoutCharge = (title: string): string =>
  title.includes('charge') ? title.replace(/\s*\([^()]*\)\s*/g, '') : title;
