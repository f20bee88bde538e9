import { Injectable, inject } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { isNull } from '@core/records/texts';
import { UserModel } from './user.model';
import { KeyValueStore } from './key-value-store';
import { phoneStore, windowStore } from './phone-store';

const STAMP_SUFFIX = '_lastest_update_time';
/** Set while the database contains data that couldn't be deleted. */
const UNCLEARED_KEY = 'korvanta_uncleared_database';

/** Loaded data that hasn't been written to the database yet. */
interface Pending {
  readonly payload: unknown;
  readonly time: number;
  /** The mark of the stored data that this replaces. */
  readonly before: number;
  /** The session in which the data was loaded. */
  readonly token: string | null;
}

/**
 * Stores data on the device: loaded lists in a database, and the session and settings in the local storage.
 */
@Injectable({ providedIn: 'root' })
export class StorageService {
  readonly #database = inject(KeyValueStore);
  /** How often each code was loaded or marked stale, to recognise responses that are out of date. */
  readonly #loadCounts = new Map<string, number>();
  readonly #pending = new Map<string, Pending>();

  constructor() {
    // Store the data before the page closes the database, or the phone closes the app in the background.
    window.addEventListener('pagehide', () => this.#storeAtOnce(), { capture: true });
    document.addEventListener('visibilitychange', () => document.hidden && this.#storeAtOnce());
  }

  async set(key: string, value: unknown): Promise<void> {
    this.#pending.delete(key);
    void this.#write([key, value]);
  }

  async get<T = unknown>(key: string): Promise<T | null> {
    const pending = this.#pendingFor(key);
    return pending ? (pending.payload as T) : this.#read<T>(key);
  }

  /**
   * Stores loaded data and its time when the device is idle, as storing ten thousand rows takes a phone half
   * a second. `before` is the result of `getMark` from before the load: if another window has changed the
   * list since, its version is kept.
   */
  keep(code: string, payload: unknown, time: number, before: number): void {
    this.#pending.set(code, { payload, time, before, token: this.getToken() });
    whenIdle(() => void this.#storePending());
  }

  async clear(key?: string): Promise<void> {
    if (key) this.#pending.delete(key);
    else this.#pending.clear();
    if (key) return this.#database.remove(key);
    await this.#database.clear();
    phoneStore.remove(UNCLEARED_KEY);
  }

  /** Call this if clearing the database has failed: nothing is read from it until clearing works. */
  ignoreDatabase(): void {
    phoneStore.set(UNCLEARED_KEY, 'true');
  }

  /** A time of 0 marks the data as stale. */
  async setLatestUpdateTime(code: string, time: number): Promise<void> {
    if (!time) this.#nextLoad(code);
    const pending = this.#pendingFor(code);
    if (pending) void this.set(code, pending.payload);
    // A different number each time, so that other windows notice the change.
    void this.#write([code + STAMP_SUFFIX, time || -Math.random()]);
  }

  async getLatestUpdateTime(code: string): Promise<number> {
    return Math.max(0, await this.getMark(code));
  }

  /**
   * Returns a number that identifies the stored version of the data: its time, or a negative number if it is
   * stale.
   */
  async getMark(code: string): Promise<number> {
    const pending = this.#pendingFor(code);
    const stored = Number(await this.#read(code + STAMP_SUFFIX)) || 0;
    if (!pending) return stored;
    if (stored === pending.before) return pending.time;
    if (this.#pending.get(code) === pending) this.#pending.delete(code);
    return stored;
  }

  /**
   * Call this when a load starts. The returned function tells whether its result is still current, i.e. no
   * newer load or change has happened.
   */
  startLoad(code: string): () => boolean {
    const count = this.#nextLoad(code);
    return () => this.#loadCounts.get(code) === count;
  }

  setNativeStorage(key: string, value: unknown, store = phoneStore): void {
    const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
    store.set(key, text);
  }

  getNativeStorage<T = unknown>(key: string, store = phoneStore): T | null {
    const text = this.#getText(key, store);
    if (text === null) return null;
    try {
      return JSON.parse(text) as T;
    } catch {
      return text as T;
    }
  }

  clearNativeStorage(key?: string, store = phoneStore): void {
    if (key) return store.remove(key);
    phoneStore.clear();
    windowStore.clear();
  }

  setToken(token: string): void {
    this.setNativeStorage(AppConstants.TOKEN_KEY, token);
  }

  /** Returned as text, as a token of digits must not become a number. */
  getToken(): string | null {
    return this.#getText(AppConstants.TOKEN_KEY);
  }

  setModule(module: string): void {
    this.setNativeStorage(AppConstants.MODULE_KEY, module);
  }

  getModule(): string | null {
    return this.#getText(AppConstants.MODULE_KEY);
  }

  getDeviceId(): string | null {
    return this.#getText(AppConstants.DEVICE_UNIQUE_ID);
  }

  setUser(user: UserModel): void {
    this.setNativeStorage(AppConstants.USER_LOGINED_KEY, user);
  }

  getUser(): UserModel {
    return new UserModel(this.getNativeStorage<object>(AppConstants.USER_LOGINED_KEY) ?? {});
  }

  setUserIntercom(email: string): void {
    this.setNativeStorage(AppConstants.USER_INTERCOM_KEY, email);
  }

  getUserIntercom(): string | null {
    return this.getNativeStorage(AppConstants.USER_INTERCOM_KEY);
  }

  setIntercomHashSaved(saved: boolean): void {
    this.setNativeStorage(AppConstants.INTERCOM_HASH_SAVED_KEY, saved);
  }

  getIntercomHashSaved(): boolean | null {
    return this.getNativeStorage(AppConstants.INTERCOM_HASH_SAVED_KEY);
  }

  isClientApp(): boolean {
    return this.getModule() === UserModel.CLIENT_MODULE;
  }

  /** The account used to sign in. The current one differs after switching within a family. */
  getSignInAccount(): string {
    return this.#getText(AppConstants.SIGN_IN_ACCOUNT_KEY) ?? this.getUser().person;
  }

  getUserField<K extends keyof UserModel>(name: K): UserModel[K] | null {
    return this.getUser()[name] || null;
  }

  /** Ignores data of another session, as another window may have signed out or signed in again. */
  #pendingFor(code: string): Pending | undefined {
    const pending = this.#pending.get(code);
    return pending?.token === this.getToken() ? pending : undefined;
  }

  async #storePending(): Promise<void> {
    for (const [code, pending] of this.#pending) {
      await this.getMark(code);
      // It may have been replaced in the meantime.
      if (this.#pendingFor(code) === pending) this.#store(code, pending);
    }
  }

  /** Stores everything without checking the database first, as the page is closing. */
  #storeAtOnce(): void {
    for (const code of this.#pending.keys()) {
      const pending = this.#pendingFor(code);
      if (pending) this.#store(code, pending);
    }
  }

  #store(code: string, { payload, time }: Pending): void {
    this.#pending.delete(code);
    // Write both together, so that older data never gets the newer time.
    void this.#write([code, payload], [code + STAMP_SUFFIX, time]);
  }

  async #read<T>(key: string): Promise<T | null> {
    try {
      if (phoneStore.get(UNCLEARED_KEY)) await this.clear();
      return ((await this.#database.get(key)) as T | undefined) ?? null;
    } catch (error) {
      console.error('The database cannot be read', error);
      return null;
    }
  }

  async #write(...entries: [string, unknown][]): Promise<void> {
    try {
      if (phoneStore.get(UNCLEARED_KEY)) await this.clear();
      await this.#database.setTogether(entries);
    } catch (error) {
      console.error('The database cannot be written', error);
    }
  }

  #getText(key: string, store = phoneStore): string | null {
    const text = store.get(key);
    return isNull(text) ? null : text;
  }

  #nextLoad(code: string): number {
    const count = (this.#loadCounts.get(code) ?? 0) + 1;
    this.#loadCounts.set(code, count);
    return count;
  }
}

/** Some browsers don't support `requestIdleCallback`. */
function whenIdle(act: () => void): void {
  if ('requestIdleCallback' in window) requestIdleCallback(act, { timeout: 5000 });
  else setTimeout(act, 1000);
}
