import { Injectable, inject } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { isNull } from '@core/records/texts';
import { UserModel } from './user.model';
import { KeyValueStore } from './key-value-store';
import { phoneStore, windowStore } from './phone-store';

const STAMP_SUFFIX = '_lastest_update_time';
/** Set while the database still holds what a failed clearing left behind. */
const UNCLEARED_KEY = 'korvanta_uncleared_database';

/** What a read has brought, until the phone has time to store it. */
interface Waiting {
  readonly payload: unknown;
  readonly time: number;
  /** The mark of the stored payload that it replaces. */
  readonly before: number;
  /** The session that it belongs to. */
  readonly token: string | null;
}

/** The two stores that outlive a run: cached payloads in the database, the session in the local storage. */
@Injectable({ providedIn: 'root' })
export class StorageService {
  readonly #database = inject(KeyValueStore);
  /** How often each code was asked for or marked stale; a reply that was overtaken is not stored. */
  readonly #turns = new Map<string, number>();
  readonly #waiting = new Map<string, Waiting>();

  constructor() {
    // Before the database closes with the page. The phone may also end an app that is out of sight.
    window.addEventListener('pagehide', () => this.#storeAtOnce(), { capture: true });
    document.addEventListener('visibilitychange', () => document.hidden && this.#storeAtOnce());
  }

  async set(key: string, value: unknown): Promise<void> {
    this.#waiting.delete(key);
    void this.#write([key, value]);
  }

  async get<T = unknown>(key: string): Promise<T | null> {
    const waiting = this.#waitingOf(key);
    return waiting ? (waiting.payload as T) : this.#read<T>(key);
  }

  /**
   * Keeps what a read has brought, with the time of it. Copying ten thousand rows into the database takes a phone half a
   * second, so it is done when nothing else is to do. `before` is the mark (`getMark`) that the read has found: when
   * another window has changed the list since, that one stays.
   */
  keep(code: string, payload: unknown, time: number, before: number): void {
    this.#waiting.set(code, { payload, time, before, token: this.getToken() });
    whenIdle(() => void this.#storeWaiting());
  }

  async clear(key?: string): Promise<void> {
    if (key) this.#waiting.delete(key);
    else this.#waiting.clear();
    if (key) return this.#database.remove(key);
    await this.#database.clear();
    phoneStore.remove(UNCLEARED_KEY);
  }

  /** After a failed clearing nothing is read from the database until a clearing has worked. */
  ignoreDatabase(): void {
    phoneStore.set(UNCLEARED_KEY, 'true');
  }

  /** With 0 what the phone keeps is stale. */
  async setLatestUpdateTime(code: string, time: number): Promise<void> {
    if (!time) this.#nextTurn(code);
    const waiting = this.#waitingOf(code);
    if (waiting) void this.set(code, waiting.payload);
    // Each time another number, by which other windows notice it.
    void this.#write([code + STAMP_SUFFIX, time || -Math.random()]);
  }

  async getLatestUpdateTime(code: string): Promise<number> {
    return Math.max(0, await this.getMark(code));
  }

  /** Tells the payload that the phone keeps from all others: its time, or a number below 0 once it is stale. */
  async getMark(code: string): Promise<number> {
    const waiting = this.#waitingOf(code);
    const stored = Number(await this.#read(code + STAMP_SUFFIX)) || 0;
    if (!waiting) return stored;
    if (stored === waiting.before) return waiting.time;
    if (this.#waiting.get(code) === waiting) this.#waiting.delete(code);
    return stored;
  }

  /** Begins a read of a code. The answer tells later whether no newer read and no change has come since. */
  startLoad(code: string): () => boolean {
    const turn = this.#nextTurn(code);
    return () => this.#turns.get(code) === turn;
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

  /** Read as text: a token of digits must not come back as a number. */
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

  /** Another window may have ended the session, or begun the next one. */
  #waitingOf(code: string): Waiting | undefined {
    const waiting = this.#waiting.get(code);
    return waiting?.token === this.getToken() ? waiting : undefined;
  }

  async #storeWaiting(): Promise<void> {
    for (const [code, waiting] of this.#waiting) {
      await this.getMark(code);
      // Unless it was replaced meanwhile.
      if (this.#waitingOf(code) === waiting) this.#store(code, waiting);
    }
  }

  /** There is no time left to ask the database anything. */
  #storeAtOnce(): void {
    for (const code of this.#waiting.keys()) {
      const waiting = this.#waitingOf(code);
      if (waiting) this.#store(code, waiting);
    }
  }

  #store(code: string, { payload, time }: Waiting): void {
    this.#waiting.delete(code);
    // An older payload must never pass for this one.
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

  #nextTurn(code: string): number {
    const turn = (this.#turns.get(code) ?? 0) + 1;
    this.#turns.set(code, turn);
    return turn;
  }
}

/** Some browsers can't tell when they have time. */
function whenIdle(act: () => void): void {
  if ('requestIdleCallback' in window) requestIdleCallback(act, { timeout: 5000 });
  else setTimeout(act, 1000);
}
