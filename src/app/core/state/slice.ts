import { type WritableSignal, signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';

/** The values of a slice's signals, for `createSlice`. */
export type SliceValues<S> = { readonly [K in keyof S]?: S[K] extends WritableSignal<infer V> ? V : never };

/** Creates a slice with its default values, except for those given. */
export function createSlice<S extends object>(type: new () => S, values: SliceValues<S> = {}): S {
  const slice = new type();
  for (const [name, value] of Object.entries(values))
    (slice as Record<string, WritableSignal<unknown>>)[name].set(value);
  return slice;
}

/** When data was loaded, and for how long it is fresh. */
export class BaseState {
  /** Whether data has loaded for the first time. Until then, the page shows a placeholder. */
  readonly isInit = signal(false);
  readonly setting = signal<Readonly<Record<string, unknown>>>({});
  readonly report = signal<Readonly<Record<string, unknown>>>({});
  readonly lastestUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

/** The loaded part of a list. `PagedList` fills it. */
export class ListState<T = unknown> {
  readonly items = signal<readonly T[]>([]);
  /** Whether rows have loaded for the first time. Until then, the page shows placeholder rows. */
  readonly isInit = signal(false);
  /** Whether the last load failed, so that the page offers to try again. */
  readonly hasFailed = signal(false);
  readonly isMoreItem = signal(false);
  readonly page = signal(1);
  /** Identifies the search and filter that these rows were loaded with, so that others load their own. */
  readonly filterKey = signal('');
  readonly lastestUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

/** Data that stores when it was loaded. */
export interface Timed {
  readonly lastestUpdateTime: WritableSignal<number>;
  readonly timeRefresh: WritableSignal<number>;
}

/**
 * Marks data as out of date, so that pages which show it reload it. The value is different each time, so that
 * a list also notices changes made while it is loading.
 */
export function markStale(...shown: readonly Timed[]): void {
  for (const { lastestUpdateTime } of shown) lastestUpdateTime.update((time) => Math.min(time, 1) - 1);
}

/** What to do with a slice when events or payments have changed, usually `markStale`. */
export interface OnChange<S> {
  events?(state: S): void;
  money?(state: S): void;
}

/** A part of the app's state, declared in the folder of its area and read with `StateService.of`. */
export interface Slice<S> {
  readonly make: () => S;
  readonly onChange: OnChange<S>;
  /** Whether the slice is cleared when another client is opened. */
  readonly isOfClient: boolean;
}

/** Declares data that pages share until the session ends. */
export const sessionSlice = <S extends object>(
  make: () => S,
  onChange: OnChange<NoInfer<S>> = {},
): Slice<S> => ({
  make,
  onChange,
  isOfClient: false,
});

/** Declares data about the open client that pages share. It is cleared when another client is opened. */
export const clientSlice = <S extends object>(
  make: () => S,
  onChange: OnChange<NoInfer<S>> = {},
): Slice<S> => ({
  make,
  onChange,
  isOfClient: true,
});
