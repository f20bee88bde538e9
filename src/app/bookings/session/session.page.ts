/*
 * Lets a client put together a session and confirm it in a modal. The raw choices live in one
 * private signal; a computed session completes them from the chosen template or the settings, and
 * the facts, policy, validation and free times all work from that completed session. Entering the
 * page either starts afresh or restores a visit parked when the client went to the store, which
 * leads straight back to the confirmation. Settings, templates and locations are loaded again
 * while the payment options are read, so the template may vanish and the client is then asked for
 * another.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { ClientSettingsConstants } from '@core/constants/client-settings.constants';
import { Choices } from '@core/data/choices';
import { OneRecord } from '@core/data/one-record';
import { payloadOf } from '@core/data/read-reply';
import { Guard } from '@core/feedback/guard';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { onReturn } from '@core/page/on-return';
import { forClientText } from '@core/people/for-client-text';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { lengthText } from '@core/records/texts';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { WeekStart } from '@app/calendar/range/week-start';
import { SessionTmpService } from '@app/catalogue/templates/session-tmp.service';
import { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import { preBookingPermission } from '@app/events/booking/booking-rules';
import { cancelNotice, cancelWindow } from '@app/events/cancel-window';
import { EventLocationService } from '@app/events/event-location.service';
import { EventModel } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { BookingService } from '../booking.service';
import { keepChoice } from '../pay-options/pay-options';
import { BookingFlow } from '../flow/booking-flow.service';
import { type DaySlot, type SessionBookingModel, clockTime, missing, sessionCost } from './session-booking';
import { BookingsSessionConfirm } from './session-confirm.component';
import { type SessionOffer, isGivenBy, sessionOffers } from './session-offers';
import { BookingsSessionTemplates } from './session-templates.component';
import { SessionTimes } from './session-times';
import { SessionTimesComponent } from './session-times.component';

addIcons({ chevronExpand });

/** The state that the page needs after a visit to the store. */
interface Visit {
  /**
   * The raw choices, not the completed session, so the defaults and the cost are worked out again
   * from the current settings on return.
   */
  readonly session: SessionBookingModel;
  /**
   * Put back as the payment record on return, so that the next read can hand it to `keepChoice`.
   */
  readonly permission: BookingPermissionModel;
  readonly sessionTemplate: SessionOffer | null;
  readonly isAllowTrainerSelection: boolean;
  readonly isBackToBooking: boolean;
}

/**
 * Has no date, because a constant would keep the day on which the module was loaded; the date is
 * added wherever this is spread. Empty ids mean "not chosen" and let the completed session fill in
 * defaults.
 */
const NEW_SESSION = { time: '', duration: 0, trainer_id: '', location_id: '', cost: 0, description: '' };
/**
 * Applies if the business's default length is 0 or absent.
 */
const DEFAULT_MINUTES = 60;

/**
 * Clients book a session with a trainer at a free time, or request one if the business wants to approve it.
 */
@Component({
  selector: 'app-bookings-session-booking',
  imports: [
    AvatarRandomComponent,
    FORM,
    IonContent,
    IonIcon,
    PageHeaderComponent,
    PricePipe,
    RetryComponent,
    SaveFooterComponent,
    SessionTimesComponent,
    SkeletonComponent,
  ],
  templateUrl: './session.page.html',
  styleUrls: ['./trainer-row.css', './session.page.css'],
})
export default class BookingSessionsPage extends BasePage {
  readonly #bookings = inject(BookingService);
  readonly #events = inject(EventService);
  readonly #locations = inject(EventLocationService);
  readonly #modal = inject(ModalService);
  readonly #navParams = inject(NavParamsService);
  readonly #price = inject(PricePipe);
  readonly #flow = inject(BookingFlow);
  readonly #state = inject(StateService);
  readonly #templates = inject(SessionTmpService);
  readonly #trainers = inject(TrainerService);
  readonly #users = inject(UserService);
  readonly #weekStart = inject(WeekStart);
  protected readonly forClientText = forClientText();
  protected readonly toFamily = this.#flow.toFamily;
  /**
   * Shared by the template modal and the confirmation, so `#confirm` opens the template modal only
   * after its own run has ended.
   */
  readonly #asking = new Guard();

  protected readonly settings = computed(() => this.#state.globalState.clientSettings());
  /** The business may change this while the page is open. */
  protected readonly isRequestSession = this.#bookings.isAllowRequestSession;
  protected readonly template = signal<SessionOffer | null>(null);
  /** The client has chosen a session but no trainer. */
  protected readonly isAllowTrainerSelection = signal(false);
  /** Whether something was booked or requested here. */
  readonly #isBackToBooking = signal(false);

  /** If the business only offers templates, nothing is shown until one is chosen. */
  protected readonly isInit = computed(
    () =>
      this.trainers.isLoaded() &&
      Boolean(this.template() ?? !this.settings().allow_clients_book_only_my_session_templates),
  );
  /** The client's own choices. */
  readonly #chosen = signal<SessionBookingModel>({ ...NEW_SESSION, date: toDay(now()) });
  /**
   * Bound to the raw choices, so the defaults that `session` adds are not written back as if the
   * client had chosen them.
   */
  protected readonly form = fields(this.#chosen);
  /** The client's choices, completed with the business's settings. */
  protected readonly session = computed((): SessionBookingModel => {
    const [chosen, template] = [this.#chosen(), this.template()];
    if (template) {
      const { name, minutes: duration, location_id, cost } = template;
      // The template decides length, place and cost, whatever was chosen before: with 60 minutes
      // chosen and a template of 45 minutes at 30, the session has 45 minutes and costs 30. The
      // trainer stays the client's choice and may still be empty.
      return { ...chosen, name, duration, location_id, cost };
    }
    // Without a template, this is the case while the trainers load or if the business offers only
    // templates. There is no default trainer to pick yet, so the cost stays 0 too.
    if (!this.isInit()) return chosen;
    const [first] = this.trainers.rows();
    const locations = this.locations.rows();
    // With an empty list, for instance before the locations have loaded, any id counts as known,
    // so a valid choice is not dropped too early.
    const isKnown = (id: string) => !locations.length || this.#locations.getById(locations, id);
    // The client's choice comes before the business's default, and an id that is no longer in the
    // list is passed over. If "a" was chosen but removed and the default "b" exists, "b" is taken;
    // if neither exists, the first location is.
    const known = [chosen.location_id, this.settings().default_location_id].find((id) => id && isKnown(id));
    // The trainer falls back from the chosen one to the owner, then to the first in the list. This
    // needs `||`, because an unset trainer is an empty string and not null. A request carries no
    // price.
    return {
      ...chosen,
      trainer_id:
        chosen.trainer_id || this.#trainers.getOwnerTrainerId(this.trainers.rows()) || first?.id || '',
      location_id: known ?? locations[0]?.id ?? '',
      cost: this.isRequestSession() ? 0 : sessionCost(chosen.duration, this.settings()),
    };
  });

  protected readonly trainers = new Choices('trainers', async () =>
    this.#trainers.getAllActiveTrainer(await this.#trainers.getAll()),
  );
  protected readonly locations = new Choices('locations', () => this.#locations.getAll());
  protected readonly times = new SessionTimes(this.session);
  /**
   * This class sets and reads the record and passes it to the confirmation, but doesn't start the
   * loading itself.
   */
  readonly #ways = new OneRecord('payment options', () => this.#readWays());

  /**
   * Without a template every loaded trainer is offered, otherwise only those who give that
   * session.
   */
  protected readonly offeredTrainers = computed(() => {
    const template = this.template();
    return this.trainers.rows().filter(({ id }) => !template || isGivenBy(template, id));
  });
  /**
   * A single offered trainer isn't enough: after choosing a template the trainer may still be
   * unset, and then the client must be able to pick that one.
   */
  protected readonly isTrainerFixed = computed(
    () => Boolean(this.session().trainer_id) && this.offeredTrainers().length === 1,
  );
  /**
   * An id that is empty or not in the list gives a placeholder, so the row and the confirmation
   * have a trainer to show.
   */
  protected readonly trainer = computed(
    () =>
      this.#trainers.getById(this.trainers.rows(), this.session().trainer_id) ??
      new TrainerModel(TrainerModel.NO_ASSIGNED_TRAINER),
  );
  /**
   * Until the locations have loaded, the choice is assumed to exist. It disappears only once the
   * loaded list turns out to be empty.
   */
  protected readonly choosesLocation = computed(
    () =>
      !this.template() &&
      this.settings().allow_clients_choose_location &&
      (!this.locations.isLoaded() || this.locations.rows().length > 0),
  );
  /**
   * Unknown or irrelevant parts become empty texts and are filtered out: 60 minutes at cost 0,
   * with no choice of location, leaves just the length. A template's location is named even if
   * clients can't choose locations themselves.
   */
  protected readonly facts = computed(() => {
    const { location_id, duration, cost } = this.session();
    const isLocationKnown = this.template() ?? this.settings().allow_clients_choose_location;
    return [
      isLocationKnown ? this.#locations.getNameById(this.locations.rows(), location_id) : '',
      lengthText(duration ?? 0, 'minute'),
      cost > 0 ? this.#price.transform(cost) : '',
    ].filter(Boolean);
  });
  protected readonly policy = computed(() => {
    const settings = this.settings();
    const { session_cancellation_policy: hours } = settings;
    // There is nothing to announce for a request, if each cancellation needs approval, or if no
    // notice period is set.
    if (this.isRequestSession() || !settings.allow_clients_cancel_without_approval || hours <= 0) return '';
    const { date, time } = this.session();
    // The window functions take an event, so the choice is wrapped in one that has only a start.
    // Without a time that start means nothing, which is why `time` is tested before the window.
    const session = new EventModel({ date: `${date} ${clockTime(time)}:00` });
    if (time && cancelWindow(session, now(), hours).isClosed)
      return cancelNotice(session, now(), { sessionHours: hours });
    // Where credits are compulsory the general sentence is left out, but the notice above, for a
    // session that is already too close to cancel, still appears.
    const isByCredit = settings.signup_session_pay_options === ClientSettingsConstants.BOOKING_FORCE_CREDITS;
    return isByCredit ? '' : `Cancellation policy: ${hours} hour(s) before session starts`;
  });
  /**
   * Passed to the confirmation as a signal, not as a value, so the open modal follows when
   * `#readWays` brings new prices or a changed template.
   */
  readonly #choice = computed(() => ({
    trainer: this.trainer(),
    session: this.session(),
    facts: this.facts(),
    policy: this.policy(),
  }));
  /**
   * Checks the completed session, so a trainer or location filled in by default doesn't count as
   * missing.
   */
  protected readonly errors = new FieldErrors(() =>
    missing(this.session(), { choosesLocation: this.choosesLocation(), slots: this.times.list.rows() }),
  );

  protected readonly today = signal(toDay(now()));

  constructor() {
    super();
    onReturn(() => this.#updateToday());
  }

  async ngOnEnter(): Promise<void> {
    const parked = this.#flow.enter<Visit>(BookingPermissionModel.SESSION_BOOKING);
    // The next visit starts from the beginning.
    this.#navParams.state = null;
    // Restored before the first wait, so the page doesn't show defaults while the settings load.
    if (parked) this.#restore(parked);
    this.today.set(toDay(now()));
    void this.#weekStart.load();
    // A failed load is ignored and the page goes on with the settings already in the state.
    await this.#users.getClientSettings().catch(() => null);
    // The client may have left during the wait; going on would navigate or open a modal over
    // another page.
    if (!this.isOnTop()) return;
    if (!this.#bookings.isSessionOffered()) return this.#flow.leave();
    // Started before the branch, as both kinds of visit need the lists. A new visit goes on while
    // they load; a restored one waits, because its confirmation names the trainer and the
    // location.
    const lists = Promise.all([this.trainers.load(), this.locations.load()]);
    if (!parked) return this.#begin();
    await lists;
    if (this.isOnTop()) await this.#confirm();
  }

  /** A phone that was locked overnight still shows yesterday, and times that may have been taken since. */
  #updateToday(): void {
    this.today.set(toDay(now()));
    // Days compare correctly as text because the year comes first: "2026-03-09" is before
    // "2026-03-10", so the page moves to the 10th and drops the time. A day still to come is kept,
    // and its times are only refreshed, if the device is online and they had loaded before.
    if (this.#chosen().date < this.today()) this.onDayChange(this.today());
    else if (navigator.onLine && this.times.list.isLoaded()) void this.times.list.reloadQuietly();
  }

  async #begin(): Promise<void> {
    const duration = this.settings().session_default_minutes || DEFAULT_MINUTES;
    // Replaces the whole record instead of updating it, so the name and type of an earlier
    // template don't linger.
    this.#chosen.set({ ...NEW_SESSION, duration, date: this.today() });
    this.template.set(null);
    this.isAllowTrainerSelection.set(false);
    this.#isBackToBooking.set(false);
    this.times.justBooked.set([]);
    this.errors.clear();
    // The times wait until a template is chosen, since its length and trainer determine them.
    if (this.settings().allow_clients_book_only_my_session_templates) return this.#openSessionTemplate();
    this.times.reload();
  }

  /**
   * Restores what the client had chosen before visiting the store, as the page may have been created again.
   */
  #restore(visit: Visit): void {
    this.#chosen.set(visit.session);
    this.template.set(visit.sessionTemplate);
    this.isAllowTrainerSelection.set(visit.isAllowTrainerSelection);
    this.#isBackToBooking.set(visit.isBackToBooking);
    this.#ways.record.set(visit.permission);
    // Comes last, so the free times are requested for the restored choices. They are loaded again
    // because the chosen slot may have been taken meanwhile.
    this.times.reload();
  }

  async #readWays(): Promise<BookingPermissionModel> {
    const template = this.template();
    const { date: session_date } = this.session();
    const request = this.#events.getBookingPermission({
      event_id: 0,
      session_date,
      session_cost: template?.cost || this.settings().hourly_session_rate,
      service_id: template?.id ?? null,
    });
    // If the request fails, the method ends here and the choice isn't refreshed.
    const reply = await lastValueFrom(request);
    // Load the prices after the permission: its notices count as read, so the page must be at least as new.
    await this.#refreshChoice();
    // The record still holds the previous permission at this point, as the new one is only being
    // returned. That is how an earlier choice of payment reaches `keepChoice`.
    return keepChoice(preBookingPermission(payloadOf(reply)), this.#ways.record());
  }

  /** Loads the latest prices and session template, which the business may have changed or removed. */
  async #refreshChoice(): Promise<void> {
    // Remembered before the waiting, to be compared with the template chosen afterwards. If the
    // business no longer offers it, the template becomes null, and `#confirm` asks for another
    // when only templates may be booked. A failure to load settings is ignored here, but one of
    // templates or locations rejects the whole refresh.
    const template = this.template();
    const [offers] = await Promise.all([
      template ? this.#templates.getLatest() : [],
      this.#users.refreshClientSettings().catch(() => null),
      this.#locations.refreshStorage().then(this.locations.load),
    ]);
    // The client may have chosen another session since.
    if (template && template.id === this.template()?.id)
      this.template.set(sessionOffers(offers).find(({ id }) => id === template.id) ?? null);
  }

  async #openSessionTemplate(): Promise<void> {
    // A trainer picked on this page after the template isn't passed on, as the modal had left that
    // choice open.
    const inputs = { trainerId: this.isAllowTrainerSelection() ? '' : this.#chosen().trainer_id };
    const choice = await this.#asking.run(() => this.#modal.openModal(BookingsSessionTemplates, inputs));
    // The modal also closes with the page.
    if (!choice) return;
    const { template, trainerId: trainer_id } = choice;
    // An answer without a template means that the client went back from the list, so the page is
    // left too.
    if (!template) return this.#leave();
    const { id, name, minutes } = template;
    this.template.set(template);
    this.isAllowTrainerSelection.set(!trainer_id);
    // The time is dropped, because a slot found for another trainer or length need not suit this
    // session.
    this.#chosen.update((session) => ({
      ...session,
      session_type_id: id,
      name,
      duration: minutes,
      trainer_id,
      time: '',
    }));
    this.errors.clear();
    // Must follow the clearing, which would remove the mark. It shows at once that a trainer is
    // still needed.
    if (!trainer_id) this.errors.mark('trainer_id');
    this.times.reload();
  }

  protected onTrainerChange(trainer_id: string): void {
    // Free times belong to a trainer, so the chosen one no longer applies.
    this.#chosen.update((session) => ({ ...session, trainer_id, time: '' }));
    this.errors.clear();
  }

  protected onDayChange(date: string): void {
    this.#chosen.update((session) => ({ ...session, date, time: '' }));
  }

  protected async onBookMoreSession(slot: DaySlot): Promise<void> {
    // Set before the check, which looks at the chosen session, and kept until the confirmation is
    // over, so that a visit to the store records this time as well.
    this.form.time.set(slot.time);
    await this.openSessionConfirm();
    // A time with a booking isn't shown as chosen.
    this.form.time.set('');
  }

  protected readonly openSessionConfirm = async (): Promise<void> => {
    // Only the client's own tap is checked; a visit restored from the store calls `#confirm`
    // directly.
    if (this.errors.check()) await this.#confirm();
  };

  async #confirm(): Promise<void> {
    const inputs = { choice: this.#choice, ways: this.#ways };
    await this.#asking.run(async () => {
      const answer = await this.#modal.openModal(BookingsSessionConfirm, inputs);
      if (!answer) return;
      const isDone = answer.action === 'back';
      // "back" means that something was booked or requested, so the next session starts without a
      // description. Any other answer keeps the text for another try.
      this.form.description.set(isDone ? '' : answer.description);
      // Leaves before the time is cleared below, as the parked visit must contain the chosen slot.
      if (answer.action === 'buy') return this.#onBuy();
      // The settings may have been refreshed while the modal was open, and sessions may no longer
      // be offered.
      if (!this.#bookings.isSessionOffered()) return this.#leave();
      this.form.time.set('');
      this.times.reload();
      if (!isDone) return;
      this.#isBackToBooking.set(true);
      this.times.justBooked.set(answer.paypalBookedInfo ? [answer.paypalBookedInfo] : []);
    });
    // Runs after the guarded part, whatever the answer was, since refreshing may have removed the
    // template. After leaving for the store or another page, `isOnTop` prevents the modal from
    // opening.
    const isGone = !this.template() && this.settings().allow_clients_book_only_my_session_templates;
    if (isGone && this.isOnTop()) await this.#openSessionTemplate();
  }

  #onBuy(): Promise<void> {
    // The payment options may not have loaded yet; an empty permission stands in for them.
    const permission = this.#ways.record() ?? new BookingPermissionModel();
    const visit: Visit = {
      session: this.#chosen(),
      permission,
      sessionTemplate: this.template(),
      isAllowTrainerSelection: this.isAllowTrainerSelection(),
      isBackToBooking: this.#isBackToBooking(),
    };
    return this.#flow.toStore(BookingPermissionModel.SESSION_BOOKING, visit, visit.session.date, permission);
  }

  #leave(): Promise<void> {
    // After a booking or request the flow is finished, otherwise it is merely left.
    return this.#isBackToBooking() ? this.#flow.finish() : this.#flow.leave();
  }

  /** Returns to the choice of a template, if there was one. */
  protected readonly onPreBack = (): Promise<void> =>
    this.template() ? this.#openSessionTemplate() : this.#leave();
}
