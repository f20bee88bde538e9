import { Injectable, inject } from '@angular/core';
import { AlertService } from './alert.service';

/** What an awaited question fails with when the answer isn't yes. The flow that awaits it just stops. */
export const ANSWERED_NO = Symbol('answered no');

@Injectable({ providedIn: 'root' })
export class ConfirmService {
  readonly #alert = inject(AlertService);

  /** Completes when the user says yes. Callers place the guarded action after awaiting it. */
  async show(message = 'Are you sure you want to do this?', header = 'Confirmation'): Promise<void> {
    if ((await this.#alert.ask({ message, header })) !== 'yes') throw ANSWERED_NO;
  }
}
