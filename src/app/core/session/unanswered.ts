import { Injectable } from '@angular/core';
import { Drafts } from './drafts';

/**
 * What is on its way or was never answered, as its write names it. The phone may end the app meanwhile: who goes on after that is
 * asked before it is sent a second time.
 */
@Injectable({ providedIn: 'root' })
export class Unanswered {
  readonly #drafts = new Drafts<object>('unanswered');

  readonly has = (name: string): boolean => this.#drafts.find(name) !== null;
  readonly add = (name: string): void => this.#drafts.keep(name, {});
  readonly delete = (name: string): void => this.#drafts.drop(name);
}
