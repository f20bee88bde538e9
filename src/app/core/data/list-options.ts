import type { Observable } from 'rxjs';
import type { ListState, Timed } from '@core/state/slice';
import type { Reply } from './reply';

/**
 * The rows to load. Some services need the page number, others the offset or the last row, so a request
 * has all three.
 */
export interface ListRequest<T> {
  /** Starts at 1. */
  readonly page: number;
  /** The number of rows before this page. */
  readonly offset: number;
  /** The rows loaded so far, for services that continue after the last row. Empty for the first page. */
  readonly before: readonly T[];
  /** The search text, if the service does the searching. */
  readonly text: string;
  /** The user has pulled down to refresh, so don't use cached rows. */
  readonly isRefresh: boolean;
}

export type Answer<R> = Observable<R> | Promise<R>;

/** Loads either a reply, whose rows become instances of `record`, or the finished rows. */
type Source<T> =
  | { readonly load: (request: ListRequest<T>) => Answer<Reply>; readonly record: new (data: object) => T }
  | { readonly load: (request: ListRequest<T>) => Answer<readonly T[]>; readonly record?: undefined };

/** The part of a state slice that keeps a list between visits. */
export type ListSlice<T> = Timed &
  Pick<ListState<T>, 'items' | 'isInit' | 'hasFailed'> &
  Partial<Pick<ListState<T>, 'isMoreItem' | 'page' | 'filterKey'>>;

export type ListOptions<T> = Source<T> & {
  /**
   * The state slice that keeps the rows between visits. It is a function, as slices are replaced when the
   * session ends or another client is opened. Without it, every visit loads the rows again.
   */
  readonly slice?: () => ListSlice<T>;
  /**
   * Anything else that the rows depend on, such as a filter or the record that they belong to. The list
   * reloads when it changes.
   */
  readonly dependsOn?: () => unknown;
  /**
   * The number of rows in a full page: the next page is requested only after a full one. Without it, the
   * service returns all rows at once. With 1, the list continues until a page has no new rows.
   */
  readonly pageSize?: number;
  /** Reload without a loader over the previous rows, as they can still be used. */
  readonly isQuiet?: boolean;
  /** Identifies a row. Defaults to its `id`. */
  readonly idOf?: (row: T) => unknown;
  /** Filters and sorts the loaded rows. */
  readonly arrange?: (rows: readonly T[]) => readonly T[];
  /** The text to search on the device. Without it, the service searches for the request's `text`. */
  readonly textOf?: (row: T) => string | null | undefined;
};
