import { formatMoney } from '../../src/app/core/records/money.ts';
import type { Account, Accounts, Session } from './accounts.ts';
import { signOf } from './countries.ts';
import { aheadIn } from './dates.ts';
import type { Files } from './files.ts';
import type { Business, Client, Trainer } from './people.ts';
import { refuse, SessionEnded } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

/** What all requests share. */
export interface Service {
  readonly store: Store;
  readonly accounts: Accounts;
  readonly files: Files;
  readonly now: () => Date;
  /** Where browsers on this machine find it, with its port once it listens. */
  host: string;
}

/** One request's view of the service: who asks, and the records of that person's business. */
export class Context {
  readonly service: Service;
  readonly token: string | null;
  readonly #session: Session | undefined;
  #ahead?: number;

  constructor(service: Service, session: Session | undefined, token: string | null = null) {
    this.service = service;
    this.#session = session;
    this.token = token;
  }

  /** For the request that came with this token, which may open nothing. */
  static of(service: Service, token: unknown): Context {
    const session = service.accounts.session(token);
    return new Context(service, session, session ? String(token) : null);
  }

  /** For what the service does itself on someone's behalf, such as a client who is only just signing up. */
  static as(service: Service, account: Account): Context {
    return new Context(service, { ...account, opens: [account] });
  }

  static asOwner(service: Service, business: string): Context {
    return Context.as(service, { role: 'owner', business, person: service.accounts.owner(business).id });
  }

  get isSignedIn(): boolean {
    return this.#session !== undefined;
  }

  get session(): Session {
    if (!this.#session) throw new SessionEnded();
    return this.#session;
  }

  /** What the clocks of the business show, wherever the service runs: times travel without their zone. */
  get now(): Date {
    const now = this.service.now();
    if (!this.#session) return now;
    this.#ahead ??= aheadIn(this.business.timezone, now.getTime());
    return this.#ahead ? new Date(now.getTime() + this.#ahead) : now;
  }

  get accounts(): Accounts {
    return this.service.accounts;
  }

  get isClient(): boolean {
    return this.session.role === 'client';
  }

  /** The signed-in client's id; null for the business. */
  get clientId(): string | null {
    return this.isClient ? this.session.person : null;
  }

  /** Set for staff members only, whose rights are limited. */
  get staffId(): string | null {
    return this.session.role === 'staff' ? this.session.person : null;
  }

  /** The signed-in trainer, owner or staff. */
  get trainerId(): string | null {
    return this.isClient ? null : this.session.person;
  }

  get business(): Stored<Business> {
    return this.accounts.businesses.get(this.session.business);
  }

  get trainers(): Collection<Trainer> {
    return this.accounts.trainers(this.session.business);
  }

  get clients(): Collection<Client> {
    return this.accounts.clients(this.session.business);
  }

  /** Records of one kind in the business of the person who asks. */
  collection<T extends object>(kind: string): Collection<T> {
    return this.service.store.collection<T>(this.session.business, kind);
  }

  /** As the store's, for the business of the person who asks. */
  setting<T extends object>(kind: string, defaults: T): T {
    return this.service.store.setting(this.session.business, kind, defaults);
  }

  saveSetting(kind: string, changes: object): void {
    const settings = this.collection<object>(kind);
    const [saved] = settings.all();
    if (saved) settings.change(saved.id, changes);
    else settings.add(changes);
  }

  price(amount: number): string {
    return formatMoney(signOf(this.business.currency), amount);
  }

  /** The owner may do everything, a staff member what was granted, a client nothing of the business's. */
  allowed(permission: string): boolean {
    if (this.session.role === 'owner') return true;
    return this.staffId !== null && this.trainers.get(this.staffId).permissions.includes(permission);
  }

  /** For the rights that take something away: the owner, who has them all, has none of these. */
  isRestrictedBy(permission: string): boolean {
    return this.staffId !== null && this.allowed(permission);
  }

  demand(permission: string): void {
    if (!this.allowed(permission)) throw refuse(NOT_ALLOWED);
  }

  account(person: string, role: Account['role']): Account {
    return { role, business: this.session.business, person };
  }
}

export const NOT_ALLOWED = 'You are not allowed to do this.';
