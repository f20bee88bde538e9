import { MessageConstants } from '../../src/app/core/constants/message.constants.ts';
import { isPasswordLength } from '../../src/app/core/records/password.ts';
import { changeClient } from './people.ts';
import type { Business, Client, Trainer } from './people.ts';
import { timeOf } from './dates.ts';
import { checkPassword, digest, hashPassword, newSecret } from './passwords.ts';
import { refuse } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

/** A person who can sign in to one business. */
export interface Account {
  readonly role: 'owner' | 'staff' | 'client';
  readonly business: string;
  /** Id of the trainer or client record. */
  readonly person: string;
  /** For family members: the master account that they sign in through. If it can't sign in, neither can they. */
  readonly via?: string;
}

export interface Session extends Account {
  /** All accounts that the login opened. The user can only switch between these. */
  readonly opens: readonly Account[];
}

export const sameAccount = (a: Account, b: Account) => a.person === b.person && a.business === b.business;

const distinct = (accounts: readonly Account[]): Account[] =>
  accounts.filter((account, index) => accounts.findIndex((other) => sameAccount(account, other)) === index);

/** Accounts, passwords and sessions. */
export class Accounts {
  readonly #store: Store;
  readonly #now: () => Date;
  readonly businesses: Collection<Business>;

  constructor(store: Store, now: () => Date) {
    this.#store = store;
    this.#now = now;
    this.businesses = store.collection<Business>('', 'business');
  }

  trainers(business: string): Collection<Trainer> {
    return this.#store.collection<Trainer>(business, 'trainer');
  }

  clients(business: string): Collection<Client> {
    return this.#store.collection<Client>(business, 'client');
  }

  owner(business: string): Stored<Trainer> {
    const owner = this.trainers(business)
      .all()
      .find((trainer) => trainer.is_owner);
    if (!owner) throw new Error(`Business ${business} has no owner`);
    return owner;
  }

  /** All accounts with this email address, including those that can't sign in. */
  withEmail(email: string): Account[] {
    const wanted = email.trim().toLowerCase();
    if (!wanted) return [];
    const has = (person: { readonly email: string }) => person.email.trim().toLowerCase() === wanted;
    return this.businesses.all().flatMap(({ id: business }) => [
      ...this.trainers(business)
        .where(has)
        .map(({ id, is_owner }): Account => ({ role: is_owner ? 'owner' : 'staff', business, person: id })),
      ...this.clients(business)
        .where(has)
        .map(({ id }): Account => ({ role: 'client', business, person: id })),
    ]);
  }

  /** The accounts that these credentials open. They include family members, who share the address. */
  open(email: string, password: string): Account[] {
    const found = this.withEmail(email).filter((account) => this.maySignIn(account));
    // Check a password even for an unknown address, so that the response time doesn't reveal which addresses exist.
    if (found.length === 0) checkPassword(password, UNKNOWN);
    const opened = found.filter((account) => this.passwordFits(account.person, password));
    return distinct([...opened, ...opened.flatMap((account) => this.family(account))]);
  }

  /** The family members whose master account this is. */
  family(account: Account): Account[] {
    if (account.role !== 'client') return [];
    return this.clients(account.business)
      .where((client) => client.parent_family_account_id === account.person)
      .map(({ id }): Account => ({ ...account, person: id, via: account.person }))
      .filter((member) => this.canUse(member));
  }

  /** The accounts in the same business that a client can view and switch to. */
  reach({ opens, ...account }: Session): Account[] {
    const own = [account, ...opens.filter(({ business }) => business === account.business)];
    return distinct(own.flatMap((account) => [account, ...this.family(account)])).filter((account) =>
      this.canUse(account),
    );
  }

  /**
   * False if the person was removed, deactivated or barred from signing in, or if the business has turned off its
   * client area.
   */
  canUse({ role, business, person, via }: Account): boolean {
    if (role === 'client') {
      const client = this.clients(business).find(person);
      return (
        client !== undefined &&
        client.is_not_suspended_account === 1 &&
        client.status !== 'inactive' &&
        !this.#areaOf(business).disabled &&
        (!via || (client.parent_family_account_id === via && this.canUse({ role, business, person: via })))
      );
    }
    const trainer = this.trainers(business).find(person);
    return (
      trainer !== undefined &&
      (trainer.is_owner === 1 || (trainer.login_enabled === 1 && !trainer.is_deactivated))
    );
  }

  /** Whether an inactive client becomes active again by signing in, which the business can allow. */
  canReactivate({ role, business, person }: Account): boolean {
    const client = role === 'client' ? this.clients(business).find(person) : undefined;
    const { disabled, clients_reactivate } = this.#areaOf(business);
    return (
      client?.status === 'inactive' &&
      client.is_not_suspended_account === 1 &&
      clients_reactivate === 1 &&
      !disabled
    );
  }

  maySignIn(account: Account): boolean {
    return this.canUse(account) || this.canReactivate(account);
  }

  #areaOf(business: string) {
    return this.#store.setting(business, 'client_area', { disabled: 0, clients_reactivate: 0 });
  }

  reactivateAccount(account: Account): void {
    if (!this.canReactivate(account)) return;
    const clients = this.clients(account.business);
    changeClient(clients, clients.get(account.person), { status: 'active' });
  }

  hasPassword(person: string): boolean {
    return this.#hashOf(person) !== undefined;
  }

  /** The ids of all people with a password, in one query for long lists. */
  withPassword(): ReadonlySet<string> {
    return new Set(
      this.#store.database
        .prepare('SELECT person FROM passwords')
        .all()
        .map((row) => String(row['person'])),
    );
  }

  passwordFits(person: string, password: string): boolean {
    const hash = this.#hashOf(person);
    return hash !== undefined && checkPassword(password, hash);
  }

  /** Also ends the person's sessions, except the one with the token `except`, and invalidates their password links. */
  setPassword(account: Account, password: string, except?: string | null): void {
    if (!isPasswordLength(password)) throw refuse(MessageConstants.PASSWORD_LENGTH_MESSAGE);
    this.#endLinks(account.person);
    this.setPasswordHash(account.person, hashPassword(password));
    this.endSessions(account.person, except);
    const trainer =
      account.role === 'client' ? undefined : this.trainers(account.business).find(account.person);
    if (trainer && !trainer.activation_date) {
      this.trainers(account.business).change(trainer.id, { activation_date: timeOf(this.#now()) });
    }
  }

  setPasswordHash(person: string, hash: string): void {
    this.#store.database
      .prepare('INSERT OR REPLACE INTO passwords (person, hash) VALUES (?, ?)')
      .run(person, hash);
  }

  /** Deletes the password, sessions, links and remembered devices of a removed person. */
  forget(person: string): void {
    this.#endLinks(person);
    this.#store.database.prepare('DELETE FROM passwords WHERE person = ?').run(person);
    this.endSessions(person);
  }

  start(account: Account, opens: readonly Account[] = [account]): string {
    const token = newSecret();
    const session: Session = { ...account, opens };
    this.#store.database
      .prepare('INSERT INTO sessions (token, person, data) VALUES (?, ?, ?)')
      .run(digest(token), account.person, JSON.stringify(session));
    return token;
  }

  session(token: unknown): Session | undefined {
    const session = this.storedSession(token);
    return session && this.canUse(session) ? session : undefined;
  }

  /** Also returns a session whose account can no longer be used, as the user can still switch to another one. */
  storedSession(token: unknown): Session | undefined {
    if (typeof token !== 'string' || !token) return undefined;
    const row = this.#store.database.prepare('SELECT data FROM sessions WHERE token = ?').get(digest(token));
    return row && (JSON.parse(String(row['data'])) as Session);
  }

  end(token: unknown): void {
    if (typeof token === 'string')
      this.#store.database.prepare('DELETE FROM sessions WHERE token = ?').run(digest(token));
  }

  /** Ends the sessions that the person's login opened, and removes their accounts from other sessions. */
  endSessions(person: string, except?: string | null): void {
    const { database } = this.#store;
    const kept = except ? digest(except) : '';
    const isOther = (account: Account) => (account.via ?? account.person) !== person;
    const all = database.prepare('SELECT token, data FROM sessions WHERE token <> ?').all(kept);
    const change = database.prepare('UPDATE sessions SET data = ? WHERE token = ?');
    const end = database.prepare('DELETE FROM sessions WHERE token = ?');
    for (const { token, data } of all) {
      const session = JSON.parse(String(data)) as Session;
      const opens = session.opens.filter(isOther);
      if (!isOther(session)) end.run(String(token));
      else if (opens.length < session.opens.length)
        change.run(JSON.stringify({ ...session, opens }), String(token));
    }
    const { remembered } = this;
    for (const { id, account, opens } of remembered.all()) {
      if (isOther(account)) remembered.change(id, { opens: opens.filter(isOther) });
      else remembered.remove(id);
    }
  }

  #endLinks(person: string): void {
    const { links } = this;
    for (const { id, accounts } of links.all()) {
      const others = accounts.filter((account) => account.person !== person);
      if (!others.length) links.remove(id);
      else if (others.length < accounts.length) links.change(id, { accounts: others });
    }
  }

  get links(): Collection<PasswordLink> {
    return this.#store.collection<PasswordLink>('', 'password_link');
  }

  get remembered(): Collection<Remembered> {
    return this.#store.collection<Remembered>('', 'remembered');
  }

  #hashOf(person: string): string | undefined {
    const row = this.#store.database.prepare('SELECT hash FROM passwords WHERE person = ?').get(person);
    return row && String(row['hash']);
  }
}

/** An account that a device can sign in to without a password. */
export interface Remembered {
  readonly session_id: string;
  /** Digest of the device's token. */
  readonly device: string;
  readonly account: Account;
  readonly opens: readonly Account[];
}

/** An emailed link for choosing a new password. */
export interface PasswordLink {
  /** Digest of the link's token. */
  readonly token: string;
  /** The address that the link was sent to. It no longer works for people whose address has changed since. */
  readonly to: string;
  readonly accounts: readonly Account[];
  readonly until: number;
}

const UNKNOWN = hashPassword(newSecret());
