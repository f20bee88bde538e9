import { Injectable, inject } from '@angular/core';
import { AlertService } from './alert.service';

/**
 * The rejection of `show` if the user doesn't answer "yes". It stops the calling code, and the error handler
 * ignores it.
 */
export const ANSWERED_NO = Symbol('answered no');

@Injectable({ providedIn: 'root' })
export class ConfirmService {
  readonly #alert = inject(AlertService);

  /**
   * Asks a question and resolves if the answer is "yes". Await it before the action that needs confirming.
   */
  async show(message = 'Are you sure you want to do this?', header = 'Confirmation'): Promise<void> {
    if ((await this.#alert.ask({ message, header })) !== 'yes') throw ANSWERED_NO;
  }
}
