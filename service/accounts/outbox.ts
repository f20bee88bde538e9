/*
 * Records messages in the store instead of sending them, and serves them as web pages together
 * with the pages their links lead to. Password links tie the two halves together: a link record
 * holds the digest of a fresh secret, the message carries the secret itself, and the password
 * routes digest the token in the address to find the record again. The functions for resets,
 * invitations and changed addresses first decide whether a message is due, then pass it to one
 * shared function that adds it to the collection the outbox page reads.
 */
import type { Context as Call, Hono } from 'hono';
import { html } from 'hono/html';
import { isPasswordLength } from '../../src/app/core/records/password.ts';
import { counted, enumerated } from '../../src/app/core/records/texts.ts';
import { sameAccount } from '../core/accounts.ts';
import type { Account } from '../core/accounts.ts';
import type { Context, Service } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fileResponse } from '../core/files.ts';
import { guardPages, page } from '../core/page.ts';
import { digest, newSecret } from '../core/passwords.ts';
import { parseDocument, documentFile } from '../core/pdf.ts';

/** An email or text message. The demo sends none, but shows them on the outbox page. */
interface Mail {
  /** The sender's name, if it matters. */
  readonly from?: string;
  readonly to: string;
  readonly date: string;
  readonly subject: string;
  readonly text: string;
  /** Path of a page on this service. */
  readonly link?: string;
  /** The attached document, as stored by `serializeDocument`. */
  readonly attached?: string;
}

const OUTBOX = '/outbox';
const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const INVITATION_DAYS = 14;
const RESEND_AFTER = 60_000;
const MAX_RESETS_PER_HOUR = 5;
/** Enough for a message to all clients of a business. */
const MAX_SHOWN = 500;

const mails = (service: Service) => service.store.collection<Mail>('', 'mail');

export const mail = (service: Service, message: Mail): unknown => mails(service).add(message);

const RESET = 'Reset your password';

/** Limits the emails with this subject per address and hour. Earlier links stay valid. */
function hasReachedResetLimit(service: Service, to: string): boolean {
  // The limit covers a sliding hour. Dates are compared as strings, so this relies on `timeOf`
  // writing them in a form that sorts by time.
  const anHourAgo = timeOf(new Date(service.now().getTime() - HOUR));
  // Only the reset subject counts, so invitations with a subject of their own don't use up the
  // limit. The notice about inactive accounts does, as it has the same subject.
  const isRecent = (sent: Mail) => sent.to === to && sent.subject === RESET && sent.date > anHourAgo;
  return mails(service).where(isRecent).length >= MAX_RESETS_PER_HOUR;
}

/** Answers "Forgot password?" with a link, or with whom to ask if none of these accounts can sign in. */
export function mailReset(service: Service, to: string, accounts: readonly Account[]): void {
  // Returns without a word to the caller, so an unknown address and a reached limit look the same.
  // The fifth email within an hour still goes out, as four are found; the sixth doesn't.
  if (!accounts.length || hasReachedResetLimit(service, to)) return;
  const open = accounts.filter((account) => service.accounts.maySignIn(account));
  // One account that can sign in is enough for a link, which then covers only such accounts. The
  // inactive ones aren't mentioned.
  if (open.length) return mailPasswordLink(service, to, open);
  mail(service, {
    to,
    date: timeOf(service.now()),
    subject: RESET,
    text: inactiveText(service, accounts),
  });
}

const businessNames = (service: Service, accounts: readonly Account[]): string => {
  const { businesses } = service.accounts;
  // The set names a business once, even if several of its accounts share the address.
  return enumerated([...new Set(accounts.map(({ business }) => businesses.get(business).business_name))]);
};

function inactiveText(service: Service, accounts: readonly Account[]): string {
  const names = businessNames(service, accounts);
  // The wording follows the number of accounts, not of names: two accounts at one business give
  // the plural with a single name.
  return accounts.length > 1
    ? `You can't sign in, as your accounts at ${names} aren't active. Please ask to have one of them activated.`
    : `You can't sign in, as your account at ${names} isn't active. Please ask ${names} to activate it.`;
}

/** Sends a link for choosing a password. It works once. Invitations last longer, as people open them days later. */
export function mailPasswordLink(
  service: Service,
  to: string,
  accounts: readonly Account[],
  subject = RESET,
): void {
  // The message needs the plain token and the link record keeps its digest, so a token must be
  // digested before it is compared with a record.
  const token = newSecret();
  const { links } = service.accounts;
  const now = service.now().getTime();
  // One person with a password makes this a reset, which lasts a day. Only if none of them has one
  // does the link last 14 days.
  const isInvitation = !accounts.some(({ person }) => service.accounts.hasPassword(person));
  const days = isInvitation ? INVITATION_DAYS : 1;
  // Expired links are cleared whenever a new one is made. A link ending exactly now counts as
  // expired, as it does in `accountsFor`.
  for (const { id } of links.where(({ until }) => until <= now)) links.remove(id);
  links.add({ token: digest(token), to, accounts, until: now + days * DAY });
  mail(service, {
    to,
    date: timeOf(service.now()),
    subject,
    text: `Use this link to choose your password for ${businessNames(service, accounts)}. It works once and expires after ${counted(days, 'day')}.`,
    link: `${OUTBOX}/password/${token}`,
  });
}

/**
 * Invites somebody to choose their first password, unless that has just been done: "Resend activation email" is often
 * tapped right after a corrected address was saved, which sends an invitation too.
 */
export function mailInvitation(service: Service, to: string, subject: string, account: Account): void {
  // Links don't record when they were made, so this works back from their end. An invitation made
  // 20 seconds ago ends 14 days less 20 seconds from now, which is later than 14 days less 60
  // seconds, so it counts as just sent. A reset link ends after one day and can't be mistaken for
  // one.
  const justSent = service.now().getTime() + INVITATION_DAYS * DAY - RESEND_AFTER;
  // Address and account must both match, so a corrected address is invited at once, even if the
  // old one was invited seconds ago.
  const isSent = service.accounts.links
    .where((link) => link.to === to && link.until > justSent)
    .some(({ accounts }) => accounts.some((invited) => sameAccount(invited, account)));
  if (!isSent) mailPasswordLink(service, to, [account], subject);
}

/** Notifies the previous address, in case someone else has changed the sign-in email. */
export function mailChangedAddress(
  context: Context,
  person: string,
  previous: string,
  current: string,
): void {
  const isSame = previous.trim().toLowerCase() === current.trim().toLowerCase();
  // A change of capitals or outer spaces is no new address. Without an "@" there is nowhere to
  // write to, and a person without a password has no sign-in to be warned about.
  if (isSame || !previous.includes('@') || !context.accounts.hasPassword(person)) return;
  const { business_name } = context.business;
  mail(context.service, {
    to: previous,
    date: timeOf(context.now),
    subject: 'Your sign-in email has changed',
    text: `The email address you use to sign in to ${business_name} has been changed. If you didn't ask for this, please tell ${business_name} straight away.`,
  });
}

export function addOutbox(app: Hono, service: Service): void {
  // Hono runs handlers in the order they were registered, so this has to stay ahead of the routes
  // below.
  guardPages(app, `${OUTBOX}/*`);

  app.get(OUTBOX, (c) => {
    // Reversing comes before cutting, so the end of the collection is kept: of 600 messages, the
    // first 100 are left out.
    const sent = mails(service).all().reverse().slice(0, MAX_SHOWN);
    return page(
      c,
      'Outbox',
      html`${sent.length ? '' : html`<p>Nothing has been sent yet. Everything the app sends will appear here.</p>`}${sent.map(
        ({ id, from, to, date, subject, text, link, attached }) =>
          html`<article>
            <h2>${subject}</h2>
            <small>${from ? `From ${from} to` : 'To'} ${to}, ${date}</small>
            <p style="white-space: pre-line">${text}</p>
            ${link ? html`<a href="${link}">Choose a password</a>` : ''}
            ${attached ? html`<a href="${OUTBOX}/attached/${id}">${parseDocument(service.files, attached).title}.pdf</a>` : ''}
          </article>`,
      )}`,
    );
  });

  app.get(`${OUTBOX}/attached/:id`, async (c) => {
    // The empty object lets an unknown message and one without an attachment both end as "not
    // found".
    const { attached } = mails(service).find(c.req.param('id')) ?? {};
    return attached
      ? fileResponse(await documentFile(parseDocument(service.files, attached)), false)
      : c.notFound();
  });

  // Finds the accounts whose password the token in the address may set. An empty list stands for
  // an unknown token as well as an expired one. Showing the form and saving it both ask here, as
  // the link can expire in between.
  const accountsFor = (c: Call) => {
    const token = digest(c.req.param('token') ?? '');
    const { accounts } = service;
    const link = accounts.links
      .all()
      .find((entry) => entry.token === token && entry.until > service.now().getTime());
    if (!link) return [];
    // The link lists the accounts as they were when it was mailed. One that has moved to another
    // address since is dropped, so the old mailbox can't set its password.
    const currentAccounts = accounts.withEmail(link.to);
    return link.accounts.filter((account) => currentAccounts.some((other) => sameAccount(other, account)));
  };
  const expiredPage = (c: Call) =>
    page(
      c,
      'Link expired',
      html`<p>This link has already been used or has expired. Use "Forgot password?" to get a new one.</p>
        <a href="/authentication-login">Sign in</a>`,
    );

  // Showing the form changes nothing, so it can be reloaded without using up the link. The form
  // has no action and therefore posts to this same address, token included.
  app.get(`${OUTBOX}/password/:token`, (c) =>
    accountsFor(c).length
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
      : expiredPage(c),
  );
  app.post(`${OUTBOX}/password/:token`, async (c) => {
    const password = (await c.req.formData()).get('password');
    const accounts = accountsFor(c);
    if (!accounts.length) return expiredPage(c);
    // The limits in the form bind only the browser, so the length is checked again here. Nothing
    // has been saved yet, so the link still works for another try.
    if (!isPasswordLength(password)) {
      return page(c, 'Choose your password', html`<p>Password must be between 8 and 32 characters</p>`);
    }
    // One transaction covers the whole list, so a failure partway doesn't leave some accounts with
    // the old password.
    service.store.transaction(() => {
      for (const account of accounts) service.accounts.setPassword(account, password);
    });
    // A password can be saved for accounts that aren't active, for instance if they were
    // deactivated after the link was mailed. The page then says whom to ask instead of promising a
    // sign-in.
    const canSignIn = accounts.some((account) => service.accounts.maySignIn(account));
    return page(
      c,
      'Password saved',
      html`<p>
          ${canSignIn ? 'You can now sign in with your new password.' : inactiveText(service, accounts)}
        </p>
        <a href="/authentication-login">Sign in</a>`,
    );
  });
}
