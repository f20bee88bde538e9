/*
 * Sets up a small business by requests instead of through the pages, and opens windows for its
 * people. `withPeople` builds on `register`, and `openWindows` signs people in by the email
 * addresses these two have given them, so it has to run last.
 */
import type { Browser, Page } from '@playwright/test';
import { UserConstants } from '../../src/app/core/constants/user.constants.ts';
import { TrainerConstants as Right } from '../../src/app/core/constants/trainer.constants.ts';
import { demoPassword } from '../../service/demo/logins.ts';
import { Visitor } from '../../service/testing/service.ts';
import { sessionOf } from '../session.ts';

export const OWNER = 'nora@example.com';

/** Registers an empty business, and signs in its owner, Nora Lane. */
export async function register(url: string): Promise<Visitor> {
  const visitor = new Visitor(url);
  const { error } = await visitor.set('register_business', {
    first: 'Nora',
    last: 'Lane',
    email: OWNER,
    business_name: 'Harbour Strength',
    webaddr: 'harbour',
    country_id: UserConstants.AUSTRALIA_CODE,
    currency: 'AUD',
    password: demoPassword,
    password_confirm: demoPassword,
  });
  // A refusal comes back in the answer. Without this line, the test would go on to sign in an
  // owner who doesn't exist.
  if (error) throw new Error(error);
  return visitor.signIn(OWNER);
}

/**
 * Registers the same business with a trainer, Omar Haddad, who only sees his own bookings and clients, and adds these
 * clients for him.
 */
export async function withPeople(url: string, names: readonly string[]) {
  const owner = await register(url);
  const permissions = [
    Right.CALENDAR_OWN_EDIT_PERMISSION,
    Right.CALENDAR_OWN_RECONCILE_PERMISSION,
    Right.CLIENTS_PERMISSION,
    Right.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
  ];
  await owner.set('trainer', {
    first_name: 'Omar',
    last_name: 'Haddad',
    email: 'omar@example.com',
    login_enabled: 1,
    trainer_password_option: 'set_password',
    password: demoPassword,
    permissions: Object.fromEntries(permissions.map((permission) => [permission, 1])),
  });
  const trainers: { id: string; first_name: string }[] = Object.values(await owner.get('trainers'));
  const trainer_id = trainers.find(({ first_name }) => first_name === 'Omar')?.id ?? '';
  const ids: string[] = [];
  // Adds one client after another, so `ids` has the order of `names`. The names have to differ,
  // because each becomes an email address.
  for (const first of names) {
    const email = `${first.toLowerCase()}@example.com`;
    const login = { email, is_not_suspended_account: 1, password: demoPassword };
    const client = { first, last: 'Young', status: 'active', trainer_id, ...login };
    ids.push((await owner.set('client', client)).new_id);
  }
  return { owner, trainer_id, ids };
}

/** Opens a separate window for each of these people, given by first name. */
export async function openWindows<Name extends string>(
  browser: Browser,
  url: string,
  addresses: Readonly<Record<Name, string>>,
): Promise<Readonly<Record<Name, Page>>> {
  const open = async ([name, address]: [string, string]) => {
    // The key is used as it stands, so a client added as "Tess" is `tess` here.
    const storageState = await sessionOf(url, `${name}@example.com`);
    // Pages of one context share their storage, and with it the session, so each person needs a
    // separate context.
    const page = await (await browser.newContext({ storageState })).newPage();
    await page.goto(address);
    return [name, page];
  };
  const entries = Object.entries<string>(addresses);
  // The windows open in parallel. The cast restores the names of the keys, which
  // `Object.fromEntries` loses.
  return Object.fromEntries(await Promise.all(entries.map(open))) as Record<Name, Page>;
}
