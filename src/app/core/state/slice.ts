import { type WritableSignal, signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';

/** The plain values of a slice's signals, as `createSlice` takes them. */
export type SliceValues<S> = { readonly [K in keyof S]?: S[K] extends WritableSignal<infer V> ? V : never };

/** Makes a slice with its defaults, the given values winning over them. */
export function createSlice<S extends object>(type: new () => S, values: SliceValues<S> = {}): S {
  const slice = new type();
  for (const [name, value] of Object.entries(values))
    (slice as Record<string, WritableSignal<unknown>>)[name].set(value);
  return slice;
}

/** What was loaded when, and for how long it counts as fresh. */
export class BaseState {
  /** Whether the first load has finished; until then a page shows a placeholder. */
  readonly isInit = signal(false);
  readonly setting = signal<Readonly<Record<string, unknown>>>({});
  readonly report = signal<Readonly<Record<string, unknown>>>({});
  readonly lastestUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

/** A list that is shown page by page. */
export class ListState<T = unknown> {
  readonly items = signal<readonly T[]>([]);
  /** Whether the first load has finished; until then a page shows placeholder rows. */
  readonly isInit = signal(false);
  /** The last load has failed, so that the page can offer to try again. */
  readonly hasFailed = signal(false);
  readonly isMoreItem = signal(false);
  readonly page = signal(1);
  /** What the service was asked for these rows, so that another search or filter doesn't take them for its own. */
  readonly question = signal('');
  readonly lastestUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

/** Anything that knows when it was loaded. */
export interface Timed {
  readonly lastestUpdateTime: WritableSignal<number>;
  readonly timeRefresh: WritableSignal<number>;
}

/** Whoever shows it asks for it again. Each mark is a new one, so that a list notices also what changes while it loads. */
export function markStale(...shown: readonly Timed[]): void {
  for (const { lastestUpdateTime } of shown) lastestUpdateTime.update((time) => Math.min(time, 1) - 1);
}

/** What a slice does when something has changed that it may show. */
export interface OnChange<S> {
  events?(state: S): void;
  money?(state: S): void;
}

/** A part of the state, as its area declares it. `StateService.of` has it. */
export interface Slice<S> {
  readonly make: () => S;
  readonly onChange: OnChange<S>;
  /** It belongs to the client who is open, and is forgotten with them. */
  readonly isOfClient: boolean;
}

/** Declares what pages share until the session ends. */
export const sessionSlice = <S extends object>(
  make: () => S,
  onChange: OnChange<NoInfer<S>> = {},
): Slice<S> => ({
  make,
  onChange,
  isOfClient: false,
});

/** Declares what pages share about the client who is open. The next one begins with a new one. */
export const clientSlice = <S extends object>(
  make: () => S,
  onChange: OnChange<NoInfer<S>> = {},
): Slice<S> => ({
  make,
  onChange,
  isOfClient: true,
});
