import { inject } from '@angular/core';
import { now } from '@core/records/clock';
import { StorageService } from './storage.service';

const KEPT_FOR = 24 * 60 * 60 * 1000;
const MOST = 5;

interface Draft<T> {
  readonly of: string;
  readonly time: number;
  readonly content: T;
}

/**
 * What was entered but not saved, so that it outlives a phone that locks, rings or runs out of memory. `of` names the record
 * that it is about. It is gone after a day, and with the session. Make it in a field.
 */
export class Drafts<T extends object> {
  readonly #storage = inject(StorageService);

  constructor(private readonly key: string) {}

  find(of: string): T | null {
    return this.#all().find((draft) => draft.of === of)?.content ?? null;
  }

  keep(of: string, content: T): void {
    this.#store([{ of, time: now(), content }, ...this.#others(of)].slice(0, MOST));
  }

  drop(of: string): void {
    this.#store(this.#others(of));
  }

  #others = (of: string) => this.#all().filter((draft) => draft.of !== of);

  #all(): readonly Draft<T>[] {
    const drafts = this.#storage.getNativeStorage<readonly Draft<T>[]>(this.key);
    return Array.isArray(drafts) ? (drafts as Draft<T>[]).filter(({ time }) => time + KEPT_FOR > now()) : [];
  }

  #store(drafts: readonly Draft<T>[]): void {
    if (drafts.length) this.#storage.setNativeStorage(this.key, drafts);
    else this.#storage.clearNativeStorage(this.key);
  }
}
