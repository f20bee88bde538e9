import { Injectable } from '@angular/core';
import { clear, createStore, del, get, set } from 'idb-keyval';

/** The database that outlives a run of the app. Operations take effect in the order in which they are issued. */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  readonly #store = createStore('__korvantadb', 'entries');

  get(key: string): Promise<unknown> {
    return get(key, this.#store);
  }

  set(key: string, value: unknown): Promise<void> {
    return set(key, value, this.#store);
  }

  remove(key: string): Promise<void> {
    return del(key, this.#store);
  }

  clear(): Promise<void> {
    return clear(this.#store);
  }
}
