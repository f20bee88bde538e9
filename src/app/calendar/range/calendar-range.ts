import { ErrorHandler, type Signal, computed, effect, inject, signal, untracked } from '@angular/core';
import { type Navigation, Router } from '@angular/router';
import { reasonOf } from '@core/data/latest-load';
import { shouldRefresh, timed } from '@core/data/refresh-timing';
import { onReturn } from '@core/page/on-return';
import { now } from '@core/records/clock';
import { compare } from '@core/records/objects';
import type { LoadedDays } from '@core/state/calendar.state';
import { type Period, covers, daysIn } from './period';

interface Dated {
  /** Begins with "yyyy-MM-dd". */
  readonly date: string;
}

interface Options<T> {
  /** For error messages: "events" */
  readonly name: string;
  /** The cache of loaded days, kept between visits. */
  readonly slice: () => LoadedDays;
  /** The period shown, or null if it isn't known yet. */
  readonly period: Signal<Period | null>;
  readonly load: (period: Period) => Promise<readonly T[]>;
  /** The filter used by `load`. A change triggers a reload. */
  readonly dependsOn: () => unknown;
  /** Periods to preload after the current one. Their errors aren't shown. */
  readonly next?: () => readonly Period[];
}

interface Run {
  readonly slice: LoadedDays;
  readonly filterKey: string;
  readonly period: Period;
  readonly isAhead: boolean;
}

/**
 * Loads and caches the days of a calendar. While reloading, the old rows stay visible. Replies for another filter or from
 * before a change are ignored.
 *
 *   readonly events = new CalendarRange({ name: 'events', slice, period, load, dependsOn });
 *   ngOnEnter() { this.events.enter(); }
 *
 * It then reloads by itself when `period` or `dependsOn` change, or when the slice's `isForced` is set.
 */
export class CalendarRange<T extends Dated> {
  readonly #errors = inject(ErrorHandler);
  readonly #router = inject(Router);
  readonly #options: Options<T>;

  readonly #filterKey = computed(() => JSON.stringify(this.#options.dependsOn()));
  readonly #runs = signal<readonly Run[]>([]);
  readonly #failed = signal<(Run & { readonly refusal: string }) | null>(null);
  readonly #entered = signal<Navigation | null>(null);
  readonly #isVisible = computed(() => {
    const entered = this.#entered();
    return entered !== null && entered === this.#router.lastSuccessfulNavigation();
  });

  /** The rows of each day, sorted by time. Days that haven't loaded have no entry. */
  readonly days = computed((): ReadonlyMap<string, readonly T[]> => {
    const slice = this.#options.slice();
    const isSameFilter = slice.filterKey() === this.#filterKey();
    return isSameFilter ? (slice.days() as ReadonlyMap<string, readonly T[]>) : new Map();
  });
  /** Whether the current period has loaded completely. */
  readonly isLoaded = computed(() => {
    const period = this.#options.period();
    return period !== null && daysIn(period).every((day) => this.days().has(day));
  });
  /** Whether the current period couldn't be loaded and isn't cached. */
  readonly hasFailed = computed(() => {
    const [failed, period] = [this.#failed(), this.#options.period()];
    if (!failed || !period || this.isLoaded()) return false;
    return failed.filterKey === this.#filterKey() && covers(failed.period, period);
  });
  readonly refusal = computed(() => (this.hasFailed() && this.#failed()?.refusal) || '');
  /** Whether something is loading, apart from preloading. */
  readonly isLoading = computed(() => this.#runs().some(({ isAhead }) => !isAhead));

  readonly name: string;

  constructor(options: Options<T>) {
    this.#options = options;
    this.name = options.name;
    effect(() => {
      const period = options.period();
      if (!period || !this.#isVisible()) return;
      // Read this signal to try again on each visit after a failure.
      this.#entered();
      if (options.slice().isForced()) untracked(() => this.#outdate());
      const isKnown = this.#isKnown(period);
      const next = isKnown ? (options.next?.() ?? []).filter((other) => !this.#isKnown(other)) : [];
      untracked(() => {
        if (!isKnown) void this.#load(period);
        for (const other of next) void this.#load(other, true);
      });
    });
    onReturn(() => this.#check());
  }

  /** Call this each time the user opens the calendar. */
  enter(): void {
    this.#check();
    this.#entered.set(this.#router.lastSuccessfulNavigation());
  }

  /** Reloads the current period. */
  readonly load = async (): Promise<void> => {
    const period = this.#options.period();
    this.#outdate();
    if (period) await this.#load(period);
  };

  #check(): void {
    const slice = this.#options.slice();
    if (shouldRefresh(slice, slice.lastestUpdateTime())) slice.isForced.set(true);
  }

  /** Also drops pending requests, as their replies may already be outdated. */
  #outdate(): void {
    const slice = this.#options.slice();
    slice.outdated.set(new Set(slice.days().keys()));
    slice.isForced.set(false);
    slice.lastestUpdateTime.set(now());
    this.#runs.set([]);
  }

  #isKnown(period: Period): boolean {
    const [days, outdated] = [this.days(), this.#options.slice().outdated()];
    return daysIn(period).every((day) => days.has(day) && !outdated.has(day));
  }

  async #load(period: Period, isAhead = false): Promise<void> {
    const run: Run = { slice: this.#options.slice(), filterKey: this.#filterKey(), period, isAhead };
    const isSame = (other: Run) => other.slice === run.slice && other.filterKey === run.filterKey;
    if (this.#runs().some((other) => isSame(other) && covers(other.period, period))) return;
    this.#runs.update((runs) => [...runs, run]);
    if (!isAhead) this.#failed.set(null);
    try {
      const rows = await timed(run.slice, this.#options.load(period));
      if (this.#isCurrent(run)) take(run, rows);
    } catch (error) {
      if (!this.#isCurrent(run)) return;
      const current = this.#options.period();
      if (current && covers(period, current)) this.#failed.set({ ...run, refusal: reasonOf(error) });
      // If nothing is shown, the page itself reports the failure. Preloading fails silently.
      if (!isAhead && this.isLoaded()) this.#errors.handleError(error);
    } finally {
      this.#runs.update((runs) => runs.filter((other) => other !== run));
    }
  }

  #isCurrent(run: Run): boolean {
    return this.#runs().includes(run) && run.filterKey === this.#filterKey();
  }
}

function take<T extends Dated>({ slice, filterKey, period }: Run, rows: readonly T[]): void {
  const isSame = slice.filterKey() === filterKey;
  const loaded = new Map(daysIn(period).map((day) => [day, [] as T[]]));
  for (const row of rows.toSorted((a, b) => compare(a.date, b.date)))
    loaded.get(row.date.slice(0, 10))?.push(row);
  slice.days.set(new Map([...(isSame ? slice.days() : []), ...loaded]));
  slice.outdated.update((days) =>
    isSame ? new Set([...days].filter((day) => !loaded.has(day))) : new Set(),
  );
  slice.filterKey.set(filterKey);
}
