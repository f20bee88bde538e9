import type { Observable } from 'rxjs';
import type { ListState, Timed } from '@core/state/slice';
import type { Reply } from './reply';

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

export type Answer<R> = Observable<R> | Promise<R>;

/** What is asked, and what its rows are: a reply whose rows become records, or the rows as they are. */
type Source<T> =
  | { readonly load: (request: ListRequest<T>) => Answer<Reply>; readonly record: new (data: object) => T }
  | { readonly load: (request: ListRequest<T>) => Answer<readonly T[]>; readonly record?: undefined };

/** The part of a slice that keeps a list between visits. */
export type ListSlice<T> = Timed &
  Pick<ListState<T>, 'items' | 'isInit' | 'hasFailed'> &
  Partial<Pick<ListState<T>, 'isMoreItem' | 'page' | 'question'>>;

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
