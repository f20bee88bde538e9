import type { Context as Call, Hono } from 'hono';
import { html } from 'hono/html';
import { isPasswordLength } from '../../src/app/core/records/password.ts';
import { sameAccount } from '../core/accounts.ts';
import type { Account } from '../core/accounts.ts';
import type { Context, Service } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fileResponse } from '../core/files.ts';
import { guardPages, page } from '../core/page.ts';
import { digest, newSecret } from '../core/passwords.ts';
import { keptPaper, paperFile } from '../core/pdf.ts';

/** What would have been sent: this service sends no mail and no SMS, it shows them on a page of its own. */
interface Mail {
  /** The name that stands as the sender, where it matters. */
  readonly from?: string;
  readonly to: string;
  readonly date: string;
  readonly subject: string;
  readonly text: string;
  /** Path on this service where the reader goes on. */
  readonly link?: string;
  /** The document that comes with it, as `keepPaper` has it. */
  readonly attached?: string;
}

const OUTBOX = '/outbox';
const HOUR = 3_600_000;
const VALID = 24 * HOUR;
const LINKS_AN_HOUR = 5;
/** A business writes to all its clients at once. */
const SHOWN = 500;

const mails = (service: Service) => service.store.collection<Mail>('', 'mail');

export const mail = (service: Service, letter: Mail): unknown => mails(service).add(letter);

/** Nobody's mailbox is flooded by others who know the address: the links that came within the hour still work. */
export function hasLinksEnough({ accounts, now }: Service, to: string): boolean {
  const anHourAgo = now().getTime() - HOUR;
  const sent = accounts.links.where((link) => link.to === to && link.until - VALID > anHourAgo);
  return sent.length >= LINKS_AN_HOUR;
}

/** A mail with a link that lets its reader choose a new password, once and within a day. */
export function mailPasswordLink(
  service: Service,
  to: string,
  subject: string,
  accounts: readonly Account[],
): void {
  const token = newSecret();
  const { businesses, links } = service.accounts;
  const names = new Set(accounts.map(({ business }) => businesses.get(business).business_name));
  const now = service.now().getTime();
  for (const { id } of links.where(({ until }) => until <= now)) links.remove(id);
  links.add({ token: digest(token), to, accounts, until: now + VALID });
  mail(service, {
    to,
    date: timeOf(service.now()),
    subject,
    text: `Follow this link to choose your password for ${[...names].join(', ')}. It works once, within a day.`,
    link: `${OUTBOX}/password/${token}`,
  });
}

/** Who signs in with another address from now on may not be the one who has changed it. */
export function mailChangedAddress(context: Context, person: string, before: string, after: string): void {
  const isSame = before.trim().toLowerCase() === after.trim().toLowerCase();
  if (isSame || !before.includes('@') || !context.accounts.hasPassword(person)) return;
  const { business_name } = context.business;
  mail(context.service, {
    to: before,
    date: timeOf(context.now),
    subject: 'Your sign-in address has changed',
    text: `You sign in at ${business_name} with another email address from now on. If you have not asked for that, please tell ${business_name} at once.`,
  });
}

export function addOutbox(app: Hono, service: Service): void {
  guardPages(app, `${OUTBOX}/*`);

  app.get(OUTBOX, (c) => {
    const sent = mails(service).all().reverse().slice(0, SHOWN);
    return page(
      c,
      'Outbox',
      html`${sent.length ? '' : html`<p>What the app sends appears here.</p>`}${sent.map(
        ({ id, from, to, date, subject, text, link, attached }) =>
          html`<article>
            <h2>${subject}</h2>
            <small>${from ? `From ${from} to` : 'To'} ${to}, ${date}</small>
            <p style="white-space: pre-line">${text}</p>
            ${link ? html`<a href="${link}">Choose a password</a>` : ''}
            ${attached ? html`<a href="${OUTBOX}/attached/${id}">${keptPaper(service.files, attached).title}.pdf</a>` : ''}
          </article>`,
      )}`,
    );
  });

  app.get(`${OUTBOX}/attached/:id`, async (c) => {
    const { attached } = mails(service).find(c.req.param('id')) ?? {};
    return attached ? fileResponse(await paperFile(keptPaper(service.files, attached)), false) : c.notFound();
  });

  const find = (c: Call) => {
    const token = digest(c.req.param('token') ?? '');
    const { accounts } = service;
    const link = accounts.links
      .all()
      .find((one) => one.token === token && one.until > service.now().getTime());
    if (!link) return [];
    const theirs = accounts.withEmail(link.to);
    return link.accounts.filter((account) => theirs.some((other) => sameAccount(other, account)));
  };
  const gone = (c: Call) =>
    page(
      c,
      'Link expired',
      html`<p>This link has been used or is too old. "Forgot password?" sends you a new one.</p>
        <a href="/authentication-login">Sign in</a>`,
    );

  app.get(`${OUTBOX}/password/:token`, (c) =>
    find(c).length
      ? page(
          c,
          'Choose your password',
          html`<form method="post">
            <label
              >New password <input type="password" name="password" minlength="8" maxlength="32" required
            /></label>
            <button>Save</button>
          </form>`,
        )
      : gone(c),
  );
  app.post(`${OUTBOX}/password/:token`, async (c) => {
    const password = (await c.req.formData()).get('password');
    const accounts = find(c);
    if (!accounts.length) return gone(c);
    if (!isPasswordLength(password)) {
      return page(c, 'Choose your password', html`<p>A password has 8 to 32 characters.</p>`);
    }
    service.store.transaction(() => {
      for (const account of accounts) service.accounts.setPassword(account, password);
    });
    return page(
      c,
      'Password saved',
      html`<p>You can sign in with your new password now.</p>
        <a href="/authentication-login">Sign in</a>`,
    );
  });
}
