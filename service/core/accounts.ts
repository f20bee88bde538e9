import { MessageConstants } from '../../src/app/core/constants/message.constants.ts';
import { isPasswordLength } from '../../src/app/core/records/password.ts';
import type { Business, Client, Trainer } from './people.ts';
import { timeOf } from './dates.ts';
import { checkPassword, digest, hashPassword, newSecret } from './passwords.ts';
import { refuse } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

/** One way into the service: a person in one business. */
export interface Account {
  readonly role: 'owner' | 'staff' | 'client';
  readonly business: string;
  /** Id of the trainer or client record. */
  readonly person: string;
  /** The main account by whose login a member of a family came in: without that one, the way is closed. */
  readonly via?: string;
}

export interface Session extends Account {
  /** All that the same credentials opened at login; switching stays within these. */
  readonly opens: readonly Account[];
}

export const sameAccount = (one: Account, other: Account) =>
  one.person === other.person && one.business === other.business;

const distinct = (accounts: readonly Account[]): Account[] =>
  accounts.filter((account, place) => accounts.findIndex((other) => sameAccount(account, other)) === place);

/** Who may sign in, with which password, and who is signed in. */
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

  /** Everybody who signs in with this address and may do so now. */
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

  /** Accounts that the credentials open; a client's family comes along, since it shares the address. */
  open(email: string, password: string): Account[] {
    const found = this.withEmail(email).filter((account) => this.maySignIn(account));
    // An unknown address takes as long as a wrong password, so that the time tells nothing.
    if (found.length === 0) checkPassword(password, UNKNOWN);
    const opened = found.filter((account) => this.passwordFits(account.person, password));
    return distinct([...opened, ...opened.flatMap((account) => this.family(account))]);
  }

  /** The sub-accounts of a client's family account. */
  family(account: Account): Account[] {
    if (account.role !== 'client') return [];
    return this.clients(account.business)
      .where((client) => client.parent_family_account_id === account.person)
      .map(({ id }): Account => ({ ...account, person: id, via: account.person }))
      .filter((member) => this.isAlive(member));
  }

  /** The accounts in the same business that a client's session may look at and switch to. */
  reach({ opens, ...account }: Session): Account[] {
    const own = [account, ...opens.filter(({ business }) => business === account.business)];
    return distinct(own.flatMap((account) => [account, ...this.family(account)])).filter((account) =>
      this.isAlive(account),
    );
  }

  /** False once the person is gone, deactivated or no longer allowed to sign in, or the business has no client area. */
  isAlive({ role, business, person, via }: Account): boolean {
    if (role === 'client') {
      const client = this.clients(business).find(person);
      return (
        client !== undefined &&
        client.is_not_suspended_account === 1 &&
        client.status !== 'inactive' &&
        !this.#areaOf(business).disabled &&
        (!via || (client.parent_family_account_id === via && this.isAlive({ role, business, person: via })))
      );
    }
    const trainer = this.trainers(business).find(person);
    return (
      trainer !== undefined &&
      (trainer.is_owner === 1 || (trainer.login_enabled === 1 && !trainer.is_deactivated))
    );
  }

  /** An inactive client may come back by signing in, when the business wants that. */
  mayReturn({ role, business, person }: Account): boolean {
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
    return this.isAlive(account) || this.mayReturn(account);
  }

  #areaOf(business: string) {
    return this.#store.setting(business, 'client_area', { disabled: 0, clients_reactivate: 0 });
  }

  welcomeBack(account: Account): void {
    if (this.mayReturn(account)) this.clients(account.business).change(account.person, { status: 'active' });
  }

  hasPassword(person: string): boolean {
    return this.#hashOf(person) !== undefined;
  }

  /** For long lists: everybody with a password, in one go. */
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

  /**
   * Ends every session that the old password opened, but the one with the token `except`, and the links that were mailed
   * for choosing another one.
   */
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

  /** After a person was removed: no password, no session, nothing remembered. */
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
    if (typeof token !== 'string' || !token) return undefined;
    const row = this.#store.database.prepare('SELECT data FROM sessions WHERE token = ?').get(digest(token));
    if (!row) return undefined;
    const session = JSON.parse(String(row['data'])) as Session;
    return this.isAlive(session) ? session : undefined;
  }

  end(token: unknown): void {
    if (typeof token === 'string')
      this.#store.database.prepare('DELETE FROM sessions WHERE token = ?').run(digest(token));
  }

  /** Ends the sessions that the person's login opened, and the ways into the account from sessions of others. */
  endSessions(person: string, except?: string | null): void {
    const { database } = this.#store;
    const kept = except ? digest(except) : '';
    const isOther = (account: Account) => account.person !== person && account.via !== person;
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

/** An account that one device may sign in to without a password. */
export interface Remembered {
  readonly session_id: string;
  /** Digest of the device's own token. */
  readonly device: string;
  readonly account: Account;
  readonly opens: readonly Account[];
}

/** Mailed to somebody who may choose a new password for these accounts. */
export interface PasswordLink {
  /** Digest of the link's own token. */
  readonly token: string;
  /** Whoever has another address by now is none of its reader's any more. */
  readonly to: string;
  readonly accounts: readonly Account[];
  readonly until: number;
}

const UNKNOWN = hashPassword(newSecret());
