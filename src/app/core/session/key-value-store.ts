import { Injectable } from '@angular/core';
import { type UseStore, clear, del, get, promisifyRequest, set, setMany } from 'idb-keyval';

const DATABASE = '__korvantadb';
const ENTRIES = 'entries';
/** The longest wait for an answer. What is stored here can be had from the service too. */
const LONGEST_WAIT = 1500;

/**
 * The database that outlives a run of the app. Operations take effect in the order in which they are issued. A page that
 * the browser keeps for the way back can hold the database up for the next one, which then gets no answer at all: no
 * operation waits for that, and no page takes a part of the database along.
 */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  #database?: Promise<IDBDatabase>;
  /** One operation has waited in vain: until there is an answer again, the next ones don't wait. */
  #isSilent = false;

  constructor() {
    // The next operation opens it again, also on a page that was kept and is back.
    window.addEventListener('pagehide', () => {
      this.#database?.then(
        (database) => database.close(),
        () => undefined,
      );
      this.#database = undefined;
    });
  }

  get(key: string): Promise<unknown> {
    return this.#answer(get(key, this.#store));
  }

  set(key: string, value: unknown): Promise<void> {
    return this.#answer(set(key, value, this.#store));
  }

  /** Stores all of them or none, also when the page is left meanwhile. */
  setTogether(entries: [string, unknown][]): Promise<void> {
    return this.#answer(setMany(entries, this.#store));
  }

  remove(key: string): Promise<void> {
    return this.#answer(del(key, this.#store));
  }

  clear(): Promise<void> {
    return this.#answer(clear(this.#store));
  }

  readonly #store: UseStore = async (mode, act) => {
    this.#database ??= this.#open();
    const transaction = (await this.#database).transaction(ENTRIES, mode);
    const result = act(transaction.objectStore(ENTRIES));
    // It ends without another word from this page, which may be left at any moment.
    transaction.commit();
    return result;
  };

  async #open(): Promise<IDBDatabase> {
    try {
      const request = indexedDB.open(DATABASE);
      request.onupgradeneeded = () => request.result.createObjectStore(ENTRIES);
      const database = await promisifyRequest(request);
      database.onclose = () => (this.#database = undefined);
      return database;
    } catch (error) {
      this.#database = undefined;
      throw error;
    }
  }

  async #answer<T>(operation: Promise<T>): Promise<T> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const silence = new Promise<never>((_, fail) => {
      const giveUp = (): void => {
        this.#isSilent = true;
        fail(new Error('The database gives no answer'));
      };
      timer = setTimeout(giveUp, this.#isSilent ? 0 : LONGEST_WAIT);
    });
    const answered = operation.finally(() => {
      clearTimeout(timer);
      this.#isSilent = false;
    });
    return Promise.race([answered, silence]);
  }
}
