import { Injectable, inject } from '@angular/core';
import { StateService } from '@core/state/state.service';

/** The full-screen loader, for services. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  readonly #state = inject(StateService);

  show(): void {
    this.#state.globalState.isLoadingScreen.set(true);
  }

  hide(): void {
    this.#state.globalState.isLoadingScreen.set(false);
  }
}
