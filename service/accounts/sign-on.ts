/*
 * Signs in clients of a brand on a web page and hands the result to the app as a short-lived
 * token. A correct email and password store the token's digest with the account, and the browser
 * is redirected to an address that contains the token. `signOnAccount` later exchanges it for the
 * account and removes the record.
 */
import { getConnInfo } from '@hono/node-server/conninfo';
import type { Context as Call, Hono } from 'hono';
import { html } from 'hono/html';
import type { Account } from '../core/accounts.ts';
import type { Service } from '../core/context.ts';
import { guardPages, page } from '../core/page.ts';
import { digest, newSecret } from '../core/passwords.ts';
import { guessGuard, LOGIN } from './guesses.ts';

/** Replaces the external sign-on page of a brand whose clients have their accounts elsewhere. */
export const SIGN_ON = '/sign-on';

/**
 * `token` holds a digest, not the secret itself, and `until` is in milliseconds.
 */
interface SignOnToken {
  readonly token: string;
  readonly account: Account;
  readonly until: number;
}

const tokens = (service: Service) => service.store.collection<SignOnToken>('', 'sign_on_token');
const MINUTE = 60_000;

/** The account of a sign-on token, which works only once. */
export function signOnAccount(service: Service, token: unknown): Account | undefined {
  const hash = digest(String(token));
  const found = tokens(service)
    .all()
    .find((entry) => entry.token === hash);
  if (!found) return undefined;
  const { id, account, until } = found;
  // Removed before the time is checked, so that an expired token is cleared away as well and none
  // can be tried twice.
  tokens(service).remove(id);
  if (until <= service.now().getTime()) return undefined;
  // Reactivation has to come before `canUse`, which then judges the account in its new state.
  service.accounts.reactivateAccount(account);
  return service.accounts.canUse(account) ? account : undefined;
}

export function addSignOn(
  app: Hono,
  service: Service,
  businessIds: (brand: string) => readonly string[],
): void {
  guardPages(app, `${SIGN_ON}/*`);
  const guard = guessGuard(service);
  const form = (c: Call, note: string) =>
    page(
      c,
      'Member sign-in',
      html`<p>${note}</p>
        <form method="post">
          <label>Email <input type="email" name="email" required /></label>
          <label>Password <input type="password" name="password" required /></label>
          <button>Sign in</button>
        </form>`,
    );

  // The app reads the token from this address.
  app.get(`${SIGN_ON}/authtoken/:token`, (c) => page(c, 'Signed in', html`<p>You can close this page.</p>`));
  app.get(`${SIGN_ON}/:brand`, (c) => form(c, 'Sign in with your member account.'));
  app.post(`${SIGN_ON}/:brand`, async (c) => {
    const data = await c.req.formData();
    const businesses = businessIds(c.req.param('brand'));
    const [email, password] = [String(data.get('email')), String(data.get('password'))];
    let account: Account | undefined;
    // The callback passes the account out through the variable above, and tells the guard through
    // `error` whether the attempt failed.
    await guard(LOGIN, getConnInfo(c).remote.address ?? '', { email, password }, () => {
      // One email and password can open several accounts. Only a client account at one of the
      // brand's businesses counts, so a trainer's correct password fails here like a wrong one.
      account = service.accounts
        .open(email, password)
        .find(({ role, business }) => role === 'client' && businesses.includes(business));
      return { error: !account };
    });
    if (!account) return form(c, "That email and password don't match.");
    const token = newSecret();
    // The app has a minute to use the token: one made at 12:00:00 is refused from 12:01:00 on.
    tokens(service).add({
      token: digest(token),
      account,
      until: service.now().getTime() + MINUTE,
    });
    // The plain token appears only in this address, as the record above has just its digest.
    return c.redirect(`${SIGN_ON}/authtoken/${token}`);
  });
}
