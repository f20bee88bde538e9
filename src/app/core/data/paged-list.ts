import { ErrorHandler, type Signal, computed, effect, inject, signal, untracked } from '@angular/core';
import { type Navigation, Router } from '@angular/router';
import { type Observable, Subject, from, lastValueFrom, takeUntil } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { isExpriedTime, now } from '@core/records/clock';
import { ListState, type Timed, createSlice } from '@core/state/slice';
import { StateService } from '@core/state/state.service';
import { reasonOf } from './latest-load';
import { RefusedRead, rowsOf } from './read-reply';
import type { Reply } from './reply';
import { inSteps, searched } from './searched';
import type { ShownList } from './shown-list';

/** Which rows are asked for. The service's request says it by page, by number, or by what the last row was. */
export interface ListRequest<T> {
  /** The number of the page, from 1. */
  readonly page: number;
  /** How many rows come before it. */
  readonly offset: number;
  /** The rows before it, for a request that goes on from the last one; none for the first page. */
  readonly before: readonly T[];
  /** What is searched, for a search on the service. */
  readonly text: string;
  /** Somebody has pulled the list down: what the phone keeps won't do. */
  readonly isRefresh: boolean;
}

type Answer<R> = Observable<R> | Promise<R>;

/** What is asked, and what its rows are: a reply whose rows become records, or the rows as they are. */
type Source<T> =
  | { readonly load: (request: ListRequest<T>) => Answer<Reply>; readonly record: new (data: object) => T }
  | { readonly load: (request: ListRequest<T>) => Answer<readonly T[]>; readonly record?: undefined };

/** The part of a slice that keeps a list between visits. */
export type ListSlice<T> = Timed &
  Pick<ListState<T>, 'items' | 'isInit' | 'hasFailed' | 'isNoItem'> &
  Partial<Pick<ListState<T>, 'isMoreItem' | 'page' | 'offset' | 'question'>>;

export type ListOptions<T> = Source<T> & {
  /**
   * Where the rows are kept between visits; asked each time, since a session end or another client replaces it. Without it
   * every visit loads anew.
   */
  readonly slice?: () => ListSlice<T>;
  /** What the rows depend on, such as a filter or the record that they belong to: another value brings other rows. */
  readonly about?: () => unknown;
  /**
   * How many rows a full page has, after which the next one is asked for. Without it the service sends all rows at once.
   * With 1 the list goes on until a page brings nothing new.
   */
  readonly pageSize?: number;
  /** At an arrival what was there can be used while it loads again: no loader covers it. */
  readonly isQuiet?: boolean;
  /** What tells a row from the others; its `id` unless told otherwise. */
  readonly idOf?: (row: T) => unknown;
  /** What shows of the rows received, and in which order. */
  readonly arrange?: (rows: readonly T[]) => readonly T[];
  /** What a search on the phone looks at. Without it a search asks the service, which finds it in the request's `text`. */
  readonly textOf?: (row: T) => string | null | undefined;
};

interface Run {
  readonly slice: unknown;
  readonly isFurther: boolean;
}

/**
 * The rows of a list page: `app-list-frame` draws it, `enter()` loads it when it is stale. What was marked stale while the
 * list is in sight loads anew by itself, and so does the list after a refused change. The newest load wins, the position
 * moves on only after a reply, no row comes twice, and a refusal is never an empty list. Make it in a field of a page or
 * component.
 *
 *   readonly list = new PagedList({ load: () => this.#notes.getNotes(), record: NoteModel });
 *   ngOnEnter() { return this.list.enter(); }
 *
 *   <app-list-frame [list]="list" text="No notes">@for (note of list.rows(); track note.id) { … }</app-list-frame>
 */
export class PagedList<T> implements ShownList {
  readonly #state = inject(StateService);
  readonly #loader = inject(LoaderService);
  readonly #errors = inject(ErrorHandler);
  readonly #router = inject(Router);
  readonly #options: ListOptions<T>;
  readonly #slice: () => ListSlice<T>;

  /** Bind it to the search bar. */
  readonly text = signal('');
  /** The rows to draw: of a long list those that were reached so far. */
  readonly rows: Signal<readonly T[]>;
  /** All rows that a search finds, to count or to look something up. */
  readonly found: Signal<readonly T[]>;
  readonly #begun = signal(0);
  readonly begun = this.#begun.asReadonly();
  readonly isLoaded = computed(() => this.#slice().isInit());
  readonly hasFailed: Signal<boolean>;
  readonly #refusal = signal('');
  readonly refusal = this.#refusal.asReadonly();
  readonly hasMore: Signal<boolean>;
  readonly isEmpty = computed(() => !this.rows().length && !this.hasMore());

  readonly #steps: ReturnType<typeof inSteps<T>>;
  /** Where the user was when the list was entered. */
  readonly #entered = signal<{ slice: unknown; navigation: Navigation | null } | null>(null);
  readonly #isInSight = computed(() => {
    const entered = this.#entered();
    return entered?.slice === this.#slice() && entered.navigation === this.#router.lastSuccessfulNavigation();
  });
  readonly #newer = new Subject<void>();
  #run?: Run;
  #end = Promise.resolve();
  /** The mark of staleness that the newest load answers. */
  #answered?: number;
  /** The refusal after which the newest load has asked. */
  #doubt = 0;
  /** Rows were removed: the next page holds known ones. */
  #hasMovedUp = false;

  constructor(options: ListOptions<T>) {
    this.#options = options;
    const own = createSlice(ListState<T>, { timeRefresh: 0 });
    this.#slice = options.slice ?? (() => own);

    const { arrange = (rows: readonly T[]) => rows, textOf, pageSize } = options;
    const all = computed(() => arrange(this.#slice().items()));
    this.found = textOf ? searched(all, this.text, textOf) : all;
    this.#steps = inSteps(this.found, this.text);
    this.rows = pageSize ? this.found : this.#steps.rows;
    const hasMoreHere = pageSize ? signal(false) : this.#steps.hasMore;
    this.hasMore = computed(() => hasMoreHere() || Boolean(this.#slice().isMoreItem?.()));
    this.hasFailed = computed(() => this.#slice().hasFailed() && !hasMoreHere());

    effect(() => {
      if (!this.#isInSight()) return;
      const mark = this.#slice().lastestUpdateTime();
      if (this.#hasOtherRows()) untracked(() => void this.#restart());
      else if (mark <= 0 && mark !== this.#answered) untracked(() => void this.reload());
      else if (mark > 0 && this.#isDoubted()) untracked(() => void this.refresh());
    });
  }

  /** To be called each time that the user comes to the list. It loads when it is stale. */
  async enter(): Promise<void> {
    const slice = this.#slice();
    this.#entered.set({ slice, navigation: this.#router.lastSuccessfulNavigation() });
    if (this.#hasOtherRows()) await this.#restart();
    else if (this.#run?.slice === slice && !this.#run.isFurther) await this.#end;
    else if (this.#state.isStale(slice)) await (this.#options.isQuiet ? this.#start() : this.reload());
  }

  /** Loads the list anew: behind placeholders the first time, under the loader later. */
  async reload(): Promise<void> {
    if (this.isLoaded()) await this.#loader.during(() => this.#start());
    else await this.#start();
  }

  /** Shows rows that were found elsewhere, for what `text` says. */
  show(rows: readonly T[]): void {
    const slice = this.#slice();
    slice.question?.set(this.#question());
    this.#take(slice, rows, [], 1);
    slice.lastestUpdateTime.set(now());
  }

  /** For rows that are others by now, such as those of another tab. */
  showTop(): void {
    this.#begun.update((times) => times + 1);
  }

  readonly refresh = (): Promise<void> => this.#start({ isRefresh: true });

  readonly more = async (): Promise<void> => {
    if (!this.#options.pageSize && this.#steps.hasMore()) this.#steps.more();
    else if (this.#run) await this.#end;
    else if (this.#slice().isMoreItem?.())
      await (this.#isOld() ? this.reload() : this.#start({ isFurther: true }));
  };

  /** Puts a row that was changed in the place of the one with its id. */
  changed(row: T): void {
    const id = this.#idOf(row);
    this.#slice().items.update((items) => items.map((other) => (this.#idOf(other) === id ? row : other)));
    this.#repeat();
  }

  /** Takes out a row that exists no longer. The rows after it have moved up, also on the service. */
  removed(row: T): void {
    const slice = this.#slice();
    const id = this.#idOf(row);
    const items = slice.items().filter((other) => this.#idOf(other) !== id);
    slice.items.set(items);
    slice.isNoItem.set(!items.length);
    const { pageSize } = this.#options;
    if (pageSize) {
      slice.page?.update((page) => Math.min(page, Math.floor(items.length / pageSize)));
      this.#hasMovedUp = true;
    }
    this.#repeat();
  }

  /** Since the rows came, a change was refused or never answered: what it was about may be gone, or done. */
  #isDoubted(): boolean {
    const refusal = this.#state.globalState.lastestRefusalTime();
    return refusal !== this.#doubt && refusal >= this.#slice().lastestUpdateTime();
  }

  /** Rows have come and gone since: a further page would skip some, and pass the others off as new. */
  #isOld(): boolean {
    const { lastestUpdateTime, timeRefresh } = this.#slice();
    return isExpriedTime(lastestUpdateTime(), timeRefresh() || AppConstants.TIME_REFRESH_5MINS);
  }

  /** What is on its way may know a row as it was. */
  #repeat(): void {
    if (this.#run) void this.#start(this.#run);
  }

  /** The present rows would stand under the wrong heading until the others arrive. */
  async #restart(): Promise<void> {
    this.#slice().isInit.set(false);
    this.#slice().items.set([]);
    await this.#start();
  }

  #start(options: { readonly isFurther?: boolean; readonly isRefresh?: boolean } = {}): Promise<void> {
    const { isFurther = false, isRefresh = false } = options;
    this.#newer.next();
    this.#doubt = untracked(this.#state.globalState.lastestRefusalTime);
    const slice = this.#slice();
    this.#run = { slice, isFurther };
    this.#answered = slice.lastestUpdateTime();
    slice.hasFailed.set(false);
    this.#refusal.set('');
    slice.question?.set(this.#question());
    this.#end = this.#load(this.#run, slice, isRefresh);
    return this.#end;
  }

  async #load(run: Run, slice: ListSlice<T>, isRefresh: boolean): Promise<void> {
    const { load, record } = this.#options;
    const before = run.isFurther ? slice.items() : [];
    const page = run.isFurther ? (slice.page?.() ?? 0) + 1 : 1;
    const request = { page, offset: before.length, before, text: untracked(this.text), isRefresh };
    const mark = slice.lastestUpdateTime();
    try {
      const answer = from(load(request) as Answer<Reply | readonly T[]>).pipe(takeUntil(this.#newer));
      const reply = await lastValueFrom(answer);
      if (this.#run !== run) return;
      const rows = isRows(reply)
        ? reply
        : rowsOf(reply).map((row) => (record ? new record(row) : (row as T)));
      this.#take(slice, rows, before, page);
      // What was marked stale on the way may have changed after the service had answered.
      if (slice.lastestUpdateTime() === mark) slice.lastestUpdateTime.set(now());
      this.#answered = undefined;
    } catch (error) {
      if (this.#run !== run) return;
      slice.hasFailed.set(true);
      this.#refusal.set(reasonOf(error));
      // What the rows were doubted for is still unknown: the next visit asks again.
      this.#doubt = 0;
      // Before anything was loaded, the list itself says so.
      if (slice.isInit() || !(error instanceof RefusedRead)) this.#errors.handleError(error);
    } finally {
      if (this.#run === run) this.#run = undefined;
    }
  }

  #take(slice: ListSlice<T>, rows: readonly T[], before: readonly T[], page: number): void {
    const { pageSize = Infinity } = this.#options;
    const known = new Set(before.map((row) => this.#idOf(row)));
    const fresh = before.length ? rows.filter((row) => !known.has(this.#idOf(row))) : rows;
    const items = [...before, ...fresh];
    // The further pages that were reached are gone, and not only a row that was removed.
    const { length } = slice.items();
    if (page === 1 && length > pageSize && length > items.length + 1) this.showTop();
    slice.items.set(items);
    slice.isNoItem.set(!items.length);
    slice.isInit.set(true);
    slice.page?.set(page);
    slice.offset?.set(items.length);
    slice.isMoreItem?.set(rows.length >= pageSize && (fresh.length > 0 || this.#hasMovedUp));
    this.#hasMovedUp = false;
  }

  #idOf(row: T): unknown {
    return this.#options.idOf ? this.#options.idOf(row) : ((row as { id?: unknown }).id ?? row);
  }

  /** What the service is asked, page and refresh apart. */
  #question(): string {
    const { about, textOf } = this.#options;
    return JSON.stringify([textOf ? '' : this.text(), about?.()]);
  }

  #hasOtherRows(): boolean {
    const answered = this.#slice().question?.();
    return Boolean(answered) && answered !== this.#question();
  }
}

function isRows<T>(reply: Reply | readonly T[]): reply is readonly T[] {
  return Array.isArray(reply);
}
