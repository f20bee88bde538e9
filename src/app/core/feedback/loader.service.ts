import { Injectable, inject } from '@angular/core';
import { EmptyError } from 'rxjs';
import { RefusedRead } from '@core/data/read-reply';
import { now } from '@core/records/clock';
import type { WorkMark } from '@core/state/global.state';
import { StateService } from '@core/state/state.service';

/**
 * The full-screen loader. Use `during` for work that the user has to wait for; the loader shows until all
 * such work has finished.
 */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  readonly #state = inject(StateService);
  readonly #shown: (() => void)[] = [];

  show(): void {
    this.#shown.push(this.#state.globalState.begin());
  }

  /** Ends the latest `show`, but no other work. */
  hide(): void {
    this.#shown.pop()?.();
  }

  /** Shows the loader until the work has finished or failed. */
  async during<T>(work: () => Promise<T>, mark?: WorkMark): Promise<T> {
    const end = this.#state.globalState.begin(mark);
    try {
      return await work();
    } finally {
      end();
    }
  }

  /**
   * Like `during`, for loading data before a modal or question opens. Rejects if the user has left the page,
   * so that nothing opens over another page. If the service refuses the data, usually because it was deleted,
   * the visible lists reload.
   */
  async duringVisit<T>(work: () => Promise<T>): Promise<T> {
    const page = location.pathname;
    const result = await this.during(work).catch((error: unknown) => {
      if (error instanceof RefusedRead) this.#state.globalState.latestRefusalTime.set(now());
      throw error;
    });
    if (location.pathname !== page) throw new EmptyError();
    return result;
  }
}
