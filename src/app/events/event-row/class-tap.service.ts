import { Injectable, inject } from '@angular/core';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { EventModel } from '../event.model';
import type { EventDisplay } from './event-display';

/** What a client's tap on an event leads to. */
@Injectable({ providedIn: 'root' })
export class ClassTapService {
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);

  open(event: EventModel, eventDisplay: EventDisplay): void {
    this.#navParams.state = { event, eventDisplay };
    void this.#nav.navigateForward('/event-info');
  }
}
