import { Injectable } from '@angular/core';
import { type UseStore, clear, del, get, promisifyRequest, set, setMany } from 'idb-keyval';
import { AppConstants } from '@core/constants/app.constants';
import { phoneStore } from './phone-store';

const nameOf = (number: number): string => `__korvantadb${number || ''}`;
const ENTRIES = 'entries';
/**
 * The longest wait for a response, in milliseconds. All stored data can be loaded from the service instead.
 */
const LONGEST_WAIT = 1500;
/** After this time, in milliseconds, the database counts as locked. */
const LOCKED = 5000;

/**
 * A database for data that is kept when the app closes. Operations run in the order in which they are called.
 * If the browser keeps a previous page in memory, that page can block the database for the next one, so no
 * operation waits long, and pages close the database when they are left.
 */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  #database?: Promise<IDBDatabase>;
  /** An operation has timed out, so the next ones don't wait until the database responds again. */
  #hasTimedOut = false;
  #isReplaced = false;

  constructor() {
    // The next operation opens the database again, even if the user returns to a page kept in memory.
    window.addEventListener('pagehide', () => {
      this.#database?.then(
        (database) => database.close(),
        () => undefined,
      );
      this.#database = undefined;
    });
  }

  get(key: string): Promise<unknown> {
    return this.#withTimeout(get(key, this.#store));
  }

  set(key: string, value: unknown): Promise<void> {
    return this.#withTimeout(set(key, value, this.#store));
  }

  /** Stores all entries or none, even if the page closes during the operation. */
  setTogether(entries: [string, unknown][]): Promise<void> {
    return this.#withTimeout(setMany(entries, this.#store));
  }

  remove(key: string): Promise<void> {
    return this.#withTimeout(del(key, this.#store));
  }

  clear(): Promise<void> {
    return this.#withTimeout(clear(this.#store));
  }

  readonly #store: UseStore = async (mode, act) => {
    this.#database ??= this.#open();
    const transaction = (await this.#database).transaction(ENTRIES, mode);
    const result = act(transaction.objectStore(ENTRIES));
    // Lets the transaction finish even if the page closes now.
    transaction.commit();
    return result;
  };

  async #open(): Promise<IDBDatabase> {
    try {
      const number = Number(phoneStore.get(AppConstants.DATABASE_KEY)) || 0;
      const database = (await openDatabase(number)) ?? (await this.#replaceDatabase(number + 1));
      const forget = () => (this.#database = undefined);
      database.onclose = forget;
      database.onversionchange = () => {
        database.close();
        forget();
      };
      return database;
    } catch (error) {
      this.#database = undefined;
      throw error;
    }
  }

  /**
   * WebKit locks a database permanently if the page closes while creating it. This replaces it with another
   * one, which is also used from then on.
   */
  async #replaceDatabase(number: number): Promise<IDBDatabase> {
    const database = this.#isReplaced ? null : await openDatabase(number);
    this.#isReplaced = true;
    if (!database) throw new Error('The database cannot be opened');
    phoneStore.set(AppConstants.DATABASE_KEY, `${number}`);
    return database;
  }

  async #withTimeout<T>(operation: Promise<T>): Promise<T> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const timeout = new Promise<never>((_, fail) => {
      const giveUp = (): void => {
        this.#hasTimedOut = true;
        fail(new Error("The database doesn't respond"));
      };
      timer = setTimeout(giveUp, this.#hasTimedOut ? 0 : LONGEST_WAIT);
    });
    const answered = operation.finally(() => {
      clearTimeout(timer);
      this.#hasTimedOut = false;
    });
    return Promise.race([answered, timeout]);
  }
}

/** Returns null if the database is locked. Deletes earlier databases as soon as they can be opened again. */
async function openDatabase(number: number): Promise<IDBDatabase | null> {
  const request = indexedDB.open(nameOf(number));
  request.onupgradeneeded = () => request.result.createObjectStore(ENTRIES);
  const opening = promisifyRequest(request);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<null>((done) => (timer = setTimeout(() => done(null), LOCKED)));
  const database = await Promise.race([opening, timeout]).finally(() => clearTimeout(timer));
  if (!database) void opening.then((late) => late.close());
  else for (let former = 0; former < number; former++) indexedDB.deleteDatabase(nameOf(former));
  return database;
}
