import { Injectable } from '@angular/core';
import { type UseStore, clear, del, get, promisifyRequest, set, setMany } from 'idb-keyval';
import { AppConstants } from '@core/constants/app.constants';
import { phoneStore } from './phone-store';

const nameOf = (number: number): string => `__korvantadb${number || ''}`;
const ENTRIES = 'entries';
/** The longest wait for an answer. What is stored here can be had from the service too. */
const LONGEST_WAIT = 1500;
/** No phone takes that long to open it. */
const LOCKED = 5000;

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
  #hasMoved = false;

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
      const number = Number(phoneStore.get(AppConstants.DATABASE_KEY)) || 0;
      const database = (await openOne(number)) ?? (await this.#moveOn(number + 1));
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
   * WebKit locks a database for good when the page is left that is just making it. Another one takes its place, in later runs
   * too.
   */
  async #moveOn(number: number): Promise<IDBDatabase> {
    const database = this.#hasMoved ? null : await openOne(number);
    this.#hasMoved = true;
    if (!database) throw new Error('The database cannot be opened');
    phoneStore.set(AppConstants.DATABASE_KEY, `${number}`);
    return database;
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

/** Nothing when it is locked. What the former ones hold goes as soon as they can be opened again. */
async function openOne(number: number): Promise<IDBDatabase | null> {
  const request = indexedDB.open(nameOf(number));
  request.onupgradeneeded = () => request.result.createObjectStore(ENTRIES);
  const opening = promisifyRequest(request);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<null>((done) => (timer = setTimeout(() => done(null), LOCKED)));
  const database = await Promise.race([opening, silence]).finally(() => clearTimeout(timer));
  if (!database) void opening.then((late) => late.close());
  else for (let former = 0; former < number; former++) indexedDB.deleteDatabase(nameOf(former));
  return database;
}
