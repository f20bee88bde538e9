import { Injectable } from '@angular/core';
import { Drafts } from './drafts';

/**
 * Remembers requests that were sent without getting a response, even if the app closes. `WriteService` then
 * asks the user before sending one again.
 */
@Injectable({ providedIn: 'root' })
export class Unanswered {
  readonly #drafts = new Drafts<object>('unanswered');
  /** Set by events instead of `navigator.onLine`, as some devices always report being offline. */
  #isOffline = false;

  constructor() {
    addEventListener('offline', () => (this.#isOffline = true));
    addEventListener('online', () => (this.#isOffline = false));
  }

  readonly has = (name: string): boolean => this.#drafts.find(name) !== null;
  /**
   * If the phone is offline, the request can't have reached the service, so there is nothing to ask later.
   */
  readonly add = (name: string): void => {
    if (!this.#isOffline) this.#drafts.keep(name, {});
  };
  readonly delete = (name: string): void => this.#drafts.drop(name);
}
