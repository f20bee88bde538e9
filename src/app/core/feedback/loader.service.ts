import { Injectable, inject } from '@angular/core';
import { EmptyError } from 'rxjs';
import { RefusedRead } from '@core/data/read-reply';
import { now } from '@core/records/clock';
import type { WorkMark } from '@core/state/global.state';
import { StateService } from '@core/state/state.service';

/** The full-screen loader. It shows as long as any work runs under it. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  readonly #state = inject(StateService);
  readonly #shown: (() => void)[] = [];

  show(): void {
    this.#shown.push(this.#state.globalState.begin());
  }

  /** Ends what `show` has begun, and nothing else. */
  hide(): void {
    this.#shown.pop()?.();
  }

  /** Shows the loader until the work has ended, whatever comes of it. */
  async during<T>(work: () => Promise<T>, mark?: WorkMark): Promise<T> {
    const end = this.#state.globalState.begin(mark);
    try {
      return await work();
    } finally {
      end();
    }
  }

  /**
   * For what is then shown or asked over the page: what waits for it goes no further once the user has left the page. When
   * the service won't tell, mostly as it is gone, the lists in sight load again.
   */
  async duringVisit<T>(work: () => Promise<T>): Promise<T> {
    const page = location.pathname;
    const result = await this.during(work).catch((error: unknown) => {
      if (error instanceof RefusedRead) this.#state.globalState.lastestRefusalTime.set(now());
      throw error;
    });
    if (location.pathname !== page) throw new EmptyError();
    return result;
  }
}
