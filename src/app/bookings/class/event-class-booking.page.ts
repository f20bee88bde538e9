/*
 * Lets a client book one class, or join or leave its waiting list. The visit comes from the
 * navigation state or, after a trip to the store, from what the booking flow kept. `bookingInfo`
 * is the central signal: the event details, cost and available actions are computed from it, so a
 * reload updates the whole page. After a failed action the page reloads it to learn what is really
 * the case. As the client may leave during a request, replies are checked against the current
 * visit or `isOnTop` before they take effect.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { ToastService } from '@core/feedback/toast.service';
import { BasePage } from '@core/page/base-page';
import { forClientText } from '@core/people/for-client-text';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import { withLatestDetails } from '@app/events/booking/booking-rules';
import { cancelNotice } from '@app/events/cancel-window';
import type { ClientEventState } from '@app/events/event-row/class-tap.service';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventModel } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { EventInfoBoxComponent } from '../event-info/event-info-box.component';
import { EventBookingPayOptionsComponent } from '../pay-options/event-booking-pay-options.component';
import { canBook, costOf } from '../flow/booking-offer';
import { BookingFlow } from '../flow/booking-flow.service';

addIcons({ informationCircleOutline });

/** Clients book a class here, or join its waiting list. */
@Component({
  selector: 'app-event-class-booking',
  imports: [
    EventBookingPayOptionsComponent,
    EventInfoBoxComponent,
    IonContent,
    IonIcon,
    PageHeaderComponent,
    PricePipe,
    SafePipe,
    SaveFooterComponent,
  ],
  template: `
    <app-page-header
      title="Book class"
      [subtitle]="forClientText()"
      [subtitleOpens]="flow.toFamily"
      [back]="flow.leave"
    />
    @if (visit(); as shown) {
      <ion-content>
        <app-event-info-box-component
          [event]="event()"
          [eventDisplay]="{ ...shown.eventDisplay, ...moved(), price: cost() ? (cost() | price) : '' }"
        />
        @if ((canBook() || canJoin()) && cancelNotice(); as notice) {
          <p class="form-note">{{ notice }}</p>
        }
        @if (customText(); as text) {
          <p class="info">
            <ion-icon name="information-circle-outline" /><span [innerHTML]="text | safe"></span>
          </p>
        }
        <app-event-booking-pay-options-component
          [(bookingInfo)]="bookingInfo"
          [cost]="cost()"
          [isClass]="true"
          [isShowStore]="flow.hasStore(bookingInfo())"
          [subId]="shown.event.id ?? ''"
          [wasSubmitted]="wasSubmitted()"
          (triggerStore)="visitStore()"
          (triggerReload)="reload()"
        />
      </ion-content>
      @if (canBook()) {
        <app-save-footer text="Confirm booking" [save]="confirm" />
      } @else if (canJoin()) {
        <app-save-footer text="Join waiting list" [save]="join" />
      } @else if (canLeave()) {
        <footer class="foot">
          <button type="button" class="quiet-button danger" (click)="leaveList()">Leave waiting list</button>
        </footer>
      }
    }
  `,
  styles: `
    .info span {
      min-width: 0;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
  `,
})
export default class EventClassBookingPage extends BasePage {
  readonly #events = inject(EventService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  protected readonly flow = inject(BookingFlow);
  protected readonly forClientText = forClientText();

  protected readonly visit = signal<ClientEventState | null>(null);
  protected readonly bookingInfo = signal(new BookingPermissionModel());
  protected readonly wasSubmitted = signal(false);

  /**
   * Combines the event that was handed over with the details in the latest booking info. Before
   * entry it is an empty event, so the computed values below can still be read.
   */
  protected readonly event = computed(() =>
    withLatestDetails(this.visit()?.event ?? new EventModel(), this.bookingInfo()),
  );
  readonly #lists = new EventRowLists();
  /** The latest location and trainer, once they have loaded. */
  protected readonly moved = computed(() => {
    const { trainers, locations } = this.#lists;
    // Null until both lists are there. The template spreads this over the display data of the
    // visit, and spreading null changes nothing, so the original location and trainer stay visible
    // meanwhile.
    return trainers.isLoaded() && locations.isLoaded() ? this.#lists.displayOf(this.event()) : null;
  });
  readonly #details = computed(() => this.bookingInfo().class_details);
  protected readonly customText = computed(
    () => this.#state.globalState.clientSettings().custom_book_class_text,
  );
  /**
   * A cost of 0 leaves the price empty in the template instead of showing a zero amount.
   */
  protected readonly cost = computed(() => costOf(this.event(), this.bookingInfo()));
  protected readonly canBook = computed(() => canBook(this.bookingInfo()));
  protected readonly cancelNotice = computed(() =>
    cancelNotice(this.event(), now(), { isWaiting: this.canJoin() }),
  );
  /**
   * A disabled waiting list outweighs an enabled join. Without class details both this and
   * `canLeave` are false. The template tests `canBook` first, then this, then `canLeave`, so one
   * footer is shown at most.
   */
  protected readonly canJoin = computed(() =>
    Boolean(this.#details()?.waiting_list_join_enabled && !this.#details()?.disable_waiting_list),
  );
  protected readonly canLeave = computed(() => Boolean(this.#details()?.waiting_list_joined));

  constructor() {
    super();
    // Runs again when `event` changes, for example after a reload has brought another trainer or
    // location.
    effect(() => this.#lists.findNew(this.event()));
  }

  async ngOnEnter(): Promise<void> {
    // The booking type must be the one that `visitStore` passes to `toStore`, as both name the
    // same kind of parked booking.
    const parked = this.flow.enter<ClientEventState>(BookingPermissionModel.CLASS_BOOKING);
    const visit = parked ?? (this.#navParams.state as ClientEventState | null);
    // The id is needed for reloading and the booking info for nearly everything on the page. If
    // either is missing, the page goes back before it sets any state.
    if (!visit?.event?.id || !visit.bookingInfo) {
      this.#navParams.backRouter();
      return;
    }
    this.#lists.enter();
    this.visit.set(visit);
    this.bookingInfo.set(visit.bookingInfo);
    // The parked info is from before the visit to the store and can't include a purchase made
    // there. `reload` reads both signals, so they are set first.
    if (parked) await this.reload();
  }

  protected async reload(): Promise<void> {
    // Remembered so that a reply arriving after another visit has begun is dropped, and doesn't
    // overwrite the booking info of a different class.
    const visit = this.visit();
    // Passes the signal itself, not its current value.
    const fresh = await this.flow.reload({ event_id: visit?.event.id }, this.bookingInfo);
    if (this.visit() === visit) this.bookingInfo.set(fresh);
  }

  protected readonly confirm = async (): Promise<void> => {
    // Set before the request and not reset here, so the pay options know of the attempt even if it
    // fails.
    this.wasSubmitted.set(true);
    let isBooked = await this.flow.book(this.event(), this.bookingInfo(), this.cost());
    // If the client has already left the page, a failure isn't followed up.
    if (!isBooked && this.isOnTop()) {
      // The class may be full or a credit used up, or the reply was lost and the class is booked.
      await this.reload();
      // The fresh info decides: if the class turns out to be booked, the failed attempt counts as
      // a success and the flow finishes normally.
      isBooked = Boolean(this.bookingInfo().already_booked);
      if (isBooked) {
        this.#toast.info('Class booked');
        // Lists of events loaded earlier don't show this booking yet.
        this.#state.markEventsChanged();
      }
    }
    // Tested again, as the client may have left during the reload. Finishing then would navigate
    // away from another page.
    if (isBooked && this.isOnTop()) await this.flow.finish();
  };

  protected visitStore(): void {
    const bookingInfo = this.bookingInfo();
    // The visit still holds the info it was opened with, so the latest one replaces it. The client
    // then returns from the store to the state they left.
    const visit = { ...this.visit(), bookingInfo };
    void this.flow.toStore(BookingPermissionModel.CLASS_BOOKING, visit, this.event().date, bookingInfo);
  }

  /**
   * Arrow functions keep their `this` when the footer calls them as its `save` input.
   */
  protected readonly join = () =>
    this.#change(this.#events.onJoinWaitingList(this.bookingInfo(), this.event()));
  protected readonly leaveList = () => this.#change(this.#events.onLeaveWaitingList(this.event()));

  /**
   * Shared by joining and leaving. It receives a request that is already running, and whose result
   * says whether the list was changed.
   */
  async #change(change: Promise<boolean>): Promise<void> {
    const isChanged = await change;
    if (!this.isOnTop()) return;
    // The class may have been moved, or have a free spot, which the client may already have.
    if (!isChanged) return this.reload();
    // The visit in the navigation state is now outdated, as it was made before the change.
    // Clearing it keeps a later entry from starting with it.
    this.#navParams.state = null;
    await this.#nav.navigateRoot('/tabs/bookings/classes');
  }
}
