/*
 * Shows the dates of one recurring class and lets the client book them singly or pay for several
 * at once. Loaded rows become items that carry over earlier choices, and taps replace items in the
 * list, from which the purchase, the open date and the dates still to be booked are derived. A
 * booking reloads the list before the next step, so later steps judge each date by its current
 * permission. A payment ends the flow at once if no wanted date is left over, and otherwise goes
 * on to the dates that credits cover.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronDown, chevronUp, documentTextOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { PageBrowser } from '@core/device/page-browser';
import { AlertService } from '@core/feedback/alert.service';
import { Guard } from '@core/feedback/guard';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BasePage } from '@core/page/base-page';
import { forClientText } from '@core/people/for-client-text';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { now } from '@core/records/clock';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import { doubleBookingQuestion, needsPayMethod, renewalText } from '@app/events/booking/booking-rules';
import type { ClientEventState } from '@app/events/event-row/class-tap.service';
import { EventItemComponent } from '@app/events/event-row/event-item.component';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventService } from '@app/events/event.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';
import { EventNoteInfoComponent } from '../event-info/event-note-info.component';
import { EventBookingPayOptionsComponent } from '../pay-options/event-booking-pay-options.component';
import { canBook } from '../flow/booking-offer';
import { BookingFlow } from '../flow/booking-flow.service';
import {
  type ClassBookingItem,
  type OfferedClass,
  finalDatesNote,
  hasTick,
  isPaidOnline,
  leftOut,
  othersQuestion,
  purchaseOf,
  seenOf,
  toItem,
} from './class-purchase';

addIcons({ chevronDown, chevronUp, documentTextOutline });

/**
 * What the page needs to start: the tapped event, and after a trip to the store also the items
 * with their choices and the date that was open.
 */
interface Visit extends ClientEventState {
  readonly bookingItems?: readonly ClassBookingItem[];
  /**
   * Null means that the client had closed the details, while undefined leaves the page to open the
   * first date.
   */
  readonly openId?: string | null;
}

/** Clients book several dates of a recurring class: one by one, or all that cost money in one purchase. */
@Component({
  selector: 'app-event-classes-booking',
  imports: [
    EventBookingPayOptionsComponent,
    EventItemComponent,
    IonIcon,
    ListFrameComponent,
    PageHeaderComponent,
    PlainDirective,
    PricePipe,
  ],
  templateUrl: './event-classes-booking.page.html',
  styleUrls: ['./event-classes-booking.page.css', '../event-info/event-facts.css'],
})
export default class EventClassesBookingPage extends BasePage {
  readonly #alert = inject(AlertService);
  readonly #browser = inject(PageBrowser);
  readonly #events = inject(EventService);
  readonly #gateway = inject(PaymentGatewayService);
  readonly #modal = inject(ModalService);
  readonly #navParams = inject(NavParamsService);
  readonly #paypal = inject(PaypalService);
  readonly #price = inject(PricePipe);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);
  protected readonly guard = new Guard();
  protected readonly flow = inject(BookingFlow);
  protected readonly forClientText = forClientText();

  readonly #visit = signal<Visit | null>(null);
  protected readonly lists = new EventRowLists();
  protected readonly list: PagedList<ClassBookingItem> = new PagedList<ClassBookingItem>({
    load: async () => {
      const request = this.#events.getRecurringBookingPermissions(this.#visit()?.event.id ?? '');
      const offered = rowsOf<OfferedClass>(await lastValueFrom(request));
      // On the first load the choices come from the parked visit, if there is one. Later loads
      // take them from the rows on screen, which are newer than the visit.
      const known = this.list.isLoaded() ? this.list.found() : (this.#visit()?.bookingItems ?? []);
      // Rebuilding each item takes price, permission and deadline from the new reply and the
      // clock, while the wish and the way to pay carry over from the known item.
      return offered.map((one) => toItem(one, known, now()));
    },
    idOf: ({ event }) => event.id,
  });
  /** The date that the client has tried to book. */
  protected readonly triedId = signal<string | undefined>(undefined);
  /**
   * The date whose details are open, or null if the client has closed them. It stays open when the list reloads, so that
   * the buttons always belong to the date that the client is reading about.
   */
  protected readonly selectedId = linkedSignal<readonly ClassBookingItem[], string | null>({
    source: this.list.found,
    // As long as the previous list was empty, the id comes from the visit. After that the client's
    // own selection counts.
    computation: (items, before) => {
      const ids = items.map(({ event }) => event.id ?? '');
      const open = before?.source.length ? before.value : this.#visit()?.openId;
      // Has to come before the fallback, or a reload would open the first date again after the
      // client closed them all.
      if (open === null) return null;
      // If the open date is gone from the reply, the first one opens instead. With dates 5 and 6
      // and an open id of 9, that is 5. An empty list gives null.
      return ids.find((id) => id === open) ?? ids[0] ?? null;
    },
  });
  /**
   * Follows each replaced row, so removing a tick or changing the payment method changes the total
   * straight away.
   */
  protected readonly purchase = computed(() => purchaseOf(this.list.found()));
  protected readonly hasTick = hasTick;
  protected readonly isPaidOnline = isPaidOnline;

  async ngOnEnter(): Promise<void> {
    // A visit parked for the store comes first, as it holds the client's choices. The navigation
    // state has just what the previous page passed on.
    const parked = this.flow.enter<Visit>(BookingPermissionModel.MULTI_CLASS_BOOKING);
    const visit = parked ?? (this.#navParams.state as Visit | null);
    // Without an event id there is nothing to request, so the page goes back before the list
    // starts loading.
    if (!visit?.event?.id) {
      this.#navParams.backRouter();
      return;
    }
    // Must be set before the list is entered, because the load function reads the event id and the
    // earlier items from it.
    this.#visit.set(visit);
    this.lists.enter();
    // Not awaited, so the settings don't hold up the list of dates.
    void this.#users.getClientSettings();
    await this.list.enter();
  }

  /** Opening a date shows how it is paid, so it is then included when the client books others. */
  protected toggle(item: ClassBookingItem): void {
    const { id = '' } = item.event;
    const isOpening = this.selectedId() !== id;
    this.selectedId.set(isOpening ? id : null);
    // A date that the client removed keeps its false, as ?? replaces just undefined. Without a
    // preselected way to pay the row stays as it was.
    if (isOpening && item.bookingInfo.paymode) this.list.replaceRow({ ...item, wanted: item.wanted ?? true });
  }

  protected choose(item: ClassBookingItem, bookingInfo: BookingPermissionModel): void {
    // Marks the date as chosen, which lets #bookOthers book it later without asking, unless it
    // renews something or can't be cancelled.
    this.list.replaceRow({ ...item, bookingInfo, wanted: 'chosen' });
  }

  protected take(item: ClassBookingItem, { target }: Event): void {
    // Unticking stores false rather than undefined, so the date stays removed when the list
    // reloads.
    this.list.replaceRow({ ...item, wanted: (target as HTMLInputElement).checked });
  }

  protected canBook(item: ClassBookingItem): boolean {
    // Dates in line for the joint payment aren't booked on their own. Once such a date is
    // unticked, it can be booked singly again.
    return !isPaidOnline(item) && canBook(item.bookingInfo);
  }

  protected openNotes({ event }: ClassBookingItem): void {
    void this.#modal.openModal(EventNoteInfoComponent, { event });
  }

  protected visitStore({ event, bookingInfo }: ClassBookingItem): void {
    // Takes along the current items and the open date, so that the page can be restored when the
    // client returns from the store.
    const visit = { ...this.#visit(), bookingItems: this.list.found(), openId: event.id };
    void this.flow.toStore(BookingPermissionModel.MULTI_CLASS_BOOKING, visit, event.date, bookingInfo);
  }

  protected async book(item: ClassBookingItem): Promise<void> {
    this.triedId.set(item.event.id);
    // The other dates follow only if this one is booked and the client is still on this page, as
    // the question would otherwise appear over another one.
    if ((await this.#bookOne(item)) && this.isOnTop()) await this.#bookOthers();
  }

  protected async cancel({ event }: ClassBookingItem): Promise<void> {
    // Reloads after a cancellation went through, since it can change the permission of the date
    // and of others paid with the same credit.
    if (await this.#events.onCancelClass(event)) await this.list.reload();
  }

  protected readonly pay = async (): Promise<void> => {
    // Read once and kept, so the amount the client confirms and the ids that are sent belong
    // together even if the list changes while a dialog is open.
    const purchase = this.purchase();
    // The first item stands for the rest in the check for a payment method, as all items of a
    // purchase share one paymode.
    const [first, ...more] = purchase.items;
    // After adding a payment method, the client isn't asked for one again.
    if (!first || (needsPayMethod(first.bookingInfo) && !(await this.#gateway.openClientPay()))) return;
    // The refusal text goes without a number. One date gives "this class" in both texts, while
    // three give "these 3 classes" in the question and "these classes" in the refusal.
    const classes = more.length ? 'these classes' : 'this class';
    const what = more.length ? `these ${purchase.items.length} classes` : classes;
    const message = [
      `Are you sure you want to purchase ${what} for ${this.#price.transform(purchase.cost)}?`,
      'The payment will be processed immediately.',
      finalDatesNote(purchase.items),
    ]
      .filter(Boolean)
      .join('<br/>');
    const isPaypal = purchase.paymode === BookingPermissionModel.PAY_WITH_PAYPAL;
    // Handed to the dialog for PayPal alone, as a card payment doesn't leave the app's own
    // requests.
    const inTap = isPaypal ? this.#browser.prepare : undefined;
    // Anything but a yes, including a dismissed dialog, ends here before a payment is sent.
    if ((await this.#alert.ask({ header: 'Payment Confirmation', message, inTap })) !== 'yes') return;

    const ids = purchase.items.map(({ event }) => event.id ?? '');
    // Sends along which notices the client has read, keyed by event id.
    const seen = seenOf(purchase.items);
    const texts = { ok: 'Recurring classes booked', refused: `Unable to book ${classes}` };
    // Both ways resolve to whether the payment went through, so the steps below don't depend on
    // the method.
    const isPaid = isPaypal
      ? await this.flow.payWithPaypal(
          () => this.#paypal.mutilclassPayment({ bookClassIds: ids, seen }, doubleBookingQuestion),
          texts,
        )
      : await this.#payByCard({ ids, seen }, texts);
    // The client may have left during the payment. Then neither a question nor the end of the flow
    // may interrupt the page they are on now.
    if (!this.isOnTop()) return;
    // Ends without a reload, as the page closes anyway. With wanted dates left over, the list has
    // to be read again first.
    if (isPaid && !leftOut(this.list.found()).length) return this.flow.finish();
    const isBooked = await this.#areBooked(ids, isPaid, texts.ok);
    // A date may have lost its credit, and now has to be paid for.
    if (isBooked && (await this.#bookOthers()) && !this.purchase().items.length) await this.flow.finish();
  };

  /**
   * Asks about the other dates that the client wants, unless they have chosen how to pay for each. Books them
   * one after the other, as each may use up the credit meant for the next. Resolves to true if all are booked or
   * declined.
   */
  async #bookOthers(): Promise<boolean> {
    // Read from the list after its reload, so dates that were just booked are no longer among
    // them.
    const others = leftOut(this.list.found());
    if (!others.length) return true;
    const message = othersQuestion(others);
    if (message && (await this.#alert.ask({ header: 'Not booked yet', message })) !== 'yes') {
      // Clears the wish instead of setting it to false: the dates lose their tick and aren't asked
      // about again until the client opens or chooses them.
      for (const item of others) this.list.replaceRow({ ...item, wanted: undefined });
      return true;
    }
    // Dates without a renewal add an empty entry, which does no harm because the check below looks
    // at the renewal first.
    const agreedRenewals = new Set(others.map(({ bookingInfo }) => renewalText(bookingInfo)));
    for (const { event } of others) {
      // Each booking reloads the list.
      const item = leftOut(this.list.found()).find((other) => other.event.id === event.id);
      // The date may have become full or booked in the meantime, or need an online payment now
      // that its credit is used up.
      if (!item) continue;
      const renewal = renewalText(item.bookingInfo);
      // The client has agreed to each renewal only once, so ask again about a second one.
      if (renewal && !agreedRenewals.has(renewal)) return this.#bookOthers();
      // Each agreement is used up by one booking. If two dates show the same renewal text, the set
      // holds it once, so the second date leads to a new question.
      agreedRenewals.delete(renewal);
      // Stops at the first failure and leaves the remaining dates wanted, so the client can deal
      // with the problem and try again.
      if (!(await this.#bookOne(item))) return false;
    }
    return true;
  }

  /**
   * Used for a single tap and for the dates in #bookOthers. Either way the list has been reloaded
   * when this resolves.
   */
  async #bookOne({ event, bookingInfo, cost }: ClassBookingItem): Promise<boolean> {
    const isBooked = await this.flow.book(event, bookingInfo, cost);
    return this.#areBooked([event.id ?? ''], isBooked, 'Class booked');
  }

  /** Reloads the list, even after a failure: a date may be full, or booked although the reply was lost. */
  async #areBooked(ids: readonly string[], isBooked: boolean, text: string): Promise<boolean> {
    await this.list.reload();
    // A confirmed booking needs no look at the list. The rest handles a failure that may not have
    // been one.
    if (isBooked) return true;
    const booked = this.list.found().filter(({ bookingInfo }) => bookingInfo.already_booked);
    // Every id has to be booked. If 5 and 6 were sent and just 5 shows as booked, the result is
    // false and no message appears.
    const areBooked = ids.every((id) => booked.some(({ event }) => event.id === id));
    if (areBooked) {
      this.#toast.info(text);
      // The write didn't report success, so other pages have to be told here that their events are
      // out of date.
      this.#state.markEventsChanged();
    }
    return areBooked;
  }

  async #payByCard(
    chosen: { readonly ids: readonly string[]; readonly seen: object },
    texts: { readonly ok: string; readonly refused: string },
  ): Promise<boolean> {
    const paid = await this.#writes.runWrite({
      ...texts,
      // Called again with the client's answers if a question was confirmed, so force_book reaches
      // the service in that second request.
      send: (answers) => this.#events.bookMultiClasses(chosen, answers),
      questionIn: ({ success, doubleevent, error }) => {
        // Just a clash with another booking can be settled by a question. Other failures give null
        // and end with the refusal text.
        if (success || !doubleevent) return null;
        const message = `${error}<br/><b>${doubleevent}</b><br/>Are you sure you want to book in these classes instead?`;
        return { header: 'Already booked', message, yesFields: { force_book: true } };
      },
    });
    if (paid) this.#state.markEventsChanged();
    // A refused, failed or declined write gives an empty result, which becomes false here.
    return Boolean(paid);
  }
}
