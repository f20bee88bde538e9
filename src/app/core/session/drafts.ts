import { inject } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { now } from '@core/records/clock';
import { StorageService } from './storage.service';

const KEPT_FOR = 24 * 60 * 60 * 1000;
const MOST = 10;

interface Draft<T> {
  readonly kind: string;
  /** Whose it is. */
  readonly by: string;
  readonly of: string;
  readonly time: number;
  readonly content: T;
  /** The record as it was when the work on it began; none of a new one. */
  readonly begun?: T;
}

/**
 * What was entered but not saved, so that it outlives a phone that locks, rings or runs out of memory, and a session that the
 * service ends. `of` names the record that it is about. It is gone after a day, and once somebody signs out; nobody else gets
 * to see it. Make it in a field.
 */
export class Drafts<T extends object> {
  readonly #storage = inject(StorageService);

  constructor(private readonly kind: string) {}

  find(of: string): T | null {
    return this.#find(of)?.content ?? null;
  }

  /** What the draft was begun from: others may have changed the record since then. */
  findBegun(of: string): T | null {
    return this.#find(of)?.begun ?? null;
  }

  keep(of: string, content: T, begun?: T): void {
    const draft = { kind: this.kind, by: this.#user(), of, time: now(), content, begun };
    this.#store([draft, ...this.#others(of)].slice(0, MOST));
  }

  drop(of: string): void {
    this.#store(this.#others(of));
  }

  #find = (of: string) => this.#all().find((draft) => this.#isAbout(draft, of));
  #isAbout = (draft: Draft<T>, of: string) => draft.kind === this.kind && draft.of === of;
  #others = (of: string) => this.#all().filter((draft) => !this.#isAbout(draft, of));
  #user = () => `${this.#storage.getModule()}/${this.#storage.getUser().id}`;

  #all(): readonly Draft<T>[] {
    const drafts = this.#storage.getNativeStorage<readonly Draft<T>[]>(AppConstants.DRAFTS_KEY);
    if (!Array.isArray(drafts)) return [];
    const user = this.#user();
    return (drafts as Draft<T>[]).filter(({ by, time }) => by === user && time + KEPT_FOR > now());
  }

  #store(drafts: readonly Draft<T>[]): void {
    if (drafts.length) this.#storage.setNativeStorage(AppConstants.DRAFTS_KEY, drafts);
    else this.#storage.clearNativeStorage(AppConstants.DRAFTS_KEY);
  }
}
