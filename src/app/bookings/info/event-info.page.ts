/*
 * Shows one event that another page hands over through the navigation state, and lets the client
 * cancel it if it is booked. On entry the given event is shown at once, while a booked event that
 * hasn't started is also loaded again. The computed values then switch to the loaded record, and
 * decide whether cancelling is possible, closed, or only a request. Classes are cancelled directly
 * by the event service, sessions through a popup that calls back into this page. A failed step
 * loads the booking again.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { OneRecord } from '@core/data/one-record';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { forClientText } from '@core/people/for-client-text';
import { SafePipe } from '@core/pipes/safe.pipe';
import { now } from '@core/records/clock';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { bookingText } from '@app/events/booking/booking-rules';
import { ClassBooking } from '@app/events/booking/class-booking';
import { cancelNotice, cancelWindow } from '@app/events/cancel-window';
import { EventChanges } from '@app/events/event-changes.service';
import type { ClientEventState } from '@app/events/event-row/class-tap.service';
import { isOutdated } from '@app/events/event-row/event-display';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { EventInfoBoxComponent } from '../event-info/event-info-box.component';
import { EventSessionBookedCancelComponent } from './event-session-booked-cancel.component';

/** Everything about an event that a client has booked or could book. Bookings can be cancelled here. */
@Component({
  selector: 'app-event-info',
  imports: [EventInfoBoxComponent, IonContent, PageHeaderComponent, SafePipe],
  template: `
    <app-page-header [title]="title()" [back]="onBack" />
    @if (event(); as shown) {
      <ion-content>
        <app-event-info-box-component [event]="shown" [eventDisplay]="display()" />
        @if (display().bookedInfo; as credits) {
          <p class="note">Booked using {{ credits.toLowerCase() }} credits</p>
        }
        @if (shown.is_class ? shown.big_description : shown.description; as text) {
          <div class="text" [innerHTML]="text | safe"></div>
        }
      </ion-content>
      @if (canCancel()) {
        <footer class="foot">
          <button
            type="button"
            class="quiet-button danger"
            [disabled]="window().isClosed"
            (click)="shown.is_class ? onClassCancel() : onSessionCancel()"
          >
            {{ isRequest() ? 'Request cancellation' : 'Cancel this booking' }}
          </button>
          @if (window().text || notice(); as text) {
            <p>{{ text }}</p>
          }
        </footer>
      }
    }
  `,
  styles: `
    .note,
    .text {
      margin: 16px var(--side) 12px;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }

    .foot p {
      flex: 1 0 100%;
      padding: 4px 40px 0;
      color: var(--text-2);
      font-size: 14px;
      line-height: 19px;
      text-align: center;
      text-wrap: balance;
    }
  `,
})
export default class EventInfoPage extends BasePage {
  readonly #changes = inject(EventChanges);
  readonly #classes = inject(ClassBooking);
  readonly #events = inject(EventService);
  readonly #modal = inject(ModalService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  readonly #forClientText = forClientText();
  readonly #lists = new EventRowLists();

  readonly #given = signal<Partial<ClientEventState> | null>(null);
  /**
   * The time of the latest entry. It doesn't tick, so what depends on it stays the same until the
   * page is entered again.
   */
  readonly #now = signal(now());
  /** The latest version, as others may have moved or cancelled it. */
  readonly #booking = new OneRecord('booking', async () => {
    // The given event is read before anything is awaited, so the comparison below is with the
    // event that this load was started for.
    const { trainers, locations } = this.#lists;
    const given = this.#given()?.event;
    const found = this.#events.findBooking(given?.id ?? '');
    const [booking] = await Promise.all([found, trainers.load(), locations.load()]);
    // The list that the client came from may show old data too, so it is marked when the loaded
    // booking differs.
    if (!given || isOutdated(given, booking)) this.#state.markEventsChanged();
    return booking;
  });
  /**
   * The record may still belong to an event shown earlier. With record 5 and given event 7, the
   * given one is shown until 7 has loaded.
   */
  protected readonly event = computed(() => {
    const given = this.#given()?.event;
    const booking = this.#booking.record();
    return booking?.id === given?.id ? booking : given;
  });
  /** A notification only provides the event, so its texts are made here. */
  protected readonly display = computed(() => {
    // The texts that came along only fit the very object they were made for. Once the loaded
    // booking replaces it, they are made again from the lists.
    const { event, eventDisplay } = this.#given() ?? {};
    const shown = this.event() ?? new EventModel();
    return (shown === event && eventDisplay) || this.#lists.displayOf(shown);
  });
  protected readonly title = computed(() => `${eventWords(Boolean(this.event()?.is_class)).title} info`);

  readonly #settings = computed(() => this.#state.globalState.clientSettings());
  /** Whether the client can only request the cancellation of a session. */
  protected readonly isRequest = computed(
    () => !this.event()?.is_class && !this.#settings().allow_clients_cancel_without_approval,
  );
  /**
   * An event that starts exactly at the stored time can still be cancelled.
   */
  protected readonly canCancel = computed(() => {
    const event = this.event();
    return Boolean(
      event && this.display().isBooked && !event.cancelled && event.start.getTime() >= this.#now(),
    );
  });
  /**
   * A request has no closing time here, so its button stays enabled and the footer falls back to
   * the notice.
   */
  protected readonly window = computed(() => {
    const event = this.event();
    if (!event || this.isRequest()) return { isClosed: false, text: '' };
    return cancelWindow(event, this.#now(), this.#settings().session_cancellation_policy);
  });
  /** How long the client can still cancel. */
  protected readonly notice = computed(() => {
    // Requests pass 0 hours, as the session policy isn't applied to them in the window either.
    const sessionHours = this.isRequest() ? 0 : this.#settings().session_cancellation_policy;
    return cancelNotice(this.event() ?? new EventModel(), this.#now(), { sessionHours });
  });

  constructor() {
    super();
    this.enterOnReturn();
    // Runs again when the loaded booking replaces the given event, as that may name other records
    // than the lists hold.
    effect(() => this.#lists.findNew(this.event()));
    leaveWhenGone(
      () => [this.#booking],
      () => this.isOnTop() && this.onBack(),
    );
  }

  ngOnEnter(): void {
    const given = this.#navParams.state as Partial<ClientEventState> | null;
    // Nothing can be shown or loaded without an id. This returns before any signal is set.
    if (!given?.event?.id) {
      this.#navParams.backRouter();
      return;
    }
    // The event and the time must be set first, because the display and the checks below are
    // computed from them.
    this.#given.set(given);
    this.#now.set(now());
    if (!given.eventDisplay) this.#lists.enter();
    // Events that aren't booked or have already started are shown as given, without loading them.
    if (this.display().isBooked && given.event.start.getTime() >= this.#now()) void this.#booking.load();
    // Not awaited: the cancellation rules are computed from the settings, so they adjust when new
    // ones arrive.
    void this.#users.refreshClientSettings();
  }

  protected readonly onBack = (): unknown => this.#navParams.goBack('/tabs/bookings/my-booking');

  protected async onClassCancel(): Promise<void> {
    const event = this.event() ?? new EventModel();
    // The client may have left during the request, and then going back would move them away from
    // another page.
    if ((await this.#reloadOnFailure(this.#events.onCancelClass(event))) && this.isOnTop())
      await this.onBack();
  }

  protected async onSessionCancel(): Promise<void> {
    // Keep the rule that the client was shown, even if the business changes it now.
    const isRequest = this.isRequest();
    // Kept as well, so that the popup's text, the request and the comparison after a failure are
    // all about the same version.
    const event = this.event() ?? new EventModel();
    // The popup calls this on each attempt. True closes it, while false leaves it open with the
    // comment for another try.
    const send = async (comment?: string) => {
      if (await this.#cancelSession(event, isRequest, comment)) return true;
      // Awaited, since the checks below must see the reloaded booking. If the session has moved
      // from one date to another, the popup closes instead of offering to cancel a time that the
      // client didn't choose.
      await this.#booking.load();
      // There may be nothing left to cancel, or the session has moved to another time.
      return !this.canCancel() || this.event()?.date !== event.date;
    };
    // A request only needs a text made here, but a direct cancellation is read first. If reading
    // throws, the popup doesn't open.
    const about = isRequest
      ? bookingText(event, this.#forClientText())
      : await this.#reloadOnFailure(this.#classes.readCancellation(event));
    const inputs = { isDirect: !isRequest, about, send };
    const closed = await this.#modal.openModal(EventSessionBookedCancelComponent, inputs, 'modal-popup');
    // The popup's Back button dismisses it without a value, so the client stays on this page.
    if (closed && this.isOnTop()) await this.onBack();
  }

  /** If a step fails, the booking may have changed, so it is loaded again. */
  async #reloadOnFailure<T>(step: Promise<T>): Promise<T> {
    // Stays undefined if the step throws, so one check covers both an error and a falsy result.
    // The error still reaches the caller.
    let done: T | undefined;
    try {
      done = await step;
      return done;
    } finally {
      if (!done) void this.#booking.load();
    }
  }

  #cancelSession(event: EventModel, isRequest: boolean, comment?: string): Promise<boolean> {
    // The call and both of its texts depend on the flag that the caller kept, not on the current
    // settings.
    return this.#changes.change({
      send: () =>
        isRequest
          ? this.#events.requestCancelBookedEvent(event, comment)
          : this.#events.cancelBookedSession(event, comment),
      rule: 'payload',
      ok: isRequest ? 'Your session request has been sent' : 'Session has been cancelled',
      refused: 'Unable to cancel this booking',
    });
  }
}
