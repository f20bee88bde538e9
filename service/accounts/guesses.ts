import { setTimeout as pause } from 'node:timers/promises';
import { UserConstants } from '../../src/app/core/constants/user.constants.ts';
import type { Service } from '../core/context.ts';
import { digest } from '../core/passwords.ts';
import { fieldsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';

const HOUR = 3_600_000;
/** The extra delay per wrong guess beyond the free ones, and the longest delay, in ms. */
const [STEP, MAX_DELAY] = [100, 10_000];
/** Limits the memory used if an attacker sends a different name each time. */
const MAX_KEYS = 10_000;

interface Counter {
  readonly misses: number;
  /** When `misses` was last updated. */
  readonly at: number;
  /** When the next guess may start. */
  readonly next: number;
}

/**
 * Slows down guessing. A number of wrong guesses per hour is free, then each one waits longer than the last. Nobody is
 * locked out: correct guesses still work after the delay, and each key is delayed separately.
 */
export class Guesses {
  readonly #free: number;
  readonly #now: () => number;
  readonly #wait: (ms: number) => Promise<unknown>;
  readonly #counters = new Map<string, Counter>();

  constructor(
    free: number,
    now: () => number,
    wait: (ms: number) => Promise<unknown> = (ms) => pause(ms, undefined, { ref: false }),
  ) {
    this.#free = free;
    this.#now = now;
    this.#wait = wait;
  }

  /** Waits until the next guess is allowed. Resolves to false if too many others are already waiting. */
  async waitForTurn(key: string): Promise<boolean> {
    const counter = this.#counters.get(key);
    if (!counter) return true;
    const excess = this.#missesOf(counter) - this.#free;
    if (excess < 0) return true;
    const now = this.#now();
    const start = Math.max(now, counter.next);
    if (start - now > MAX_DELAY) return false;
    this.#counters.set(key, {
      ...counter,
      next: start + Math.min(MAX_DELAY, (Math.floor(excess) + 1) * STEP),
    });
    if (start > now) await this.#wait(start - now);
    return true;
  }

  addMiss(key: string): void {
    const counter = this.#counters.get(key);
    const misses = counter ? this.#missesOf(counter) : 0;
    // Adding the entry again moves it to the end, so that the first one is always the oldest.
    this.#counters.delete(key);
    this.#counters.set(key, { misses: misses + 1, at: this.#now(), next: counter?.next ?? 0 });
    const [oldest] = this.#counters.keys();
    if (this.#counters.size > MAX_KEYS && oldest !== undefined) this.#counters.delete(oldest);
  }

  /** Free guesses become available again over an hour. */
  #missesOf({ misses, at }: Counter): number {
    return Math.max(0, misses - ((this.#now() - at) / HOUR) * this.#free);
  }
}

interface Limit {
  readonly guesses: Guesses;
  readonly key: string;
  /** Set if several accounts have this email address, each with its own password. */
  readonly person?: string;
}

const TOO_MANY = 'Too many attempts. Please wait a moment and try again.';

/** Requests that contain the id of a remembered device. */
const DEVICE_REQUESTS: readonly string[] = [
  UserConstants.REMEMBER_USERS_REQUEST,
  UserConstants.REMEMBERME_RESTORE_REQUEST,
];
/** Requests that anyone can send and that store something. */
const PUBLIC_REQUESTS: readonly string[] = [
  UserConstants.REGISTER_REQUEST,
  UserConstants.RESET_PASSWORD_REQUEST,
  UserConstants.SIGNUP_CLIENT_REQUEST,
];
/** Clients can only buy with a promo code that they have entered here. */
const PROMO_CODE_REQUEST = 'client_check_store_promocode';
/** Requests that contain the current password. */
const PASSWORD_REQUESTS: readonly string[] = [
  UserConstants.UPDATE_USER_PROFILE_REQUEST,
  UserConstants.UPDATE_CLIENT_PERSONAL_SETTINGS_REQUEST,
];

/**
 * Delays requests that could be used to guess passwords, device ids or promo codes, or to fill the storage. `source` is
 * the IP address of the request, or the one named by the proxy.
 */
export function guessGuard(service: Service, wait?: (ms: number) => Promise<unknown>) {
  const guessesPerHour = (free: number) => new Guesses(free, () => service.now().getTime(), wait);
  const oneAccount = guessesPerHour(10);
  // Limits trying the same password on many accounts.
  const anyAccount = guessesPerHour(100);
  // Each new device sends one of these requests, and many devices can share an IP address.
  const phones = guessesPerHour(1000);
  // All visitors of a gym can share an IP address.
  const visitors = guessesPerHour(100);

  /** A password is tried on all accounts with the email address, and counts as a guess for each one it doesn't open. */
  const limitsFor = (code: string, source: string, body: Fields): readonly Limit[] => {
    if (DEVICE_REQUESTS.includes(code)) return [{ guesses: phones, key: source }];
    if (PUBLIC_REQUESTS.includes(code)) return [{ guesses: visitors, key: source }];
    if (PASSWORD_REQUESTS.includes(code)) {
      const { opens = [] } = service.accounts.session(body['token']) ?? {};
      return opens.map(({ person }) => ({ guesses: oneAccount, key: `${person} signed in at ${source}` }));
    }
    if (code === PROMO_CODE_REQUEST) {
      const { person } = service.accounts.session(body['token']) ?? {};
      return person ? [{ guesses: oneAccount, key: `${person} in the store` }] : [];
    }
    if (code !== LOGIN || !('password' in body)) return [];
    const email = String(body['email']).trim().toLowerCase();
    const device = digest(String(body['device_token']));
    const remembered = rememberedOn(service, device);
    const people = service.accounts.withEmail(email).map(({ person }) => person);
    const limits = (people.length ? people : [digest(email)]).map((person) => ({
      guesses: oneAccount,
      // Known devices aren't delayed by guesses from the same network.
      key: `${person} ${remembered.has(person) ? device : source}`,
      ...(people.length > 1 && { person }),
    }));
    return people.some((person) => remembered.has(person))
      ? limits
      : [...limits, { guesses: anyAccount, key: source }];
  };

  return async <T extends object | undefined>(
    code: string,
    source: string,
    body: Fields,
    run: () => T,
  ): Promise<T | object> => {
    const limits = limitsFor(code, source, body);
    for (const { guesses, key } of limits) {
      if (await guesses.waitForTurn(key)) continue;
      return code === LOGIN
        ? { error: true, message: TOO_MANY }
        : { message: code, error: TOO_MANY, result: {} };
    }
    const reply = run();
    const isMiss = isWrongGuess(code, reply);
    const opens = (person: string) => service.accounts.passwordFits(person, String(body['password']));
    for (const { guesses, key, person } of limits)
      if (isMiss || (person && !opens(person))) guesses.addMiss(key);
    return reply;
  };
}

export const LOGIN = 'login';

/** Ids of the people remembered on the device. */
const rememberedOn = ({ accounts }: Service, device: string): ReadonlySet<string> =>
  new Set(
    accounts.remembered
      .where((entry) => entry.device === device)
      .flatMap(({ account, opens }) => [account, ...opens].map(({ person }) => person)),
  );

function isWrongGuess(code: string, reply: object | undefined): boolean {
  const { error, result } = fieldsOf(reply);
  if (PUBLIC_REQUESTS.includes(code)) return true;
  const payload = fieldsOf(fieldsOf(result)[code]);
  // The reply to a valid promo code has its id, even if the client can't use the code again.
  if (code === PROMO_CODE_REQUEST) return !payload['discount_id'];
  return Boolean(error) || (DEVICE_REQUESTS.includes(code) && !Object.keys(payload).length);
}
