import { ErrorHandler, type Signal, computed, effect, inject, signal, untracked } from '@angular/core';
import { type Navigation, Router } from '@angular/router';
import { Subject, from, lastValueFrom, takeUntil } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { onReturn } from '@core/page/on-return';
import { isExpriedTime, now } from '@core/records/clock';
import { ListState, createSlice } from '@core/state/slice';
import { StateService } from '@core/state/state.service';
import { reasonOf } from './latest-load';
import type { Answer, ListOptions, ListRequest, ListSlice } from './list-options';
import { shouldRefresh, timed } from './refresh-timing';
import { RefusedRead, rowsOf } from './read-reply';
import type { Reply } from './reply';
import { inSteps, searched } from './searched';
import type { ShownList } from './shown-list';

export type { ListOptions, ListRequest, ListSlice } from './list-options';

interface Run {
  readonly slice: unknown;
  readonly isFurther: boolean;
  /** Load every page that the user had reached, to keep the scroll position. */
  readonly keepsPosition: boolean;
}

/**
 * The number of the load that each slice's rows come from. Loads are numbered as they start. A page and its dialog can share
 * a slice, and the late reply to an older load must not bring back what the user has just removed.
 */
const storedLoads = new WeakMap<object, number>();
let loadCount = 0;

/** The most pages to reload at once. Users who had scrolled further need to scroll there again. */
const MAX_RELOADED_PAGES = 25;

/**
 * Loads the rows of a list page, page by page if `pageSize` is set, for `app-list-frame` to display. Use it
 * for every list that comes from the service. Create it in a field initialiser, and call `enter()` whenever
 * the page is entered:
 *
 *   readonly list = new PagedList({ load: () => this.#notes.getNotes(), record: NoteModel });
 *   ngOnEnter() { return this.list.enter(); }
 *
 *   <app-list-frame [list]="list" text="No notes">@for (note of list.rows(); track note.id) { … }</app-list-frame>
 *
 * It reloads when its slice is marked stale and after a refused change, and checks in the background for
 * other people's changes, including when the user returns to the app. Only the newest load counts, no row
 * appears twice, and a failed load never looks like an empty list.
 */
export class PagedList<T> implements ShownList {
  readonly #state = inject(StateService);
  readonly #loader = inject(LoaderService);
  readonly #errors = inject(ErrorHandler);
  readonly #router = inject(Router);
  readonly #options: ListOptions<T>;
  readonly #slice: () => ListSlice<T>;

  /** Bind this to the search bar. */
  readonly text = signal('');
  /** The rows to display. For a long list, only those that the user has scrolled to. */
  readonly rows: Signal<readonly T[]>;
  /** All loaded rows that match the search, for counting or looking something up. */
  readonly found: Signal<readonly T[]>;
  readonly #scrollToTopCount = signal(0);
  readonly scrollToTopCount = this.#scrollToTopCount.asReadonly();
  readonly isLoaded = computed(() => this.#slice().isInit());
  readonly hasFailed: Signal<boolean>;
  readonly #refusal = signal('');
  readonly refusal = this.#refusal.asReadonly();
  readonly hasMore: Signal<boolean>;
  readonly isEmpty = computed(() => !this.rows().length && !this.hasMore());

  readonly #steps: ReturnType<typeof inSteps<T>>;
  /** The slice and navigation when the list was entered, to tell whether the user is still looking at it. */
  readonly #entered = signal<{ slice: unknown; navigation: Navigation | null } | null>(null);
  readonly #isVisible = computed(() => {
    const entered = this.#entered();
    return entered?.slice === this.#slice() && entered.navigation === this.#router.lastSuccessfulNavigation();
  });
  readonly #newer = new Subject<void>();
  #run?: Run;
  #end = Promise.resolve();
  /** The slice's update time when the newest load started. While it is the same, that load is enough. */
  #timeAtLoad?: number;
  /** The time of the last refusal when the newest load started. */
  #refusalAtLoad = 0;
  /** Rows were removed, so the next page repeats some that are already loaded. */
  #hasRemovedRows = false;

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
      if (!this.#isVisible()) return;
      const mark = this.#slice().lastestUpdateTime();
      if (this.#hasFilterChanged()) untracked(() => void this.#restart());
      else if (mark <= 0 && mark !== this.#timeAtLoad) untracked(() => void this.reload());
      else if (mark > 0 && this.#mayBeOutdated()) untracked(() => void this.refreshInBackground());
    });
    onReturn(() => {
      if (this.#isVisible() && !this.#run && this.#shouldRefresh(this.#slice()))
        void this.refreshInBackground();
    });
  }

  /** Call this whenever the user opens or returns to the list. Loads the rows if they are out of date. */
  async enter(): Promise<void> {
    const slice = this.#slice();
    this.#entered.set({ slice, navigation: this.#router.lastSuccessfulNavigation() });
    if (this.#hasFilterChanged()) await this.#restart();
    else if (this.#run?.slice === slice && !this.#run.isFurther) await this.#end;
    else if (slice.isInit() && !this.#state.isStale(slice)) {
      if (this.#shouldRefresh(slice)) void this.refreshInBackground();
      // The user has changed something on another page. Cached rows include that already.
      else if (this.#changesOften(slice) && this.#isOutdated(slice)) void this.#startAgain();
    } else if (this.#isOutdated(slice))
      await (this.#options.isQuiet && slice.items().length ? this.#startAgain() : this.reload());
    else await this.refreshInBackground();
  }

  /**
   * Reloads all pages that the user had reached: with placeholders the first time, and under a loader after
   * that.
   */
  async reload(): Promise<void> {
    const slice = this.#slice();
    // Don't show "none" again until the service has confirmed it.
    if (!slice.items().length) slice.isInit.set(false);
    if (this.isLoaded()) await this.#loader.during(() => this.#startAgain());
    else await this.#start();
  }

  /** Shows rows that were loaded elsewhere, as the result for the current `text`. */
  show(rows: readonly T[]): void {
    const slice = this.#slice();
    slice.filterKey?.set(this.#filterKey());
    this.#storeRows(slice, rows, [], 1);
    slice.lastestUpdateTime.set(now());
  }

  /**
   * Scrolls to the top. Call this when the rows have been replaced by different ones, e.g. those of another
   * tab.
   */
  showTop(): void {
    this.#scrollToTopCount.update((times) => times + 1);
  }

  /** Loads the first page again, for pull to refresh. */
  readonly refresh = (): Promise<void> => this.#start({ isRefresh: true });

  /** Reloads all pages that the user had reached, without a loader. */
  refreshInBackground(): Promise<void> {
    return this.#startAgain({ isRefresh: true });
  }

  /** Keeps the scroll position, unless the search or filter has changed. */
  #startAgain(options: { readonly isRefresh?: boolean } = {}): Promise<void> {
    return this.#start({ ...options, keepsPosition: !this.#hasFilterChanged() });
  }

  readonly more = async (): Promise<void> => {
    // The search or filter has changed, so the next page wouldn't match the rows above it.
    if (this.#hasFilterChanged()) await this.#restart();
    else if (!this.#options.pageSize && this.#steps.hasMore()) this.#steps.more();
    else if (this.#run) await this.#end;
    else if (this.#slice().isMoreItem?.())
      await (this.#isOld() ? this.reload() : this.#start({ isFurther: true }));
  };

  /** Replaces the row that has the same id. */
  replaceRow(row: T): void {
    const id = this.#idOf(row);
    this.#slice().items.update((items) => items.map((other) => (this.#idOf(other) === id ? row : other)));
    this.#repeat();
  }

  /** Removes a deleted row. The service's later rows have moved up by one, too. */
  dropRow(row: T): void {
    const slice = this.#slice();
    const id = this.#idOf(row);
    const items = slice.items().filter((other) => this.#idOf(other) !== id);
    slice.items.set(items);
    const { pageSize } = this.#options;
    if (pageSize) {
      slice.page?.update((page) => Math.min(page, Math.floor(items.length / pageSize)));
      this.#hasRemovedRows = true;
    }
    this.#repeat();
  }

  /** The rows haven't loaded yet, or the user has changed something since. */
  #isOutdated({ isInit, lastestUpdateTime }: ListSlice<T>): boolean {
    const time = lastestUpdateTime();
    return !isInit() || time <= this.#state.globalState.latestChangeTime();
  }

  /** Whether others may have changed the rows since they were loaded. */
  #shouldRefresh(slice: ListSlice<T>): boolean {
    return this.#changesOften(slice) && shouldRefresh(slice, slice.lastestUpdateTime());
  }

  /** Lists that stay fresh for longer than this, such as libraries, hardly change. */
  #changesOften({ timeRefresh }: ListSlice<T>): boolean {
    return timeRefresh() <= AppConstants.TIME_REFRESH_15MINS;
  }

  /** A change was refused or got no response since the rows were loaded, so they may be out of date. */
  #mayBeOutdated(): boolean {
    const refusal = this.#state.globalState.latestRefusalTime();
    return refusal !== this.#refusalAtLoad && refusal >= this.#slice().lastestUpdateTime();
  }

  /** Too much may have changed to add another page: it could skip rows or repeat them. */
  #isOld(): boolean {
    const { lastestUpdateTime, timeRefresh } = this.#slice();
    return isExpriedTime(lastestUpdateTime(), timeRefresh() || AppConstants.TIME_REFRESH_5MINS);
  }

  /** A running load may still return the row as it was before the change, so start again. */
  #repeat(): void {
    if (this.#run) void this.#start(this.#run);
  }

  /** Clear the rows first, as they don't match the new search or filter. */
  async #restart(): Promise<void> {
    this.#slice().isInit.set(false);
    this.#slice().items.set([]);
    this.showTop();
    await this.#start();
  }

  #start(options: Partial<Omit<Run, 'slice'>> & { readonly isRefresh?: boolean } = {}): Promise<void> {
    const { isFurther = false, keepsPosition = false, isRefresh = false } = options;
    this.#newer.next();
    this.#refusalAtLoad = untracked(this.#state.globalState.latestRefusalTime);
    const slice = this.#slice();
    this.#run = { slice, isFurther, keepsPosition };
    this.#timeAtLoad = slice.lastestUpdateTime();
    slice.hasFailed.set(false);
    this.#refusal.set('');
    slice.filterKey?.set(this.#filterKey());
    this.#end = timed(slice, this.#load(this.#run, slice, isRefresh));
    return this.#end;
  }

  async #load(run: Run, slice: ListSlice<T>, isRefresh: boolean): Promise<void> {
    const mark = slice.lastestUpdateTime();
    const load = (loadCount += 1);
    try {
      const { rows, before, page } = await this.#readPages(run, slice, isRefresh);
      if (this.#run !== run) return;
      if (load > (storedLoads.get(slice) ?? 0)) {
        this.#storeRows(slice, rows, before, page);
        storedLoads.set(slice, load);
      }
      // If the slice was marked stale during the load, it stays stale.
      if (slice.lastestUpdateTime() === mark) slice.lastestUpdateTime.set(now());
      this.#timeAtLoad = undefined;
    } catch (error) {
      if (this.#run !== run) return;
      slice.hasFailed.set(true);
      this.#refusal.set(reasonOf(error));
      // The load after the refusal has failed, so try again on the next visit.
      this.#refusalAtLoad = 0;
      // If the first load was refused, the list itself shows the reason.
      if (slice.isInit() || !(error instanceof RefusedRead)) this.#errors.handleError(error);
    } finally {
      if (this.#run === run) this.#run = undefined;
    }
  }

  /** Reads one page, or all that the user had reached. Returns the last one, and the rows before it. */
  async #readPages(run: Run, slice: ListSlice<T>, isRefresh: boolean) {
    const { pageSize = Infinity } = this.#options;
    let reached = run.keepsPosition ? untracked(slice.items).length : 0;
    let before = run.isFurther ? slice.items() : [];
    let page = run.isFurther ? (slice.page?.() ?? 0) + 1 : 1;
    const text = untracked(this.text);
    if (run.isFurther && this.#mayHaveMoved(slice) && (await this.#haveRowsMovedUp(slice, page - 1)))
      [before, page, reached] = [[], 1, before.length + 1];
    for (;;) {
      const rows = await this.#read({ page, offset: before.length, before, text, isRefresh });
      const items = this.#withoutRepeats(before, rows);
      const isEnd = rows.length < pageSize || items.length === before.length;
      if (isEnd || items.length >= reached || page >= MAX_RELOADED_PAGES || this.#run !== run)
        return { rows, before, page };
      before = items;
      page += 1;
    }
  }

  /** With `pageSize: 1`, the service may continue after the last row, and then skips none. */
  #mayHaveMoved(slice: ListSlice<T>): boolean {
    const isCounted = (this.#options.pageSize ?? 1) > 1;
    return isCounted && this.#changesOften(slice) && shouldRefresh(slice, slice.lastestUpdateTime());
  }

  /**
   * Loads the last page again to see whether others have removed rows since. The next page would then skip as many, so all
   * have to be loaded again.
   */
  async #haveRowsMovedUp(slice: ListSlice<T>, page: number): Promise<boolean> {
    const rows = slice.items();
    const before = rows.slice(0, -(this.#options.pageSize ?? 1));
    const text = untracked(this.text);
    const last = await this.#read({ page, offset: before.length, before, text, isRefresh: false });
    return this.#withoutRepeats(rows, last).length > rows.length;
  }

  async #read(request: ListRequest<T>): Promise<readonly T[]> {
    const { load, record } = this.#options;
    const answer = from(load(request) as Answer<Reply | readonly T[]>).pipe(takeUntil(this.#newer));
    const reply = await lastValueFrom(answer);
    return isRows(reply) ? reply : rowsOf(reply).map((row) => (record ? new record(row) : (row as T)));
  }

  #withoutRepeats(before: readonly T[], rows: readonly T[]): readonly T[] {
    if (!before.length) return rows;
    const known = new Set(before.map((row) => this.#idOf(row)));
    return [...before, ...rows.filter((row) => !known.has(this.#idOf(row)))];
  }

  #storeRows(slice: ListSlice<T>, rows: readonly T[], before: readonly T[], page: number): void {
    const { pageSize = Infinity } = this.#options;
    const items = this.#withoutRepeats(before, rows);
    // The user had scrolled past the first page, and those rows are gone. A single missing row may just have
    // been deleted.
    const { length } = slice.items();
    if (page === 1 && length > pageSize && length > items.length + 1) this.showTop();
    slice.items.set(items);
    slice.isInit.set(true);
    slice.page?.set(page);
    slice.isMoreItem?.set(rows.length >= pageSize && (items.length > before.length || this.#hasRemovedRows));
    this.#hasRemovedRows = false;
  }

  #idOf(row: T): unknown {
    return this.#options.idOf ? this.#options.idOf(row) : ((row as { id?: unknown }).id ?? row);
  }

  /** Identifies the current search and filter, so that rows of an earlier one are recognised. */
  #filterKey(): string {
    const { dependsOn, textOf } = this.#options;
    return JSON.stringify([textOf ? '' : this.text(), dependsOn?.()]);
  }

  #hasFilterChanged(): boolean {
    const previousKey = this.#slice().filterKey?.();
    return Boolean(previousKey) && previousKey !== this.#filterKey();
  }
}

function isRows<T>(reply: Reply | readonly T[]): reply is readonly T[] {
  return Array.isArray(reply);
}
