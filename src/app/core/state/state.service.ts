import { Injectable, inject, signal, untracked } from '@angular/core';
import { Subject } from 'rxjs';
import { isExpriedTime, setZone } from '@core/records/clock';
import { BrandModel } from '@core/session/brand.model';
import { StorageService } from '@core/session/storage.service';
import { GlobalState } from './global.state';
import { type OnChange, type Slice, type Timed, markStale } from './slice';

type Slices = Map<Slice<object>, object>;

/**
 * What the pages share and find again: `state.of(calendarState)`. Each area declares its slices, and a slice is made when
 * somebody first asks for it. A session's end replaces all slices at once, another client those about the open one, so
 * read them from here each time instead of keeping one; a reply that comes too late then writes into a slice that nobody
 * shows.
 */
@Injectable({ providedIn: 'root' })
export class StateService {
  readonly #storage = inject(StorageService);
  readonly #global = signal(new GlobalState());
  readonly #ofSession = signal<Slices>(new Map());
  readonly #ofClient = signal<Slices>(new Map());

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

  /** Another client is opened: nothing of the one before is left to be shown. */
  forgetClient(): void {
    this.#ofClient.set(new Map());
  }

  initialState(keepBrand = false): void {
    const user = this.#storage.getUser();
    const globalState = new GlobalState();
    globalState.user.set(user);
    globalState.dateFormat.set(user.date_format);
    globalState.currencySign.set(user.currency_sign);
    setZone(user.timezone);
    this.#global.set(globalState);
    this.#ofSession.set(new Map());
    this.forgetClient();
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

  markStale(slice: Timed): void {
    markStale(slice);
  }

  /** The open client pays something else, or has paid: their other pages ask again when they are next seen. */
  markMoneyChanged(): void {
    this.#tell('money');
  }

  /** An event was made, changed, booked or reconciled: every list that may show it asks again when it is next seen. */
  markEventsChanged(): void {
    this.#tell('events');
  }

  #tell(change: keyof OnChange<object>): void {
    const slices = [this.#ofSession, this.#ofClient].flatMap((made) => [...untracked(made)]);
    for (const [{ onChange }, state] of slices) onChange[change]?.(state);
  }
}
