/*
 * Edits the main fields of an event and keeps dependent fields in step with them. The parent
 * passes in the draft, the lists of options and the errors; computed signals derive what is
 * displayed from these. Effects load packages, restrictions and attendance once `isInitCompleted`
 * is true, and write the results into the draft. They load and write inside `untracked`, so that
 * only the signals read outside it make them run again. User actions may open a dialog first, and
 * store its result only if there is one.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline, chevronExpand } from 'ionicons/icons';
import { type Observable, lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { Choices } from '@core/data/choices';
import { OneRecord } from '@core/data/one-record';
import { payloadOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import { ClientModel } from '@core/people/client.model';
import { toDateTime } from '@core/records/days';
import { readDecimal } from '@core/records/numbers';
import { isEqual } from '@core/records/objects';
import { selectedCount } from '@core/records/selection-summary';
import { isNull } from '@core/records/texts';
import { StorageService } from '@core/session/storage.service';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import type { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { EventRestrictBookingModalComponent } from '@app/catalogue/restrict-booking/event-restrict-booking-modal.component';
import type { BookingRestrictions } from '@app/events/booking-restrictions';
import { EventClientsChoice } from '@app/events/event-clients-choice.service';
import { EventModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { emptyListsHint } from '@app/events/empty-lists-hint';
import { rosterWarning } from '@app/events/roster-warning';
import { chooseClients } from '../event/event-clients';
import type { EventDraft } from '../event/event-draft';
import type { EventLists } from '../event/event-lists';
import { useTemplate } from '../event/event-template';
import { onlyShown } from '../event/new-event';
import { EventRecurringModalComponent } from '../recurring/event-recurring-modal.component';
import { withSchedule } from '../recurring/schedule';
import { EventSpecifyServiceModalComponent } from '../specify-service/event-specify-service-modal.component';
import { type SentOffers, returnedCredits, toOffers } from '../specify-service/service-choices';
import { NotifyClientsComponent } from './notify-clients.component';
import { type ReconciledClient, reconciledClients } from './reconciled-clients';
import { notifiableClients, withNotifiedClients } from './notified-clients';

addIcons({ alertCircleOutline, chevronExpand });

/** The main form of a session or class. Data loaded later never overwrites the user's input. */
@Component({
  selector: 'app-event-details-component',
  imports: [
    AvatarRandomComponent,
    ClientAvatarComponent,
    FORM,
    IonIcon,
    NotifyClientsComponent,
    RetryComponent,
  ],
  templateUrl: './event-details.component.html',
  styleUrl: './event-details.component.css',
  // Read-only fields can't be focused, so the page itself must be, or it couldn't be scrolled by keyboard.
  host: { '[attr.tabindex]': 'record().disabled_edition ? 0 : null' },
})
export class EventDetailsComponent {
  readonly #choice = inject(EventClientsChoice);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #user = inject(StorageService).getUser();
  readonly #state = inject(StateService);
  protected readonly currencySign = this.#state.globalState.currencySign;
  readonly #business = inject(BusinessService);
  protected readonly isPriceHidden = this.#business.isLimitedBy(
    TrainerConstants.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION,
  );

  /**
   * Effects write loaded values through `receive`, and values that follow from other fields
   * through `adjust`. User actions use `form.update` or the signal of a single field, except that
   * `editSchedule` also needs `receive` for a new event.
   */
  readonly draft = input.required<EventDraft>();
  readonly lists = input.required<EventLists>();
  readonly errors = input.required<FieldErrors>();
  /** Whether the event, or the defaults of a new one, has loaded. */
  readonly isInitCompleted = input.required<boolean>();

  protected readonly field = computed(() => this.draft().field);
  protected readonly record = computed(() => this.draft().record());
  readonly #isClass = computed(() => this.draft().form().is_class);
  protected readonly words = computed(() => eventWords(this.#isClass()));
  protected readonly isReconciled = computed(() => this.#business.wasReconciled(this.record()));
  protected readonly selectedCount = selectedCount;
  protected readonly policyUnits = EventModel.CANCEL_POLICY_TYPES;

  protected readonly templates = computed(() => {
    const { classTemplates, sessionTemplates } = this.lists();
    return this.#isClass() ? classTemplates : sessionTemplates;
  });
  /**
   * The comparison is strict, so a category without `is_class` isn't offered for a session whose
   * flag is false.
   */
  protected readonly categories = computed(() =>
    this.lists()
      .categories.rows()
      .filter(({ is_class }) => is_class === this.#isClass()),
  );
  /**
   * Waits until both lists have loaded, since a list still loading has no rows either and would be
   * reported as empty.
   */
  protected readonly emptyListsHint = computed(() => {
    const { categories, locations } = this.lists();
    if (this.record().disabled_edition || !categories.isLoaded() || !locations.isLoaded()) return '';
    return emptyListsHint({
      [`${this.words().mode} categories`]: this.categories(),
      locations: locations.rows(),
    });
  });
  /**
   * An `id` of null matches no row, not even one without an id, because that is undefined.
   */
  protected readonly has = (rows: readonly { readonly id?: string }[], id: string | null) =>
    rows.some((row) => row.id === id);
  /** Whether a field is left out, as its options couldn't be loaded. `app-retry` says so. */
  protected readonly isMissing = (options: Pick<Choices<unknown>, 'isLoaded' | 'hasFailed'>) =>
    options.hasFailed() && !options.isLoaded();
  /**
   * Returns the field's signal, not its value, so the same binding can read and write `class_rate`
   * for a class or `cost` for a session.
   */
  protected readonly price = computed(() => (this.#isClass() ? this.field().class_rate : this.field().cost));
  protected readonly categoryColor = computed(
    () => this.categories().find(({ id }) => id === this.field().category_id())?.color,
  );
  protected readonly bookedClients = computed(() =>
    this.record().event_clients.map(({ client_info }) => new ClientModel(client_info)),
  );

  // Packages and memberships of the clients
  /** As text, so that nothing is loaded again while the clients stay the same. */
  protected readonly clientIds = computed(() => this.field().clientSelected().join());
  /**
   * Computed again with each change of the form, but effects that read it only run again when the
   * boolean itself changes.
   */
  readonly #isAnyReachable = computed(() => {
    const { clientSelected } = this.draft().form();
    return !notifiableClients(clientSelected, this.lists().clients.rows()).disableNotifyMessage;
  });
  /**
   * A recurring event counts as ahead even if its first date is past. Otherwise the texts are
   * compared, which needs dates and times written from the year down to the minute, with leading
   * zeros.
   */
  readonly #isAhead = computed(() => {
    const { date, time, isRecurring } = this.field();
    return isRecurring() || `${date()} ${time()}` > toDateTime();
  });
  /**
   * `ids` is read before the request and returned with the offers. If the clients change while it
   * is under way, `hasOffers` sees that the two differ. Without clients nothing is requested, and
   * `ids` is "".
   */
  protected readonly services = new OneRecord('packages and memberships', async () => {
    const ids = this.clientIds();
    const { is_class, date, clientSelected } = this.draft().form();
    const { id } = this.record();
    const sent = ids
      ? await this.#read<SentOffers>(
          this.#events.getSpecifyServiceToDeduct({ id, is_class, date }, clientSelected),
        )
      : {};
    return { ...toOffers(sent), ids };
  });
  protected readonly offers = this.services.record;
  /** Whether the offers have loaded for the clients selected now. */
  protected readonly hasOffers = computed(() => this.offers()?.ids === this.clientIds());
  /**
   * Before the first load this falls back to 'none', so that no warning appears before it is known
   * whether credits are missing.
   */
  protected readonly noServiceText = computed(() => {
    const texts = {
      none: '',
      some: "At least 1 of the clients doesn't have an active membership or package assigned",
      all: 'There are no active memberships or packages assigned to this client',
    };
    return texts[this.offers()?.clientsWithoutCredits ?? 'none'];
  });

  protected readonly restrictions = new OneRecord('booking restrictions', () => {
    const { id } = this.record();
    return this.#read<BookingRestrictions>(this.#events.getBookingRestrictions(id ? { event_id: id } : {}));
  });

  protected readonly reconciled = new Choices<ReconciledClient>('reconciled clients', async () => {
    const { id = '' } = this.record();
    return reconciledClients(await this.#read(this.#events.getClientsAttendance(id)), this.isPriceHidden);
  });

  protected readonly rosterWarning = signal('');
  /** The start, duration and trainer to check, or null. */
  readonly #timeToCheck = computed(
    () => {
      // Each run creates a new array, so `isEqual` compares the contents. Without it, typing in an
      // unrelated field would cancel the roster request and send it again. For example, 2026-06-01
      // at 09:00 for trainer 5 without a duration gives ['2026-06-01 09:00:00', 0, '5'].
      const { date, time, durationM, trainer_id } = this.draft().form();
      const hasTrainer = !isNull(trainer_id) && trainer_id !== TrainerConstants.NO_ASSIGNED_TRAINER.id;
      const canCheck = this.isInitCompleted() && !this.record().disabled_edition;
      return canCheck && date && time && hasTrainer
        ? ([`${date} ${time}:00`, durationM ?? 0, String(trainer_id)] as const)
        : null;
    },
    { equal: isEqual },
  );

  constructor() {
    // The first three reads only register what the offers depend on. The load itself runs
    // untracked, so without them a new client, mode or date would leave the old offers in place.
    effect(() => {
      this.clientIds();
      this.#isClass();
      this.field().date();
      if (!this.isInitCompleted()) return;
      untracked(() => {
        // Users with read-only access don't see the clients' packages.
        if (!this.record().disabled_edition) void this.services.load();
      });
    });
    // One client without credits is enough to turn deduction off. Nothing here turns it on again
    // when credits are found later; that is left to `useCredits`.
    effect(() => {
      const offers = this.offers();
      // Without clients, there is nothing to deduct from.
      if (offers && (offers.clientsWithoutCredits !== 'none' || !offers.ids))
        untracked(() => this.draft().adjust((form) => ({ ...form, use_subscription: false })));
    });
    // Runs again when a session becomes a class. Sessions don't load restrictions here.
    effect(() => {
      if (this.isInitCompleted() && this.#isClass()) untracked(() => void this.restrictions.load());
    });
    // Kept apart from loading, so that restrictions loaded by `restrictBooking` reach the draft in
    // the same way.
    effect(() => {
      const restrictions = this.restrictions.record();
      if (restrictions) untracked(() => this.#applyRestrictions(restrictions));
    });
    effect(() => {
      if (this.isInitCompleted() && this.isReconciled()) untracked(() => void this.reconciled.load());
    });
    // `clientIds` is read only to run this again when the selection changes, as the form is read
    // untracked. The rows are read outside `untracked` too, so that refreshed clients are taken
    // into account.
    effect(() => {
      this.clientIds();
      const { clients } = this.lists();
      const rows = clients.rows();
      if (this.isInitCompleted() && clients.isLoaded())
        untracked(() => this.draft().adjust((form) => withNotifiedClients(form, rows)));
    });
    // Applies the default notices to a new event once a selected client can be reached and both
    // lists are there. For a past event that doesn't recur, both are set to false, even if the
    // defaults are on.
    effect(() => {
      const { clients, notices } = this.lists();
      const defaults = notices.record();
      if (!this.draft().isNew() || !this.#isAnyReachable() || !clients.isLoaded() || !defaults) return;
      // Events are also entered after they took place.
      const isAhead = this.#isAhead();
      untracked(() => {
        this.draft().receive({
          notify_clients: isAhead && defaults.email,
          notify_clients_sms: isAhead && defaults.sms,
        });
        // Has to follow `receive`, which has just put in the defaults without regard to which
        // clients can be notified.
        this.draft().adjust((form) => withNotifiedClients(form, clients.rows()));
      });
    });
    // If the time or trainer changes again, drop the previous request.
    effect((onCleanup) => {
      const time = this.#timeToCheck();
      if (!time) {
        this.rosterWarning.set('');
        return;
      }
      const subscription = this.#events.getRosterBlocksInteraction(...time).subscribe({
        next: (reply) => this.rosterWarning.set(rosterWarning(reply, this.#isClass())),
        // Without a handler, RxJS would report a failed check as an unhandled error.
        error: () => undefined,
      });
      onCleanup(() => subscription.unsubscribe());
    });
  }

  /**
   * The promise rejects if the request fails or ends without a reply, so the error reaches the
   * `OneRecord` or `Choices` that is loading.
   */
  async #read<T>(reply: Observable<Reply>): Promise<T> {
    return payloadOf<T>(await lastValueFrom(reply));
  }

  #applyRestrictions({ restrict_booking_opts, packages, memberships }: BookingRestrictions): void {
    const idsOf = (services: BookingRestrictions['packages'] | undefined) =>
      (services ?? []).filter(({ checked }) => checked).map(({ id }) => id);
    // The ids are only included for 'package_membership'. With another option their keys are
    // absent, not empty, so this call doesn't clear ids the form already has. Unchecked services
    // are left out, and a missing list gives [].
    this.draft().receive({
      restrict_booking_opts,
      ...(restrict_booking_opts === 'package_membership' && {
        restrict_booking_package_ids: idsOf(packages),
        restrict_booking_membership_ids: idsOf(memberships),
      }),
    });
  }

  protected async useTemplate(id: string): Promise<void> {
    const { categories, clients, locations } = this.lists();
    // A session template without a price leaves the client's.
    if (!this.#isClass() && this.clientIds() && !clients.isLoaded())
      await this.#loader.duringVisit(clients.load);
    // Templates and options are read after the wait, so that clients loaded just now are included.
    // An id without a template changes nothing.
    const templates = this.templates().rows();
    const template = templates.find((row) => row.id === id);
    const options = {
      categories: categories.rows(),
      clients: clients.rows(),
      locations: locations.rows(),
      defaultCost: readDecimal(this.#user.default_cost),
    };
    // Without `this`, the name means the imported function, not this method. The same goes for
    // `chooseClients` below.
    if (template) this.draft().form.update((form) => useTemplate(form, template, options));
  }

  protected async chooseClients(): Promise<void> {
    const { clients, rights, trainers } = this.lists();
    const ids = await this.#choice.choose(clients, this.draft().form().clientSelected);
    // Only a missing result stops here. An empty array is truthy, so removing all clients goes on
    // and is stored.
    if (!ids) return;
    if (!this.#isClass()) await this.lists().refreshClient(ids);
    // The check for a truthy `id` keeps a template without one from matching a session that has no
    // template. The template's cost comes before the user's default.
    const template = this.lists()
      .sessionTemplates.rows()
      .find(({ id }) => id && id === this.field().session_type_id());
    const shownIds = this.#state.of(calendarState).trainerIds();
    const isOnlyOneShown = Boolean(onlyShown(this.lists().eventTrainers(), rights, shownIds));
    const defaults = {
      canAssign: rights.canEditAll && rights.canEditOwn && this.draft().isNew() && !isOnlyOneShown,
      trainers: trainers.rows(),
      ownerId: this.#user.account_owner_trainer_id || null,
      cost: template?.cost ?? readDecimal(this.#user.default_cost),
    };
    // The rows are read only now, after `refreshClient`, so that the session gets the refreshed
    // data of its clients.
    this.draft().form.update((form) => chooseClients(form, ids, clients.rows(), defaults));
  }

  /**
   * Turning it off gives credits back. The form also turns it off itself if a new client has none, but the credits of the
   * others then stay used.
   */
  protected useCredits(isOn: boolean): void {
    // Either way this replaces what was chosen in `specifyServices`: with nothing when turned on,
    // or with the credits to return for the clients in the record when turned off.
    const clientsSpecify = isOn ? {} : returnedCredits(this.record().event_clients);
    this.draft().form.update((form) => ({ ...form, use_subscription: isOn, clientsSpecify }));
  }

  protected async specifyServices(): Promise<void> {
    if (!this.clientIds()) {
      this.#toast.danger('Please select a client');
      return;
    }
    if (!this.hasOffers()) await this.#loader.duringVisit(this.services.load);
    // Checked again because loading may have failed, or the clients may have changed meanwhile.
    // The dialog must not show offers for a different selection.
    if (!this.hasOffers()) return;
    const { is_class, clientsSpecify } = this.draft().form();
    const offers = this.offers()?.byClient ?? {};
    if (!Object.keys(offers).length) {
      this.#toast.danger('No packages or membership available');
      return;
    }
    // The lists to choose from come with the offers, but the choices come from the form, so that
    // unsaved ones appear when the dialog is opened again.
    const result = await this.#modal.openModal(EventSpecifyServiceModalComponent, {
      isClass: is_class,
      offers,
      chosen: clientsSpecify,
      clients: await this.lists().clientsToName(),
    });
    if (result) this.field().clientsSpecify.set(result.clientSpecify);
  }

  protected async restrictBooking(): Promise<void> {
    // Both are taken off their object, so they must work without `this`. `load` is passed on in
    // the same way elsewhere.
    const { isLoaded, load } = this.restrictions;
    if (!isLoaded()) await this.#loader.duringVisit(load);
    if (!isLoaded()) return;
    const form = this.draft().form();
    const restrictions = this.restrictions.record();
    // The packages and memberships come from the loaded record, but the selected ids come from the
    // form, which may hold unsaved choices.
    const result = await this.#modal.openModal(EventRestrictBookingModalComponent, {
      rate: form.class_rate,
      packages: restrictions?.packages,
      packageIds: form.restrict_booking_package_ids,
      memberships: restrictions?.memberships,
      membershipIds: form.restrict_booking_membership_ids,
      bookingOpt: form.restrict_booking_opts,
    });
    // Restrictions chosen here override those of the template.
    if (result)
      this.draft().form.update((current) => ({
        ...current,
        ...result.bookingRestrictions,
        isClassTemplateChanges: false,
      }));
  }

  protected async changeRecurring(isOn: boolean): Promise<void> {
    // Set before the dialog opens, so that the event passed to it already counts as recurring.
    this.field().isRecurring.set(isOn);
    if (isOn) await this.editSchedule();
  }

  protected async editSchedule(): Promise<void> {
    const { form, stored, isNew } = this.draft();
    const { date, time } = form();
    const result = await this.#modal.openModal(EventRecurringModalComponent, {
      event: form(),
      stored: isNew() ? null : stored(),
      isEventTimeInPast: `${date} ${time}:00` < toDateTime(),
    });
    if (!result) return;
    // "No end date" is null, which counts as unchanged from a new event's undefined.
    if (isNew()) this.draft().receive({ repeat_end: result.recurring.repeat_end });
    // Updates the form as it is now, not the copy given to the dialog, so that the `repeat_end`
    // just received is included.
    form.update((current) => withSchedule(current, result.recurring, isNew()));
  }
}
