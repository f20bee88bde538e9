import { inject } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { phoneStore, windowStore } from './phone-store';
import { StorageService } from './storage.service';

const DAY = 24 * 60 * 60 * 1000;
/** Clients train without reception, and may not open the app again for days. Other input is soon out of date. */
const keptFor = (kind: string) => (kind.endsWith('workout') ? 7 * DAY : DAY);
/** The number of drafts kept for each kind. */
const MAX_DRAFTS = 10;

interface Draft<T> {
  readonly kind: string;
  /** The user who created it. */
  readonly by: string;
  /** The account used to sign in; `by` is another one after switching within a family. */
  readonly login: string;
  readonly of: string;
  readonly time: number;
  readonly content: T;
}

/** Fields that are never stored, in any form. A signature is only valid for the answers it was given for. */
const SECRETS = ['password', 'signature'];
const withoutSecret = (name: string, value: unknown): unknown => (SECRETS.includes(name) ? '' : value);

/**
 * Whether a draft is removed when the user signs out: their own, and those from other accounts of their
 * family.
 */
const isRemovedAtSignOut = (storage: StorageService) => {
  const [person, account] = [storage.getUser().person, storage.getSignInAccount()];
  return ({ by, login }: Draft<object>) => by === person || login === account;
};

/** Returns the drafts that stay on the phone when the user signs out. */
export function draftsOfOthers(storage: StorageService): unknown[] | null {
  const drafts = storage.getNativeStorage(AppConstants.DRAFTS_KEY);
  const isRemoved = isRemovedAtSignOut(storage);
  return Array.isArray(drafts) ? drafts.filter((draft: Draft<object>) => !isRemoved(draft)) : null;
}

/**
 * Stores unsaved input on the device, in case the app closes or the session ends. `of` identifies the record
 * being edited. Drafts are only visible to the user who created them, and are deleted after a day (workouts after a
 * week) or on signing out. Without a signed-in user, they are deleted when the window closes. Forms use this through
 * `EditedForm`. Create it in a field initialiser.
 */
export class Drafts<T extends object> {
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);

  constructor(private readonly kind: string) {}

  find(of: string): T | null {
    return this.#all().find((draft) => this.#isAbout(draft, of))?.content ?? null;
  }

  /** Whether signing out loses anything that was entered. Unanswered requests are stored without content. */
  hasAny(): boolean {
    const isRemoved = isRemovedAtSignOut(this.#storage);
    return this.#all().some((draft) => isRemoved(draft) && Object.keys(draft.content).length > 0);
  }

  keep(of: string, content: T): void {
    // Another user may have signed in from a different window, so this draft must not be stored under their
    // name.
    const user = this.#state.globalState.user();
    if (user.id && user.person !== this.#user()) return;
    const others = this.#others(of);
    const dropped = others.filter((draft) => this.#isOwn(draft)).slice(MAX_DRAFTS - 1);
    const login = this.#storage.getSignInAccount();
    const draft = { kind: this.kind, by: this.#user(), login, of, time: now(), content };
    this.#store([draft, ...others.filter((other) => !dropped.includes(other))]);
  }

  drop(of: string): void {
    this.#store(this.#others(of));
  }

  #isOwn = ({ kind, by }: Draft<T>) => kind === this.kind && by === this.#user();
  #isAbout = (draft: Draft<T>, of: string) => this.#isOwn(draft) && draft.of === of;
  #others = (of: string) => this.#all().filter((draft) => !this.#isAbout(draft, of));
  #user = () => this.#storage.getUser().person;
  /** Visitors can't be told apart, so their drafts are only kept until the window closes. */
  #currentStore = () => (this.#storage.getUser().id ? phoneStore : windowStore);

  /** Includes the drafts of all users, so that none are lost when switching to another business. */
  #all(): readonly Draft<T>[] {
    const drafts = this.#storage.getNativeStorage(AppConstants.DRAFTS_KEY, this.#currentStore());
    if (!Array.isArray(drafts)) return [];
    return (drafts as Draft<T>[]).filter(({ kind, time }) => time + keptFor(kind) > now());
  }

  #store(drafts: readonly Draft<T>[]): void {
    const text = JSON.stringify(drafts, withoutSecret);
    if (drafts.length) this.#storage.setNativeStorage(AppConstants.DRAFTS_KEY, text, this.#currentStore());
    else this.#storage.clearNativeStorage(AppConstants.DRAFTS_KEY, this.#currentStore());
  }
}
