import { Injectable, inject } from '@angular/core';
import { StateService } from '@core/state/state.service';

/** The full-screen loader. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  readonly #state = inject(StateService);

  show(): void {
    this.#state.globalState.isLoadingScreen.set(true);
  }

  hide(): void {
    this.#state.globalState.isLoadingScreen.set(false);
  }

  /** Shows the loader until the work has ended, whatever comes of it. */
  async during<T>(work: () => Promise<T>): Promise<T> {
    // A session end replaces the state, and with it the loader that was shown for the session.
    const { isLoadingScreen } = this.#state.globalState;
    isLoadingScreen.set(true);
    try {
      return await work();
    } finally {
      isLoadingScreen.set(false);
    }
  }
}
