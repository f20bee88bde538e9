import { Injectable, inject, signal, untracked } from '@angular/core';
import { Subject } from 'rxjs';
import { isExpriedTime } from '@core/records/clock';
import { BrandModel } from '@core/session/brand.model';
import { StorageService } from '@core/session/storage.service';
import { CalendarState } from './calendar.state';
import { ClientsState } from './clients.state';
import { DashboardState } from './dashboard.state';
import { GlobalState } from './global.state';
import { MessagingState } from './messaging.state';
import { ProfileState } from './profile.state';
import { ServicesState, createStoreState } from './services.state';
import type { Timed } from './slice';

/** A start needs one or two of the slices, so each is made when it is first asked for. */
function later<S>(make: () => S): () => S {
  let slice: S | undefined;
  return () => (slice ??= untracked(make));
}

function createTree() {
  return {
    globalState: later(() => new GlobalState()),
    profileState: later(() => new ProfileState()),
    dashboardState: later(() => new DashboardState()),
    calendarState: later(() => new CalendarState()),
    clientsState: later(() => new ClientsState()),
    servicesState: later(() => new ServicesState()),
    storeState: later(createStoreState),
    messagingState: later(() => new MessagingState()),
  };
}

/**
 * What the pages share and find again: one slice for each area. A session end replaces all slices at once, so read them
 * from here each time instead of keeping one; a reply that comes too late then writes into a slice that nobody shows.
 */
@Injectable({ providedIn: 'root' })
export class StateService {
  readonly #storage = inject(StorageService);
  readonly #tree = signal(createTree());

  readonly brand = signal(new BrandModel());
  /** Signals between pages that don't know each other. A payload with an `eventId` asks for that event. */
  readonly triggerState = new Subject<{ readonly eventId?: string } | undefined>();
  /** The address of the navigation before the current one. */
  previousRoute = '';
  /** Where a flow over several pages began, for the way back out of it. */
  mainPreviousRoute = '';

  constructor() {
    this.initialState();
  }

  get globalState() {
    return this.#tree().globalState();
  }
  get profileState() {
    return this.#tree().profileState();
  }
  get dashboardState() {
    return this.#tree().dashboardState();
  }
  get calendarState() {
    return this.#tree().calendarState();
  }
  get clientsState() {
    return this.#tree().clientsState();
  }
  get servicesState() {
    return this.#tree().servicesState();
  }
  get storeState() {
    return this.#tree().storeState();
  }
  get messagingState() {
    return this.#tree().messagingState();
  }

  initialState(keepBrand = false): void {
    const tree = createTree();
    const user = this.#storage.getUser();
    const globalState = tree.globalState();
    globalState.user.set(user);
    globalState.dateFormat.set(user.date_format);
    globalState.currencySign.set(user.currency_sign);
    this.#tree.set(tree);
    this.mainPreviousRoute = '';
    if (!keepBrand) this.brand.set(new BrandModel());
  }

  setStartUpDataGlobal(): void {
    this.globalState.user.set(this.#storage.getUser());
  }

  /** Whether a slice is older than its period, so that the page which shows it loads it again. */
  isStale(slice: Timed): boolean {
    return isExpriedTime(slice.lastestUpdateTime(), slice.timeRefresh());
  }

  /** Each mark is a new one, so that a list notices also what changes while it loads. */
  markStale(slice: Timed): void {
    slice.lastestUpdateTime.update((time) => Math.min(time, 1) - 1);
  }

  /** The open client pays something else, or has paid: their other pages ask again when they are next seen. */
  markMoneyChanged(): void {
    const { paymentMethod, summary } = this.clientsState.management;
    for (const slice of [summary, paymentMethod.payments, paymentMethod.recurringPayments])
      this.markStale(slice);
  }

  /** An event was made, changed, booked or reconciled: every list that may show it asks again when it is next seen. */
  markEventsChanged(): void {
    const { upcoming, past, booking, availableClasses } = this.dashboardState;
    const { events } = this.clientsState.management;
    for (const list of [upcoming, past, booking, availableClasses, events.upcoming, events.past])
      this.markStale(list);
    availableClasses.events.isForced.set(true);
    this.calendarState.forceEventUpdate.set(true);
  }
}
