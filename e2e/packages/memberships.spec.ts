/*
 * Takes clients' memberships through their whole life: repricing, pausing, resuming, moving,
 * cancelling and deleting, with the payments attached to them. The tests share small helpers that
 * open a client's memberships, choose an action on the first card and answer the questions that
 * follow. Many steps are first refused with `refuseOnce` and then repeated, to prove that a
 * failure loses nothing. Test data is prepared through the service before the page is opened, and
 * sums or bookings are read back from it where the screen isn't proof enough.
 */
import type { Page } from '@playwright/test';
import { between, newClass, read, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { sentTo } from '../gateways/paying.ts';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

// A day in July begins there while it is still the day before in UTC.
test.use({ timezoneId: 'Europe/London' });

/**
 * Has the shape of an ordinary reply, with the error nested under the name of the call, so the app
 * can't rely on the HTTP status to notice it.
 */
const refusal = (message: string) => ({ message, result: { [message]: { error: 'Not today' } } });
/**
 * Has to be called before the action it should stop. It then steps aside, so the same action
 * succeeds when repeated.
 */
const refuseOnce = (page: Page, code: string) =>
  page.route(`**/data/set/${code}/`, (route) => route.fulfill({ json: refusal(code) }), { times: 1 });
/**
 * The exact name matters for "Save": while a period is being edited, its row has a button that
 * also begins with this word.
 */
const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const cards = (page: Page) => page.locator('app-clients-memberships app-membership-client-item');
/**
 * Acts on the first card only, so it depends on the order of the list. After a switch to the
 * history, the same call works on the first card there.
 */
const act = async (page: Page, action: string) => {
  await cards(page)
    .first()
    .getByRole('button', { name: /^Actions for/ })
    .click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
};

async function openMembershipsOf(page: Page, name: string): Promise<void> {
  // A full page load discards what the app remembers, so calling this again in a test shows what
  // was really stored.
  await page.goto('/clients-list');
  await page.locator('app-clients-list').getByRole('searchbox').fill(name);
  await page.locator('app-clients-list').getByRole('button', { name }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.locator('app-clients-services').getByText('Memberships', { exact: true }).first().click();
  // The client needs at least one membership, otherwise this fails. The wait lets callers use the
  // cards right away.
  await expect(cards(page).first()).toBeVisible();
}

/** Answers the question that contains `words`. The previous one may still be closing. */
const accept = (page: Page, words: string | RegExp, answer = 'Accept') =>
  page.locator('ion-alert', { hasText: words }).getByText(answer, { exact: true }).click();
/**
 * Part of the second question that appears when the client has payments which aren't linked to the
 * membership. `payAhead` creates such payments.
 */
const SEPARATE_PAYMENTS = 'will also need to be applied on the payment schedule separately';

/** Without bookings, nothing is asked when a membership is paused or begins later. */
async function removeBookings(owner: Visitor, first: string): Promise<void> {
  // Covers the next 400 days, one booking at a time. It removes the whole event, also for others
  // who take part in it, and compares first names only.
  for (const { id, event_clients } of await between(owner, dayAhead(), dayAhead(400)))
    if (event_clients.some(({ client_info }) => client_info.first === first)) await owner.remove('event', id);
}

/** Adds a recurring payment. It has to be changed separately from a membership that isn't linked. */
async function payAhead(owner: Visitor, first: string): Promise<void> {
  const clients: { id: string; first: string }[] = await owner.get('clients');
  // The payments begin in a week and have no end, so they are still ahead whenever the membership
  // changes during the test.
  const terms = { payment_start_date: dayAhead(7), payment_term_period: '7', unlimited_payment: 1 };
  await owner.set('recurring_payment', {
    client_id: clients.find((client) => client.first === first)?.id,
    recurring_data: { name: 'Coaching', payment_amount: 50, ...terms },
  });
}

test('a membership can be repriced, paused, resumed and cancelled, even after errors', async ({
  page,
  signIn,
  owner,
}) => {
  // Both calls decide which questions will appear: without bookings there is none about them, and
  // with a separate payment there is one about the schedule. They have to run before the page
  // loads the client.
  await removeBookings(owner, 'Priya');
  await payAhead(owner, 'Priya');
  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Priya Raman');
  const card = cards(page).first();
  const periods = page.locator('app-membership-recurring-payment-schedule-component');
  // Locators are looked up again on each use, so this stays the last row even after the rows have
  // been redrawn.
  const last = periods.locator('app-period-row').last();

  await act(page, 'Edit');
  await expect(last).toBeVisible();
  await periods.getByRole('textbox', { name: 'Price' }).fill('44.5');
  // Enter applies the price to the preview of the periods. It isn't stored before "Save".
  await periods.getByRole('textbox', { name: 'Price' }).press('Enter');
  await expect(last).toContainText('$44.50');
  // The running period keeps its price.
  await expect(periods.locator('app-period-row').first()).not.toContainText('$44.50');
  await refuseOnce(page, 'membership_management');
  await tap(page, 'Save');
  await accept(page, SEPARATE_PAYMENTS);
  await expect(page.getByText('Unable to update membership')).toBeVisible();
  // The form has stayed open with the new price, so saving can simply be repeated. The question
  // about separate payments comes again.
  await tap(page, 'Save');
  await accept(page, SEPARATE_PAYMENTS);
  await expect(page.getByText('Membership has been updated')).toBeVisible();
  await expect(card).toContainText('$44.50');

  // One period gets another amount, and is then skipped.
  await act(page, 'Edit');
  await last.getByRole('button', { name: /^Edit/ }).click();
  await last.getByRole('textbox').fill('20');
  await refuseOnce(page, 'membership_management');
  await last.getByRole('button', { name: /^Save/ }).click();
  await accept(page, 'Change Amount');
  await expect(page.getByText('Unable to change amount of this period')).toBeVisible();
  // After the refusal the row is still being edited and keeps the typed amount.
  await expect(last.getByRole('textbox')).toHaveValue('20');
  await last.getByRole('button', { name: /^Save/ }).click();
  await accept(page, 'Change Amount');
  await expect(last).toContainText('$20');
  // A new price doesn't change that amount.
  for (const [price, shown] of [
    ['50', '$50.00'],
    ['44.5', '$44.50'],
  ] as const) {
    // The last row has its own amount, so the one before it shows whether the general price
    // arrived. The loop ends with 44.5 again, as later steps expect $44.50 on the card.
    await periods.getByRole('textbox', { name: 'Price' }).fill(price);
    await periods.getByRole('textbox', { name: 'Price' }).press('Enter');
    await expect(periods.locator('app-period-row').nth(-2)).toContainText(shown);
    await expect(last).toContainText('$20.00');
  }
  await last.getByRole('button', { name: /^Skip/ }).click();
  // Skipping asks twice: first how to go on, then about the payments that aren't linked.
  await tap(page, 'Accept & continue');
  await accept(page, SEPARATE_PAYMENTS);
  await expect(page.getByText('Period was skipped successfully')).toBeVisible();
  // Refuses a different call than before, because restoring a period goes through
  // `recurring_period`.
  await refuseOnce(page, 'recurring_period');
  await last.getByRole('button', { name: /^Restore/ }).click();
  await accept(page, 'Restore period', 'Yes');
  await expect(page.getByText('Unable to restore this period')).toBeVisible();
  // The period must still count as skipped after the refusal, so restoring it is offered again.
  await expect(last.getByRole('button', { name: /^Restore/ })).toBeVisible();
  await periods.getByRole('button', { name: 'Back' }).click();

  await act(page, 'Pause');
  await tap(page, 'Accept & continue');
  await accept(page, SEPARATE_PAYMENTS);
  await expect(page.getByText('Membership has been successfully paused')).toBeVisible();
  await expect(card.getByText('paused', { exact: true })).toBeVisible();
  // The label could have been changed on the screen alone. Loading the page again proves that the
  // pause and the price were stored.
  await openMembershipsOf(page, 'Priya Raman');
  await expect(card.getByText('paused', { exact: true })).toBeVisible();
  await expect(card).toContainText('$44.50');

  await refuseOnce(page, 'membership_management');
  await act(page, 'Resume');
  await accept(page, 'Resume membership', 'Yes');
  await expect(page.getByText('Unable to resume membership')).toBeVisible();
  // A refused "Resume" must not make the card look active.
  await expect(card.getByText('paused', { exact: true })).toBeVisible();
  await act(page, 'Resume');
  await accept(page, 'Resume membership', 'Yes');
  await expect(card.getByText('active', { exact: true })).toBeVisible();

  await act(page, 'Cancel');
  await accept(page, 'move it to history');
  // The questions come one after the other, so the order of these two calls matters.
  await accept(page, SEPARATE_PAYMENTS);
  await expect(page.getByText('Membership has been successfully cancelled')).toBeVisible();
  // A cancelled membership leaves the current list. In the history, `card` then finds the first
  // card of that list.
  await page.locator('app-clients-memberships').getByText('History', { exact: true }).click();
  await expect(card.getByText('cancelled', { exact: true })).toBeVisible();
});

test("an invalid amount can't make a period free, and a new one updates the summary", async ({
  page,
  signIn,
}) => {
  const profile = page.locator('app-clients-setting');
  const charged = page.locator('app-clients-summary app-figures dl > div', { hasText: 'Total charged' });
  // Works in whole cents, so "$1,234.50" becomes 123450. Rounding is needed because a product such
  // as 19.99 * 100 comes out slightly below 1999.
  const cents = async () => Math.round(Number((await charged.innerText()).replace(/[^\d.]/g, '')) * 100);
  const back = (name: string) => page.locator(name).getByRole('button', { name: 'Back' }).first().click();
  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Priya Raman');
  await back('app-clients-services');
  await profile.getByRole('button', { name: 'Summary' }).click();
  await page.locator('app-clients-summary').getByRole('tab', { name: 'Payments' }).click();
  // `cents` reads the text once, and would take a figure that hasn't loaded yet for 0.
  await expect(charged).toContainText(/\d/);
  const before = await cents();
  await back('app-clients-summary');
  await profile.getByRole('button', { name: 'Services' }).click();
  await page.locator('app-clients-services').getByText('Memberships', { exact: true }).first().click();

  await act(page, 'Edit');
  // Finds a period whose amount can still be changed. The row is then identified by its text, as
  // this filter would no longer be reliable once editing has changed the row's buttons.
  const running = page.locator('app-period-row').filter({ has: page.getByRole('button', { name: /^Edit/ }) });
  const row = page.locator('app-period-row', {
    hasText: await running.first().locator('.row-text').innerText(),
  });
  // Drops the currency sign and converts to cents, so "$44.50" becomes 4450. This works for
  // amounts below 1,000, which have no separator.
  const price = Number((await row.locator('.figure').innerText()).slice(1)) * 100;
  // Collects requests from here on, so it has to come before the first attempt to save.
  const sent = sentTo(page, 'membership_management');
  await row.getByRole('button', { name: /^Edit/ }).click();
  // None of these may be read as zero, not even the empty field. Each is reported and stays as
  // typed.
  for (const slip of ['abc', '-50', '']) {
    await row.getByRole('textbox').fill(slip);
    await row.getByRole('button', { name: /^Save/ }).click();
    await expect(page.getByText('Please enter a valid amount')).toBeVisible();
    await expect(row.getByRole('textbox')).toHaveValue(slip);
  }
  const form = page.locator('app-membership-recurring-payment-schedule-component');
  // The letter "o" in place of a zero. If only the leading digit were read, the price would become
  // 2.
  await form.getByRole('textbox', { name: 'Price' }).fill('2o');
  await tap(page, 'Save');
  await expect(form.locator('app-field', { hasText: 'Price' })).toHaveClass(/wrong/);
  // Nothing may have been sent for any of the invalid amounts, neither from the row nor from the
  // form.
  expect(sent).toEqual([]);

  // The form's "Save" stores the amount too, and "Back" asks about it.
  await form.getByRole('textbox', { name: 'Price' }).fill(String(price / 100));
  await row.getByRole('textbox').fill('1');
  await tap(page, 'Save');
  await accept(page, /The new amount for .* is \$1\.00/);
  await expect(page.getByText('Membership has been updated')).toBeVisible();
  // A zero that was really typed is accepted, but has to be confirmed as $0.00. The 2 is discarded
  // with "No", so the next visit must still show $0.00.
  for (const [amount, answer] of [
    ['0', 'Yes'],
    ['2', 'No'],
  ] as const) {
    await act(page, 'Edit');
    await row.getByRole('button', { name: /^Edit/ }).click();
    await row.getByRole('textbox').fill(amount);
    await form.getByRole('button', { name: 'Back' }).click();
    await accept(page, 'save the changes', answer);
    if (answer === 'Yes') await accept(page, /The new amount for .* is \$0\.00/);
    await expect(form).toHaveCount(0);
  }
  await act(page, 'Edit');
  await expect(row).toContainText('$0.00');
  await row.getByRole('button', { name: /^Edit/ }).click();
  await row.getByRole('textbox').fill('3');
  // Leaving for "Pause" asks about the open amount just like "Back" does, and the pause page opens
  // after it has been stored.
  await tap(page, 'Pause');
  await accept(page, 'save the changes', 'Yes');
  await accept(page, /The new amount for .* is \$3\.00/);
  const pause = page.locator('app-membership-pause-component');
  await expect(pause).toBeVisible();
  await pause.getByRole('button', { name: 'Back' }).click();
  await expect(row).toContainText('$3.00');
  await form.getByRole('button', { name: 'Back' }).click();
  await back('app-clients-services');
  await profile.getByRole('button', { name: 'Summary' }).click();
  // One period now costs $3.00 instead of its old price. With an old price of $44.50, the total
  // would fall by 4450 cents and rise by 300. Polling allows for a summary that is still loading.
  await expect.poll(cents).toBe(before - price + 300);
});

test('a free membership can be extended without a price', async ({ page, signIn, owner }) => {
  // The client has no last name, which the question at the end has to cope with.
  const { new_id: client_id } = await owner.set('client', { first: 'Cher', status: 'active' });
  const [{ id: membership_id }] = Object.values<{ id: string }>(await owner.get('services_memberships'));
  const periods = { term_period: '7', count_sessions_period: '7', count_classes_period: '7' };
  // `owing` is 0, so there is no price to enter, and the form must still let the duration be
  // changed.
  const custom_fields = { membership_name: 'Friends', owing: 0, term_count: 4, ...periods };
  const sale = { client_id, membership_id, start_date: dayAhead(1), custom_fields };
  await owner.set('assign_membership', sale);
  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Cher');
  await act(page, 'Edit');
  await page.getByLabel('Membership duration').fill('6');
  await tap(page, 'Save');
  await expect(cards(page)).toContainText('Duration: 6 Weeks');
  await act(page, 'Pause');
  // The question mark follows the first name directly, so neither a gap nor a placeholder may
  // stand in for the last name.
  await expect(page.getByText('pause this membership for Cher?')).toBeVisible();
});

/** What the client has been charged and has paid, according to the service. */
async function accountOf(url: string, name: string): Promise<string> {
  // Signs in separately from the page, so the figures come from the service and not from the app.
  // They are returned as one text, the charged sum before the paid one, in the form "78.00 39.00".
  const owner = await new Visitor(url).signIn('owner@example.com');
  const clients: Record<string, { id: string; first: string }> = await owner.get('clients');
  const client = Object.values(clients).find(({ first }) => first === name);
  const account = await owner.get('clientsummary', { summary_client_id: client?.id });
  return `${account.owing_reconciled} ${account.total_paid}`;
}

test('a membership begins on the chosen day, even in summer', async ({ page, signIn, owner }) => {
  // Otherwise the client's bookings would lead to questions that this test doesn't answer.
  await removeBookings(owner, 'Noor');
  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Noor Haddad');
  // July of the next year is in the future whenever the test runs.
  const year = new Date().getFullYear() + 1;
  // Both ways to move the start are tried. The days differ, so the second check can't pass on the
  // result of the first.
  for (const [action, day] of [
    ['Change start date', '15'],
    ['Edit', '20'],
  ] as const) {
    await act(page, action);
    await page.getByLabel(/^Start date/).fill(`${year}-07-${day}`);
    await tap(page, 'Save');
    await expect(cards(page).first()).toContainText(`Start: ${day} Jul ${year}`);
  }
  await openMembershipsOf(page, 'Noor Haddad');
  await expect(cards(page).first()).toContainText(`Start: 20 Jul ${year}`);
  await act(page, 'Edit');
  // Midnight on 20 July in London is 23:00 on 19 July in UTC. A conversion in between would
  // therefore show a period that begins on the 19th.
  await expect(page.locator('app-period-row').first()).toContainText(`20 July, ${year} - 26 July, ${year}`);
});

test('a failed payment can be retried, and a payment skipped without its charge', async ({
  page,
  signIn,
  service,
}) => {
  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Hannah Lindqvist');
  // The sums are taken before anything changes, as the final check is relative to them.
  const [charged, paid] = (await accountOf(service.url, 'Hannah')).split(' ').map(Number);
  await act(page, 'Edit');
  const row = page.locator('app-period-row', { hasText: 'Failed' });
  await row.getByRole('button', { name: /^Retry/ }).click();
  await accept(page, "Hannah Lindqvist's Card stored on file for the total amount of $39", 'Yes');
  await expect(page.getByText('$39.00 has been paid')).toBeVisible();
  // Wait for the rows to be back first. An empty list has no failed row either, and would satisfy
  // the next check too early.
  await expect(page.locator('app-period-row').first()).toBeVisible();
  await expect(row).toHaveCount(0);
  await page.locator('app-period-row').getByRole('button', { name: /^Skip/ }).first().click();
  // Skips the payment but keeps the charge, so what the client owes must not go down.
  await tap(page, 'Skip payment only');
  await expect(page.getByText('Period was skipped successfully')).toBeVisible();
  // Only the retried $39 may be added, and only to the paid sum: "78.00 39.00" would become "78.00
  // 78.00".
  const account = [charged, Number(paid) + 39].map((sum) => Number(sum).toFixed(2)).join(' ');
  expect(await accountOf(service.url, 'Hannah')).toBe(account);
});

test("late replies never show for another client, and going back doesn't stop a change", async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Lucia Ferreira');
  const save = await hold(page, '**/data/set/membership_management/');
  await act(page, 'Resume');
  await accept(page, 'Resume membership', 'Yes');
  // The change has to be on its way before the page is left, or there would be nothing to
  // continue.
  await save.isSent;
  await page.goBack();
  await expect(page).toHaveURL(/clients-setting/);
  const message = page.getByText('Membership has been successfully resumed');
  // The wait for the message starts together with the release, so that a message that is shown
  // only briefly isn't missed.
  await Promise.all([save.release(), expect(message).toBeVisible()]);
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  const memberships = page.locator('app-clients-services').getByText('Memberships', { exact: true }).first();
  await memberships.click();
  await expect(cards(page).first().getByText('active', { exact: true })).toBeVisible();

  // Moves through the app with taps alone. Loading the page, as `openMembershipsOf` does, would
  // abandon the held request, and its reply could no longer arrive late.
  const open = async (name: string) => {
    await page.locator('app-clients-list').getByRole('searchbox').fill(name);
    await page.locator('app-clients-list').getByRole('button', { name }).click();
    await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
    await memberships.click();
  };
  await page.goto('/clients-list');
  const list = await hold(page, '**/data/get/client_memberships/');
  await open('Aaliyah Brooks');
  await list.isSent;
  // Goes back one page at a time, so the services have to be closed before the profile below them.
  for (const place of ['services', 'setting'])
    await page.locator(`app-clients-${place}`).getByRole('button', { name: 'Back' }).first().click();
  await open('Ben Carter');
  // A list with one entry means exactly one card. After the first client's reply is released, the
  // second client's card must still be the one shown.
  await expect(cards(page)).toContainText(['Off-peak']);
  await list.release();
  await expect(cards(page)).toContainText(['Off-peak']);
});

test.describe('at Debitsuccess', () => {
  // Applies to the tests of this group and decides which payment provider the business uses.
  test.use({ business: { payment_gateway: 'debitsuccess' } });

  test('payments are set up in its form, and skipping one can cost a fee', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    await openMembershipsOf(page, 'Tomas Rivera');
    await act(page, 'Setup linked Debitsuccess payment schedule');
    await page.getByLabel('Name on card').fill('Tomas Rivera');
    await page.getByLabel('Card number').fill('4242424242424242');
    await page.getByLabel('I authorise payments').check();
    await page.getByLabel('I have read the').check();
    await tap(page, 'Create recurring payment');
    await expect(
      page.getByText('Linked Debitsuccess payment schedule has been set up for the membership'),
    ).toBeVisible();
    await tap(page, 'Proceed');
    await expect(cards(page).first().getByText('View payments schedule')).toBeVisible();

    await act(page, 'Edit');
    // With a linked schedule, the price can't be changed here.
    await expect(page.getByRole('textbox', { name: 'Price' })).toBeDisabled();
    await page.locator('app-period-row').getByRole('button', { name: /^Skip/ }).last().click();
    await page.getByRole('switch', { name: 'Add suspension fee' }).check();
    await page.getByRole('textbox', { name: 'Suspension fee' }).fill('7.5');
    // Begins to collect just before the skip, so that the list holds this one request.
    const sent = sentTo(page, 'recurring_period');
    await tap(page, 'Skip both payment & charge');
    await expect(page.getByText('Period was skipped successfully')).toBeVisible();
    // The fee arrives as a number, and the charge is skipped along with the payment. The list must
    // match completely, so a second request would fail the test.
    expect(sent).toEqual([expect.objectContaining({ susp_fee: 7.5, skip_charge: 1 })]);
    await tap(page, 'Remove Debitsuccess payment schedule');
    await accept(page, 'It will not remove the membership itself', 'Yes');
    // Removing the schedule leaves the membership in place, which is why its card is still looked
    // up here.
    await expect(cards(page).first().getByText('View payments schedule')).toBeHidden();
  });
});

test.describe('at Paysmart', () => {
  test.use({ business: { payment_gateway: 'paysmart' } });

  test('payments that are no longer linked continue, and the business is told when it cancels', async ({
    page,
    signIn,
  }) => {
    await signIn('owner@example.com');
    await openMembershipsOf(page, 'Hannah Lindqvist');
    await act(page, 'Edit');
    await tap(page, 'Remove Paysmart payment schedule');
    await accept(page, 'Removing the Paysmart linked recurring payments', 'Yes');
    await expect(
      page.getByText('Linked paysmart payment schedule has been removed from the membership'),
    ).toBeVisible();
    await expect(cards(page).first().getByText('View payments schedule')).toBeHidden();
    // The schedule is no longer linked, so cancelling the membership can't end its payments.
    await act(page, 'Cancel');
    await accept(page, 'move it to history');
    // This message is closed and not accepted: the business is only told that the payments have to
    // be dealt with separately.
    await accept(page, 'will also need to be applied on the payment schedule separately', 'Close');
  });
});

test('cancelling a membership updates the number of its clients', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Services').click();
  await page.getByRole('button', { name: 'Memberships' }).click();
  const counts = page.locator('app-services-membership-list').getByRole('button', { name: /Active Clients/ });
  await expect(counts.first()).toContainText('5');
  await counts.first().click();
  const holders = page.locator('app-services-membership-actives');
  await expect(holders.locator('app-membership-client-item')).toHaveCount(5);
  // The card is chosen by its client, because this list holds the memberships of several people
  // and `act` would take the first one.
  await holders.getByRole('button', { name: 'Actions for Tomas Rivera' }).click();
  await page.getByRole('menuitem', { name: 'Cancel', exact: true }).click();
  await accept(page, 'move it to history');
  await expect(holders.locator('app-membership-client-item')).toHaveCount(4);
  await holders.getByRole('button', { name: 'Back' }).click();
  // The list behind was loaded before the cancellation, so its number has to be updated as well.
  await expect(counts.first()).toContainText('4');
});

test("cancelling a membership lists the bookings that it won't pay for", async ({ page, signIn, owner }) => {
  const { id: client_id } = (await owner.set('client', { first: 'Eve', last: 'Booked' })).new_client;
  const [{ id: membership_id }] = await owner.get('services_memberships');
  // Pays for five classes in each period of seven days, and for no sessions.
  const credits = {
    count_classes: 5,
    count_classes_period: '7',
    count_sessions: 0,
    count_sessions_period: '7',
  };
  await owner.set('assign_membership', {
    client_id,
    membership_id,
    start_date: dayAhead(),
    custom_fields: { ...credits, owing: 0, term_count: 4, term_period: '7' },
  });
  // The service's reply to the sale isn't used. The id that bookings refer to is read from the
  // client's memberships, of which this new client has one.
  const [{ id: membership_owing_id }] = await owner.get('client_memberships', { client_id });
  // A booking takes two steps: the class is created with the client in it, and is then assigned to
  // the membership that pays for it.
  const book = async (description: string, date: string) => {
    const { id: event_id } = await save(owner, newClass({ description, date, clients: [client_id] }));
    await owner.set('save_subs', { event_id, subs: { [client_id]: { membership_owing_id } } });
    return event_id;
  };
  // The membership begins today with periods of seven days, so day 2 falls into the running period
  // and day 9 into the next one.
  await book('This week', dayAhead(2));
  const unpaid = await book('Next week', dayAhead(9));

  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Eve Booked');
  await act(page, 'Cancel');
  const question = page.locator('ion-alert');
  // The name has to follow the colon directly, so the class of this week can't be listed ahead of
  // it. It lies in the period that is already running.
  await expect(question).toContainText(/have to be paid for in another way:\s*Next week, .*6:00 PM/);
  await page.getByRole('button', { name: 'Accept', exact: true }).click();
  await expect(page.getByText('Membership has been successfully cancelled')).toBeVisible();
  // Cancelling removes the payment for the booking, not the booking itself: the client must still
  // have a place in the class.
  const { event_clients } = await read(owner, unpaid);
  expect(event_clients.map((spot) => spot.client_id)).toEqual([client_id]);

  await page.getByRole('tab', { name: 'History' }).click();
  await act(page, 'Delete');
  // Deleting from the history asks separately, with a number of bookings instead of their names.
  // The test ends by declining.
  await expect(question).toContainText('1 upcoming booking will have to be paid for in another way.');
  await page.getByRole('button', { name: 'No', exact: true }).click();
});
