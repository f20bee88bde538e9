import { formatMoney } from '../../src/app/core/records/money.ts';
import type { Account, Accounts, Session } from './accounts.ts';
import { signOf } from './countries.ts';
import { zoneOffset } from './dates.ts';
import type { Files } from './files.ts';
import type { Business, Client, Trainer } from './people.ts';
import { refuse, SessionEnded } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

export interface Service {
  readonly store: Store;
  readonly accounts: Accounts;
  readonly files: Files;
  readonly now: () => Date;
  /** The address for browsers on this machine, which includes the port once the service has started. */
  host: string;
}

/** The context of a request: the signed-in user and the records of their business. */
export class Context {
  readonly service: Service;
  readonly token: string | null;
  readonly #session: Session | undefined;
  #ahead?: number;
  #fixedNow?: Date;

  constructor(service: Service, session: Session | undefined, token: string | null = null) {
    this.service = service;
    this.#session = session;
    this.token = token;
  }

  /** For a request with this token, which may be invalid. */
  static of(service: Service, token: unknown): Context {
    const session = service.accounts.session(token);
    return new Context(service, session, session ? String(token) : null);
  }

  /** For work that the service does on behalf of an account, such as a client who is just signing up. */
  static as(service: Service, account: Account): Context {
    return new Context(service, { ...account, opens: [account] });
  }

  static asOwner(service: Service, business: string): Context {
    return Context.as(service, { role: 'owner', business, person: service.accounts.owner(business).id });
  }

  /** The same user at another local time, such as for a preview of what will happen by then. */
  at(now: Date): Context {
    const other = new Context(this.service, this.#session, this.token);
    other.#fixedNow = now;
    return other;
  }

  get isSignedIn(): boolean {
    return this.#session !== undefined;
  }

  get session(): Session {
    if (!this.#session) throw new SessionEnded();
    return this.#session;
  }

  /** The local time of the business, wherever the service runs. Requests contain times without a time zone. */
  get now(): Date {
    if (this.#fixedNow) return this.#fixedNow;
    const now = this.service.now();
    if (!this.#session) return now;
    this.#ahead ??= zoneOffset(this.business.timezone, now.getTime());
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

  /** The signed-in client's id, for requests that only clients can make. */
  get self(): string {
    return this.clientId ?? '';
  }

  /** Set for staff members only, whose rights are limited. */
  get staffId(): string | null {
    return this.session.role === 'staff' ? this.session.person : null;
  }

  /** The signed-in owner or staff member; null for clients. */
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

  /** Records of one kind in the business of the signed-in user. */
  collection<T extends object>(kind: string): Collection<T> {
    return this.service.store.collection<T>(this.session.business, kind);
  }

  /** Like `Store.setting`, for the business of the signed-in user. */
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

  /** The owner has every right, staff have those granted to them, and clients have none. */
  allowed(permission: string): boolean {
    if (this.session.role === 'owner') return true;
    return this.staffId !== null && this.trainers.get(this.staffId).permissions.includes(permission);
  }

  /** For rights that restrict staff. The owner has every right, but none of these. */
  isRestrictedBy(permission: string): boolean {
    return this.staffId !== null && this.allowed(permission);
  }

  requireRight(permission: string): void {
    if (!this.allowed(permission)) throw refuse(NOT_ALLOWED);
  }

  account(person: string, role: Account['role']): Account {
    return { role, business: this.session.business, person };
  }
}

export const NOT_ALLOWED = 'You are not allowed to do this.';
