import { setTimeout as pause } from 'node:timers/promises';
import { UserConstants } from '../../src/app/core/constants/user.constants.ts';
import type { Service } from '../core/context.ts';
import { digest } from '../core/passwords.ts';
import { fieldsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';

const HOUR = 3_600_000;
/** How much longer the next one waits with each wrong guess beyond the free ones, and the longest that anybody waits. */
const [STEP, LONGEST] = [100, 10_000];
/** Whoever sends a different name each time must not fill the memory. */
const LANES = 10_000;

interface Lane {
  readonly misses: number;
  /** When `misses` was counted. */
  readonly at: number;
  /** Before then the next guess has to wait. */
  readonly next: number;
}

/**
 * Slows those who guess, and nobody else: so many wrong guesses an hour are free, then each waits longer than the last.
 * Nobody is locked out, as what is right is still taken after the wait, and somebody elsewhere has a lane of their own.
 */
export class Guesses {
  readonly #free: number;
  readonly #now: () => number;
  readonly #wait: (ms: number) => Promise<unknown>;
  readonly #lanes = new Map<string, Lane>();

  constructor(
    free: number,
    now: () => number,
    wait: (ms: number) => Promise<unknown> = (ms) => pause(ms, undefined, { ref: false }),
  ) {
    this.#free = free;
    this.#now = now;
    this.#wait = wait;
  }

  /** Waits for this lane's turn; false when too many wait there already. */
  async turn(name: string): Promise<boolean> {
    const lane = this.#lanes.get(name);
    const over = lane ? this.#missesOf(lane) - this.#free : -1;
    if (!lane || over < 0) return true;
    const now = this.#now();
    const begins = Math.max(now, lane.next);
    if (begins - now > LONGEST) return false;
    this.#lanes.set(name, { ...lane, next: begins + Math.min(LONGEST, (Math.floor(over) + 1) * STEP) });
    if (begins > now) await this.#wait(begins - now);
    return true;
  }

  missed(name: string): void {
    const lane = this.#lanes.get(name);
    const misses = lane ? this.#missesOf(lane) : 0;
    // What was counted last stands last, so that the oldest goes.
    this.#lanes.delete(name);
    this.#lanes.set(name, { misses: misses + 1, at: this.#now(), next: lane?.next ?? 0 });
    const [oldest] = this.#lanes.keys();
    if (this.#lanes.size > LANES && oldest !== undefined) this.#lanes.delete(oldest);
  }

  /** Within an hour the free guesses are there again. */
  #missesOf({ misses, at }: Lane): number {
    return Math.max(0, misses - ((this.#now() - at) / HOUR) * this.#free);
  }
}

interface Try {
  readonly guesses: Guesses;
  readonly lane: string;
  /** Set where the same password may open one account and not another. */
  readonly person?: string;
}

const TOO_MANY = 'Too many attempts. Please wait a moment and try again.';

/** For those, a phone gives the id by which it is remembered. */
const PHONES: readonly string[] = [
  UserConstants.REMEMBER_USERS_REQUEST,
  UserConstants.REMEMBERME_RESTORE_REQUEST,
];
/** Anybody may send them, and each leaves something behind. */
const STRANGERS: readonly string[] = [
  UserConstants.REGISTER_REQUEST,
  UserConstants.RESET_PASSWORD_REQUEST,
  UserConstants.SIGNUP_CLIENT_REQUEST,
];
/** They want the current password. */
const PASSWORDS: readonly string[] = [
  UserConstants.UPDATE_USER_PROFILE_REQUEST,
  UserConstants.UPDATE_CLIENT_PERSONAL_SETTINGS_REQUEST,
];

/**
 * Stands before the requests by which one could guess a password or the id of a remembered phone, or fill the service.
 * `source` is the address that a request comes from: behind a proxy, the one that the proxy names.
 */
export function guessGuard(service: Service, wait?: (ms: number) => Promise<unknown>) {
  const lanesFor = (free: number) => new Guesses(free, () => service.now().getTime(), wait);
  const oneAccount = lanesFor(10);
  // Somebody may try the same password on everybody.
  const anyAccount = lanesFor(100);
  // Each phone that signs in for the first time asks too, and many can share an address.
  const phones = lanesFor(1000);
  // All who sign up in a full gym share one, too.
  const strangers = lanesFor(100);

  /** Every password is tried on all who have the address, and counts as a guess for each whom it doesn't open. */
  const lanesOf = (code: string, source: string, body: Fields): readonly Try[] => {
    if (PHONES.includes(code)) return [{ guesses: phones, lane: source }];
    if (STRANGERS.includes(code)) return [{ guesses: strangers, lane: source }];
    if (PASSWORDS.includes(code)) {
      const { opens = [] } = service.accounts.session(body['token']) ?? {};
      return opens.map(({ person }) => ({ guesses: oneAccount, lane: `${person} signed in at ${source}` }));
    }
    if (code !== LOGIN || !('password' in body)) return [];
    const email = String(body['email']).trim().toLowerCase();
    const device = digest(String(body['device_token']));
    const known = knownOn(service, device);
    const people = service.accounts.withEmail(email).map(({ person }) => person);
    const tries = (people.length ? people : [digest(email)]).map((person) => ({
      guesses: oneAccount,
      // Whoever guesses in the same network is not in the way of a phone that has been here before.
      lane: `${person} ${known.has(person) ? device : source}`,
      ...(people.length > 1 && { person }),
    }));
    return people.some((person) => known.has(person))
      ? tries
      : [...tries, { guesses: anyAccount, lane: source }];
  };

  return async <T extends object | undefined>(
    code: string,
    source: string,
    body: Fields,
    answer: () => T,
  ): Promise<T | object> => {
    const lanes = lanesOf(code, source, body);
    for (const { guesses, lane } of lanes) {
      if (await guesses.turn(lane)) continue;
      return code === LOGIN
        ? { error: true, message: TOO_MANY }
        : { message: code, error: TOO_MANY, result: {} };
    }
    const reply = answer();
    const isMiss = isWrong(code, reply);
    const opens = (person: string) => service.accounts.passwordFits(person, String(body['password']));
    for (const { guesses, lane, person } of lanes)
      if (isMiss || (person && !opens(person))) guesses.missed(lane);
    return reply;
  };
}

export const LOGIN = 'login';

/** Whom the phone remembers. */
const knownOn = ({ accounts }: Service, device: string): ReadonlySet<string> =>
  new Set(
    accounts.remembered
      .where((entry) => entry.device === device)
      .flatMap(({ account, opens }) => [account, ...opens].map(({ person }) => person)),
  );

function isWrong(code: string, reply: object | undefined): boolean {
  const { error, result } = fieldsOf(reply);
  if (STRANGERS.includes(code)) return true;
  return Boolean(error) || (PHONES.includes(code) && !Object.keys(fieldsOf(fieldsOf(result)[code])).length);
}
