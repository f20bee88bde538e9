import { ErrorHandler, type Signal, computed, effect, inject, signal, untracked } from '@angular/core';
import { type Navigation, Router } from '@angular/router';
import { Subject, from, lastValueFrom, takeUntil } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { isExpriedTime, now } from '@core/records/clock';
import { ListState, createSlice } from '@core/state/slice';
import { StateService } from '@core/state/state.service';
import { reasonOf } from './latest-load';
import type { Answer, ListOptions, ListRequest, ListSlice } from './list-options';
import { shouldRefresh, timed } from './look-again';
import { RefusedRead, rowsOf } from './read-reply';
import type { Reply } from './reply';
import { inSteps, searched } from './searched';
import type { ShownList } from './shown-list';

export type { ListOptions, ListRequest, ListSlice } from './list-options';

interface Run {
  readonly slice: unknown;
  readonly isFurther: boolean;
  /** Loads all pages again that the user had reached, so that they stay where they are. */
  readonly keepsPlace: boolean;
}

/** The most pages that are loaded again. Further down, users have to scroll on once more. */
const MAX_PAGES_AGAIN = 25;

/**
 * The rows of a list page: `app-list-frame` draws it, `enter()` loads it when it is stale, and looks quietly for what others
 * have changed. What was marked stale while the list is in sight loads anew by itself, and so does the list after a refused
 * change. The newest load wins, the position moves on only after a reply, no row comes twice, and a refusal is never an empty
 * list. Make it in a field of a page or component.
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
      else if (mark > 0 && this.#isDoubted()) untracked(() => void this.lookAgain());
    });
  }

  /** To be called each time that the user comes to the list. It loads when it is stale. */
  async enter(): Promise<void> {
    const slice = this.#slice();
    this.#entered.set({ slice, navigation: this.#router.lastSuccessfulNavigation() });
    if (this.#hasOtherRows()) await this.#restart();
    else if (this.#run?.slice === slice && !this.#run.isFurther) await this.#end;
    else if (!this.#state.isStale(slice)) {
      if (this.#isShared(slice) && shouldRefresh(slice, slice.lastestUpdateTime())) void this.lookAgain();
    } else if (this.#isKnownWrong(slice))
      await (this.#options.isQuiet && slice.items().length ? this.#startAgain() : this.reload());
    else await this.lookAgain();
  }

  /** Loads the list anew, as far as the user had got: behind placeholders the first time, under the loader later. */
  async reload(): Promise<void> {
    const slice = this.#slice();
    // Whether there is still nothing shows only once the service has said so.
    if (!slice.items().length) slice.isInit.set(false);
    if (this.isLoaded()) await this.#loader.during(() => this.#startAgain());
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

  /** Loads the first page, for users who pull the list down. */
  readonly refresh = (): Promise<void> => this.#start({ isRefresh: true });

  /** Loads the rows again without a loader, as far as the user had got. */
  lookAgain(): Promise<void> {
    return this.#startAgain({ isRefresh: true });
  }

  /** The rows of another search or filter begin at the top. */
  #startAgain(options: { readonly isRefresh?: boolean } = {}): Promise<void> {
    return this.#start({ ...options, keepsPlace: !this.#hasOtherRows() });
  }

  readonly more = async (): Promise<void> => {
    // Further rows of another question don't belong beneath these.
    if (this.#hasOtherRows()) await this.#restart();
    else if (!this.#options.pageSize && this.#steps.hasMore()) this.#steps.more();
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
    const { pageSize } = this.#options;
    if (pageSize) {
      slice.page?.update((page) => Math.min(page, Math.floor(items.length / pageSize)));
      this.#hasMovedUp = true;
    }
    this.#repeat();
  }

  /** There is nothing yet, or the user has changed something since: nobody should tap on what was. */
  #isKnownWrong({ isInit, lastestUpdateTime }: ListSlice<T>): boolean {
    const time = lastestUpdateTime();
    return !isInit() || time <= this.#state.globalState.lastestChangeTime();
  }

  /** What is meant to last for an hour, such as a library, hardly changes. */
  #isShared({ timeRefresh }: ListSlice<T>): boolean {
    return timeRefresh() <= AppConstants.TIME_REFRESH_15MINS;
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

  #start(options: Partial<Omit<Run, 'slice'>> & { readonly isRefresh?: boolean } = {}): Promise<void> {
    const { isFurther = false, keepsPlace = false, isRefresh = false } = options;
    this.#newer.next();
    this.#doubt = untracked(this.#state.globalState.lastestRefusalTime);
    const slice = this.#slice();
    this.#run = { slice, isFurther, keepsPlace };
    this.#answered = slice.lastestUpdateTime();
    slice.hasFailed.set(false);
    this.#refusal.set('');
    slice.question?.set(this.#question());
    this.#end = timed(slice, this.#load(this.#run, slice, isRefresh));
    return this.#end;
  }

  async #load(run: Run, slice: ListSlice<T>, isRefresh: boolean): Promise<void> {
    const { pageSize = Infinity } = this.#options;
    const reached = run.keepsPlace ? untracked(slice.items).length : 0;
    let before = run.isFurther ? slice.items() : [];
    let page = run.isFurther ? (slice.page?.() ?? 0) + 1 : 1;
    const text = untracked(this.text);
    const mark = slice.lastestUpdateTime();
    try {
      let rows = await this.#read({ page, offset: before.length, before, text, isRefresh });
      while (this.#run === run && rows.length >= pageSize && page < MAX_PAGES_AGAIN) {
        const items = this.#joined(before, rows);
        if (items.length >= reached || items.length === before.length) break;
        before = items;
        page += 1;
        rows = await this.#read({ page, offset: before.length, before, text, isRefresh });
      }
      if (this.#run !== run) return;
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

  async #read(request: ListRequest<T>): Promise<readonly T[]> {
    const { load, record } = this.#options;
    const answer = from(load(request) as Answer<Reply | readonly T[]>).pipe(takeUntil(this.#newer));
    const reply = await lastValueFrom(answer);
    return isRows(reply) ? reply : rowsOf(reply).map((row) => (record ? new record(row) : (row as T)));
  }

  /** No row comes twice. */
  #joined(before: readonly T[], rows: readonly T[]): readonly T[] {
    if (!before.length) return rows;
    const known = new Set(before.map((row) => this.#idOf(row)));
    return [...before, ...rows.filter((row) => !known.has(this.#idOf(row)))];
  }

  #take(slice: ListSlice<T>, rows: readonly T[], before: readonly T[], page: number): void {
    const { pageSize = Infinity } = this.#options;
    const items = this.#joined(before, rows);
    // The further pages that were reached are gone, and not only a row that was removed.
    const { length } = slice.items();
    if (page === 1 && length > pageSize && length > items.length + 1) this.showTop();
    slice.items.set(items);
    slice.isInit.set(true);
    slice.page?.set(page);
    slice.isMoreItem?.set(rows.length >= pageSize && (items.length > before.length || this.#hasMovedUp));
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
