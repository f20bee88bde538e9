import { Injectable } from '@angular/core';
import { Drafts } from './drafts';

/**
 * What is on its way or was never answered, as its write names it. The phone may end the app meanwhile: who goes on after that is
 * asked before it is sent a second time.
 */
@Injectable({ providedIn: 'root' })
export class Unanswered {
  readonly #drafts = new Drafts<object>('unanswered');
  /** Goes by what the phone tells of a change: some that are connected always call themselves offline. */
  #isOffline = false;

  constructor() {
    addEventListener('offline', () => (this.#isOffline = true));
    addEventListener('online', () => (this.#isOffline = false));
  }

  readonly has = (name: string): boolean => this.#drafts.find(name) !== null;
  /** Nothing leaves a phone without a network, so that there is nothing to ask about later. */
  readonly add = (name: string): void => {
    if (!this.#isOffline) this.#drafts.keep(name, {});
  };
  readonly delete = (name: string): void => this.#drafts.drop(name);
}
