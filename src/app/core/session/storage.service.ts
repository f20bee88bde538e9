import { Injectable, inject } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { isNull } from '@core/records/texts';
import { UserModel } from './user.model';
import { KeyValueStore } from './key-value-store';

const STAMP_SUFFIX = '_lastest_update_time';
/** Set while the database still holds what a failed clearing left behind. */
const UNCLEARED_KEY = 'korvanta_uncleared_database';

/** The two stores that outlive a run: cached payloads in the database, the session in the local storage. */
@Injectable({ providedIn: 'root' })
export class StorageService {
  readonly #database = inject(KeyValueStore);
  /** How often each code was asked for or marked stale; a reply that was overtaken is not stored. */
  readonly #turns = new Map<string, number>();

  async set(key: string, value: unknown): Promise<void> {
    void this.#write(key, value);
  }

  async get<T = unknown>(key: string): Promise<T | null> {
    try {
      if (localStorage.getItem(UNCLEARED_KEY)) await this.clear();
      return ((await this.#database.get(key)) as T | undefined) ?? null;
    } catch (error) {
      console.error('The database cannot be read', error);
      return null;
    }
  }

  async clear(key?: string): Promise<void> {
    if (key) return this.#database.remove(key);
    await this.#database.clear();
    localStorage.removeItem(UNCLEARED_KEY);
  }

  /** After a failed clearing nothing is read from the database until a clearing has worked. */
  ignoreDatabase(): void {
    localStorage.setItem(UNCLEARED_KEY, 'true');
  }

  setLatestUpdateTime(code: string, time: number): Promise<void> {
    if (!time) this.#nextTurn(code);
    return this.set(code + STAMP_SUFFIX, time);
  }

  async getLatestUpdateTime(code: string): Promise<number> {
    return Number(await this.get(code + STAMP_SUFFIX)) || 0;
  }

  /** Begins a read of a code. The answer tells later whether no newer read and no change has come since. */
  startLoad(code: string): () => boolean {
    const turn = this.#nextTurn(code);
    return () => this.#turns.get(code) === turn;
  }

  setNativeStorage(key: string, value: unknown): void {
    const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
    localStorage.setItem(key, text);
  }

  getNativeStorage<T = unknown>(key: string): T | null {
    const text = this.#getText(key);
    if (text === null) return null;
    try {
      return JSON.parse(text) as T;
    } catch {
      return text as T;
    }
  }

  clearNativeStorage(key?: string): void {
    if (key) localStorage.removeItem(key);
    else localStorage.clear();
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

  getUserField<K extends keyof UserModel>(name: K): UserModel[K] | null {
    return this.getUser()[name] || null;
  }

  async #write(key: string, value: unknown): Promise<void> {
    try {
      if (localStorage.getItem(UNCLEARED_KEY)) await this.clear();
      await this.#database.set(key, value);
    } catch (error) {
      console.error('The database cannot be written', error);
    }
  }

  #getText(key: string): string | null {
    const text = localStorage.getItem(key);
    return isNull(text) ? null : text;
  }

  #nextTurn(code: string): number {
    const turn = (this.#turns.get(code) ?? 0) + 1;
    this.#turns.set(code, turn);
    return turn;
  }
}
