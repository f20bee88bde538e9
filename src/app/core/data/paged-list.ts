import { type Observable, type Subscription, isObservable } from 'rxjs';
import type { ListState } from '@core/state/slice';
import { now } from '@core/records/clock';

/** Which rows a load asks for: by number of the page from 1, or by the number of rows before it. */
export interface PageRequest {
  readonly page: number;
  readonly offset: number;
}

/**
 * A list that the service sends page by page into a slice. The position moves on only after a reply, a newer load cancels
 * an older one, and every promise resolves, so that indicators always end.
 */
export class PagedList<T> {
  #running?: { subscription?: Subscription; end: () => void };

  /** `slice` is asked each time, since a session end or another client replaces the slices. */
  constructor(
    private readonly slice: () => ListState<T>,
    private readonly load: (request: PageRequest) => Observable<readonly T[]> | Promise<readonly T[]>,
  ) {}

  /** Loads the first page anew. What is shown stays until it has arrived. */
  reload(): Promise<void> {
    return this.#run(1, 0, () => []);
  }

  /** Loads the page after the last one, if there may be one. */
  async more(): Promise<void> {
    const slice = this.slice();
    if (!slice.isMoreItem() || this.#running) return;
    await this.#run(slice.page() + 1, slice.items().length, () => slice.items());
  }

  cancel(): void {
    this.#running?.subscription?.unsubscribe();
    this.#running?.end();
    this.#running = undefined;
  }

  #run(page: number, offset: number, before: () => readonly T[]): Promise<void> {
    this.cancel();
    const slice = this.slice();
    slice.hasFailed.set(false);
    return new Promise((end) => {
      const run: { subscription?: Subscription; end: () => void } = { end };
      this.#running = run;
      const finish = () => {
        if (this.#running === run) this.#running = undefined;
        end();
      };
      const fail = () => {
        if (this.#running === run) slice.hasFailed.set(true);
        finish();
      };
      const show = (rows: readonly T[]) => {
        if (this.#running !== run) return;
        const items = [...before(), ...rows];
        slice.items.set(items);
        slice.page.set(page);
        slice.offset.set(items.length);
        slice.isNoItem.set(items.length === 0);
        slice.isMoreItem.set(rows.length >= slice.pageSize());
        slice.isInit.set(true);
        slice.lastestUpdateTime.set(now());
      };
      const result = this.load({ page, offset });
      if (isObservable(result))
        run.subscription = result.subscribe({ next: show, error: fail, complete: finish });
      else result.then(show).then(finish, fail);
    });
  }
}
