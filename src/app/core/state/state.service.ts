import { Injectable, inject, signal, untracked } from '@angular/core';
import { Subject } from 'rxjs';
import { isExpriedTime, setZone } from '@core/records/clock';
import { BrandModel } from '@core/session/brand.model';
import { StorageService } from '@core/session/storage.service';
import { GlobalState } from './global.state';
import { type OnChange, type Slice, type Timed, markStale } from './slice';

type Slices = Map<Slice<object>, object>;

/**
 * Data that pages share and keep between visits: `state.of(calendarState)`. Each area declares its own
 * slices. Don't store a slice in a field, as all slices are replaced when the session ends, and those about
 * the open client when another one is opened. A late response then updates an old slice that no page shows.
 */
@Injectable({ providedIn: 'root' })
export class StateService {
  readonly #storage = inject(StorageService);
  readonly #global = signal(new GlobalState());
  readonly #ofSession = signal<Slices>(new Map());
  readonly #ofClient = signal<Slices>(new Map());

  readonly brand = signal(new BrandModel());
  /** Events between otherwise unrelated pages. An `eventId` asks for that event to be opened. */
  readonly triggerState = new Subject<{ readonly eventId?: string } | undefined>();
  /** Emits when the service has ended the session, before the user's data is deleted from the device. */
  readonly sessionEnds = new Subject<void>();
  /** The URL of the previous page. */
  previousRoute = '';
  /** Where a process of several pages started, to return there at the end. */
  mainPreviousRoute = '';

  constructor() {
    this.initialState();
  }

  get globalState(): GlobalState {
    return this.#global();
  }

  of<S extends object>(slice: Slice<S>): S {
    const slices = slice.isOfClient ? this.#ofClient() : this.#ofSession();
    const known = slices.get(slice) as S | undefined;
    if (known) return known;
    const made = untracked(slice.make);
    slices.set(slice, made);
    return made;
  }

  /** Clears all data about the open client, before another one is shown. */
  forgetClient(): void {
    this.#ofClient.set(new Map());
  }

  initialState(keepBrand = false): void {
    const user = this.#storage.getUser();
    const globalState = new GlobalState();
    globalState.user.set(user);
    globalState.dateFormat.set(user.date_format);
    globalState.currencySign.set(user.currency_sign);
    setZone(user.timezone, user.is_client);
    this.#global.set(globalState);
    this.#ofSession.set(new Map());
    this.forgetClient();
    this.mainPreviousRoute = '';
    if (!keepBrand) this.brand.set(new BrandModel());
  }

  setStartUpDataGlobal(): void {
    this.globalState.user.set(this.#storage.getUser());
  }

  /** Whether a slice is out of date, so that its page must reload it. */
  isStale(slice: Timed): boolean {
    return isExpriedTime(slice.lastestUpdateTime(), slice.timeRefresh());
  }

  markStale(slice: Timed): void {
    markStale(slice);
  }

  /**
   * Call this after the open client's payments or charges have changed. Their other pages reload on the next
   * visit.
   */
  markMoneyChanged(): void {
    this.#notify('money');
  }

  /**
   * Call this after an event was created, changed, booked or reconciled. Lists with events reload on the next
   * visit.
   */
  markEventsChanged(): void {
    this.#notify('events');
  }

  #notify(change: keyof OnChange<object>): void {
    const slices = [this.#ofSession, this.#ofClient].flatMap((made) => [...untracked(made)]);
    for (const [{ onChange }, state] of slices) onChange[change]?.(state);
  }
}
