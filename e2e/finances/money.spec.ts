/*
 * Takes payments, charges, refunds and receipts through the app's screens and checks what the
 * lists and totals show afterwards. Totals are compared as differences in cents from the values at
 * the start of a test. Several tests intercept requests with page.route to refuse them, lose their
 * replies or record what was loaded. One test also uses the owner fixture to create packages and
 * to check which of them are left. The helpers for opening a finance list and answering a question
 * are shared, and each test signs in for itself.
 */
import type { Page } from '@playwright/test';
import { format } from 'date-fns';
import { dayAhead } from '../days.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

/**
 * Needs the tab bar on the screen, so the tests call it right after signing in.
 */
const open = async (page: Page, list: string) => {
  await page.getByRole('tablist').getByText('Finances').click();
  await page.locator('app-finances-menu').getByRole('button', { name: list }).click();
};
/**
 * Waits until the question is gone, so that the next step can't meet it. This doesn't suit
 * questions that are followed by a second one, so the tests with such refunds tap the buttons
 * themselves.
 */
const answer = async (page: Page, name: 'Yes' | 'No') => {
  await page.getByRole('button', { name, exact: true }).click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
};

test("a client's payments, charges and refunds add up to the cent", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.locator('app-clients-list').getByRole('searchbox').fill('Isaac');
  await page.locator('app-clients-list').getByRole('button', { name: 'Isaac Adeyemi' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();

  const list = page.locator('app-clients-transactions');
  const rows = list.locator('.row');
  const tile = (label: string) => list.locator('app-money-tiles > div', { hasText: label }).locator('b');
  // Without rounding, 0.29 * 100 would be slightly less than 29, and the exact comparisons below
  // would fail.
  const sum = async (label: string) =>
    Math.round(Number((await tile(label).innerText()).replace(/[$,]/g, '')) * 100);
  // The two sums below are read only once. An empty tile would be taken as 0 and make every later
  // difference wrong.
  await expect(tile('Payments total')).toHaveText(/\d/);
  const [charged, paid] = [await sum('Charges total'), await sum('Payments total')];
  // Takes the change in cents since the start, not since the last call. After a payment of $16.99
  // and a charge of $0.29, that is (29, 1699). It polls, as the tiles may change a little later
  // than the form closes.
  const expectSums = async (charges: number, payments: number) => {
    await expect.poll(() => sum('Charges total')).toBe(charged + charges);
    await expect.poll(() => sum('Payments total')).toBe(paid + payments);
  };

  // A stored card is charged once, however often Save is tapped.
  const form = page.locator('app-add-payment-modal');
  await list.getByRole('button', { name: 'New transaction' }).click();
  await form.getByLabel('Payment amount').fill('16.99');
  // Markup in the notes must appear as typed. The row is found by exactly this text below, which
  // wouldn't match if the tags were rendered.
  await form.getByLabel('Payment notes').fill('<b>Grips</b> & <i onclick="alert()">tape</i>');
  let sent = 0;
  // Adds 1 for a matching address and 0 for others. As endsWith looks at the whole ending,
  // requests to payment_refund aren't counted.
  page.on('request', (request) => (sent += Number(request.url().endsWith('/data/set/payment/'))));
  // The second tap must not open a second question: with two Yes buttons on the page, the click in
  // answer would fail.
  await form.getByRole('button', { name: 'Save' }).dblclick();
  await answer(page, 'Yes');
  await expect(form).toHaveCount(0);
  await expectSums(0, 1699);
  expect(sent).toBe(1);
  const row = rows.filter({ hasText: '<b>Grips</b> & <i onclick="alert()">tape</i>' });
  await expect(row).toContainText('+ $16.99');

  await list.getByRole('button', { name: 'New transaction' }).click();
  await form.getByRole('tab', { name: 'New charge' }).click();
  // Saving the empty charge must only show the message. The form stays open, and the next lines
  // fill it in.
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await form.getByLabel('Charge amount').fill('0.29');
  await form.getByLabel('Charge notes').fill('Chalk');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);
  await expectSums(29, 1699);

  // If the service rejects a refund, nothing changes.
  const refusal = {
    message: 'payment_refund',
    error: 'Closed',
    result: { payment_refund: { error: 'Closed' } },
  };
  // Because of the limit of one time, only the first refund gets this reply. The second pass of
  // the loop reaches the service.
  await page.route('**/data/set/payment_refund/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  // This is outside the loop because the second pass uses the menu that is still open.
  await row.getByRole('button').first().click();
  for (const isTaken of [false, true]) {
    // The menu stays open after a refusal.
    await page.getByRole('menuitem', { name: 'Refund' }).click();
    await answer(page, 'Yes');
    await expect(page.getByText(isTaken ? 'has been refunded successfully' : 'Closed')).toBeVisible();
    await expect(row.getByText('(Refunded)')).toHaveCount(isTaken ? 1 : 0);
  }
  await row.getByRole('button', { name: 'Help' }).click();
  await expect(page.getByText(/\$16\.99 (has been|was) refunded/)).toBeVisible();
  // The refund takes the payment out of the total again, from 1699 to 0 cents above the start,
  // while the charge of 29 cents remains.
  await expectSums(29, 0);

  await rows.filter({ hasText: 'Chalk' }).getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await answer(page, 'Yes');
  await expect(rows.filter({ hasText: 'Chalk' })).toHaveCount(0);
  // With the payment refunded and the charge removed, both totals are back at their starting
  // values.
  await expectSums(0, 0);
});

// Save stores the entries without a question, while Back asks about each one, and Yes saves it.
// Both ways must end with the same two rows.
for (const way of ['Save', 'Back'])
  test(`a payment and a charge entered together are both saved with "${way}"`, async ({ page, signIn }) => {
    await signIn('owner@example.com');
    await page.getByRole('tablist').getByText('Clients').click();
    await page.getByRole('button', { name: 'Client Management' }).click();
    await page.locator('app-clients-list').getByRole('button', { name: 'Ben Carter' }).click();
    await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
    const rows = page.locator('app-clients-transactions .row');
    await page.getByRole('button', { name: 'New transaction' }).click();
    const form = page.locator('app-add-payment-modal');
    await form.getByLabel('Payment type').selectOption('Cash');
    await form.getByLabel('Payment amount').fill('15');
    await form.getByLabel('Payment notes').fill('Paid at the desk');
    await form.getByRole('tab', { name: 'New charge' }).click();
    await form.getByLabel('Charge amount').fill('12');
    await form.getByLabel('Charge notes').fill('Locker key');
    await form.getByRole('button', { name: way, exact: true }).click();
    const yes = page.getByRole('alertdialog').getByRole('button', { name: 'Yes' });
    if (way === 'Back') await yes.click();
    // The other one is shown next, and the saved one can't be saved again.
    await expect(form.getByRole('tab')).toHaveCount(0);
    // The check before this waits until the tabs are gone, so this tap is meant for the second
    // entry. With Back, the question about that entry comes by itself, without another tap on
    // Back.
    await (way === 'Back' ? yes : form.getByRole('button', { name: way })).click();
    await expect(form).toHaveCount(0);
    for (const text of ['Paid at the desk', 'Locker key'])
      await expect(rows.filter({ hasText: text })).toHaveCount(1);
  });

test('a receipt can be downloaded without revealing the session token', async ({ page, context, signIn }) => {
  // Collects console messages and the addresses of newly opened pages. The listeners are added
  // before signing in, so they also cover the login.
  const seen: string[] = [];
  page.on('console', (message) => seen.push(message.text()));
  context.on('page', (other) => seen.push(other.url()));
  await signIn('owner@example.com');
  await open(page, 'Payments');
  const rows = page.locator('app-payments .row');
  const pending = rows.filter({ hasText: 'From the old mandate' }).locator('.money').first();
  // Older payments are loaded by scrolling, so this scrolls and looks again until the row is
  // there. The short timeout makes a miss lead quickly to the next scroll.
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded();
    await expect(pending).toHaveText(/\+\$65\.00\s*Pending/, { timeout: 500 });
  }).toPass();
  await page.locator('app-payments .row button').first().click();
  // Both waits must start before the tap, or a quick request or download could be missed.
  const receipt = page.waitForRequest('**/downloadreceiptpdf**');
  const saved = page.waitForEvent('download');
  await page.getByRole('menuitem', { name: 'Download receipt (PDF)' }).click();
  // If the request has no such parameter, this is an empty string, and the check of the length
  // below fails.
  const token = new URL((await receipt).url()).searchParams.get('t') ?? '';
  expect((await saved).suggestedFilename()).toMatch(/^Payment \d+\.pdf$/);
  await expect(page.getByText('File download completed')).toBeVisible();
  expect(token.length).toBeGreaterThan(8);
  // Joins the address of the download, the address and HTML of the page and everything collected
  // so far, so one check covers them all.
  expect([(await saved).url(), page.url(), await page.content(), ...seen].join()).not.toContain(token);

  await page.route('**/downloadreceiptpdf**', (route) => route.abort(), { times: 1 });
  await page.locator('app-payments .row button').first().click();
  await page.getByRole('menuitem', { name: 'Download receipt (PDF)' }).click();
  await expect(page.getByText('An error occurred. Please try again!')).toBeVisible();

  // Going back first closes the menu, and only then leaves the page.
  await page.locator('app-payments .row button').first().click();
  // The menu must be open before going back, or the first step back would already leave the page.
  await expect(page.getByRole('menuitem', { name: 'Remove' })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('menuitem')).toHaveCount(0);
  await expect(page).toHaveURL(/finances\/payments$/);
  await page.goBack();
  await expect(page.locator('app-finances-menu')).toBeVisible();
});

test.describe('with 20,000 payments', () => {
  // Applies only to the tests in this block; the others run without these extra payments.
  test.use({ furtherPayments: 20_000 });

  test('the list has each payment once, even after one is removed', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    // Holds the id of each payment as the service delivers it, including any duplicates, to
    // compare with the rows on the screen.
    const ids: string[] = [];
    await page.route('**/data/get/payments/', async (route) => {
      const response = await route.fetch();
      const { result } = await response.json();
      ids.push(...result.payments.map(({ id }: { id: string }) => id));
      // Passes the real reply on unchanged. The ids are recorded before the app gets it, so for a
      // moment there can be more ids than rows.
      await route.fulfill({ response });
    });
    await open(page, 'Payments');
    const rows = page.locator('app-payments .row');
    // Scrolls to the last row to load more, and waits for new rows before scrolling again. It
    // fails if the list stops growing before it has the given number of rows.
    const reach = async (count: number) => {
      while ((await rows.count()) < count) {
        const before = await rows.count();
        await rows.last().scrollIntoViewIfNeeded();
        await expect.poll(() => rows.count()).toBeGreaterThan(before);
      }
    };
    await reach(100);
    await expect.poll(async () => ids.length - (await rows.count())).toBe(0);
    // A set drops duplicates, so the sizes are equal only if no id was delivered twice.
    expect(new Set(ids).size).toBe(ids.length);

    const cash = rows.filter({ hasText: 'Cash' }).first();
    // Rows that are still arriving would change the count and spoil the comparison with before -
    // 1.
    await settle(page);
    const before = await rows.count();
    await cash.getByRole('button').click();
    await page.getByRole('menuitem', { name: 'Remove' }).click();
    await answer(page, 'Yes');
    await expect(rows).toHaveCount(before - 1);
    // After the removal, this needs 31 more rows. With 20 in a request, that takes more than one
    // load, each of which must continue at the right place.
    await reach(before + 30);
    // The list has all loaded payments except the removed one, and none was loaded twice.
    await expect.poll(async () => ids.length - (await rows.count())).toBe(1);
    expect(new Set(ids).size).toBe(ids.length);

    await page.locator('app-payments').getByRole('button', { name: 'Filter' }).click();
    const filter = page.locator('app-payment-filter-modal');
    await filter.getByLabel('Payment category').selectOption('Classes');
    const request = page.waitForRequest('**/data/get/payments/');
    await filter.getByRole('button', { name: 'Save' }).click();
    // A new filter must start the list from the beginning, with offset 0 and not the number of
    // rows loaded so far.
    const { offset, limit, filter_categories_ids } = JSON.parse((await request).postData() ?? '');
    expect([offset, limit, filter_categories_ids.length]).toEqual([0, 20, 1]);
    // Exactly 20 rows means that the filtered page has replaced the earlier rows instead of being
    // added to them.
    await expect(rows).toHaveCount(20);
    await expect(rows.filter({ hasText: 'Classes' })).toHaveCount(20);
  });
});

test('a refund asks whether the client keeps what was paid for', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  const clients: { id: string; last: string }[] = await owner.get('clients');
  const client_id = clients.find(({ last }) => last === 'Adeyemi')?.id;
  const [service] = await owner.get('services_packages');
  // The two packages differ only in their names, which later identify both the row of the payment
  // and the package. The 99 is the amount that the refund question shows as $99.00.
  for (const package_name of ['Kept', 'Ended'])
    await owner.set('assign_package', {
      client_id,
      package_id: service.id,
      collect_pay_now_for_package: 1,
      custom_fields: { package_name, count_sessions: 5, count_classes: 0, owing: 99 },
    });
  await open(page, 'Payments');
  const list = page.locator('app-payments');
  const refund = async (name: string, button: string) => {
    await list.locator('.row', { hasText: name }).getByRole('button').first().click();
    await page.getByRole('menuitem', { name: 'Refund' }).click();
    // Matches the first question and the one that follows it. The text is checked before each tap,
    // so the last button is only tapped once the second question is shown.
    const question = page.locator('ion-alert');
    await expect(question).toContainText("refund $99.00 to Isaac Adeyemi's Card?");
    await question.getByRole('button', { name: 'Yes' }).click();
    await expect(question).toContainText(`This payment was for ${name}. If`);
    await question.getByRole('button', { name: button }).click();
  };
  // Closing the question refunds nothing.
  await refund('Ended', 'Close');
  // This also shows that the payment can still be refunded after the question was closed.
  await refund('Ended', 'End it');
  await expect(page.getByText('has been refunded successfully')).toBeVisible();
  // Wait until the message is gone, or the check after the next refund could pass because of the
  // old one.
  await expect(page.getByText('has been refunded successfully')).toHaveCount(0);
  await refund('Kept', 'Keep it');
  await expect(page.getByText('has been refunded successfully')).toBeVisible();
  const held: { name: string }[] = await owner.get('client_packages', { client_id, page: 1 });
  // Other packages of the client are ignored. Of the two bought here, only the one that was kept
  // may be left.
  expect(held.map(({ name }) => name).filter((name) => /Kept|Ended/.test(name))).toEqual(['Kept']);
});

test('an older payment shows at once that it was refunded today', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await open(page, 'Payments');
  const rows = page.locator('app-payments .row', { hasText: 'Stripe' });
  // Leaves out rows with the date that the form must show for the refund, so the payment's own
  // date can't be confused with it.
  const row = rows.filter({ hasNotText: format(dayAhead(), 'dd MMM yyyy') }).first();
  await row.getByRole('button').click();
  await page.getByRole('menuitem', { name: 'Refund' }).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  // A text given as a string is matched regardless of case, so this also finds "(Refunded)".
  const refunded = page.locator('app-payments .row', { hasText: '(refunded)' }).first();
  // On some weekdays, the demo's payment was for an item, and the app asks about that.
  const question = page
    .getByRole('alertdialog')
    .getByRole('button', { name: /^(Refund|Keep it|Keep charge)$/ });
  // isVisible doesn't wait, so first wait until either the second question or the refunded row is
  // there.
  await expect(question.or(refunded)).toBeVisible();
  if (await question.isVisible()) await question.click();
  await refunded.getByRole('button').click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const form = page.locator('app-payment-modal');
  await expect(form).toContainText(`has been refunded on ${dayAhead()}`);
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(form).toHaveCount(0);
});

test('a payment is listed after its form is closed, even if the reply to it was lost', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await open(page, 'Balances');
  await page.getByRole('button', { name: 'Abigail Thornton' }).click();
  const history = page.locator('app-transaction-list');
  await history.getByRole('button', { name: 'New transaction' }).click();
  const form = page.locator('app-add-payment-modal');
  await form.getByLabel('Payment amount').fill('61.25');

  // The request is carried out by the service, and only its reply is lost. The payment exists
  // although the app sees an error.
  await page.route('**/hapi/**', async (route) => {
    await route.fetch();
    await route.abort();
  });
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  // Waits for handlers that are still running. From here on, replies reach the app again, which it
  // needs to load the new payment.
  await page.unrouteAll({ behavior: 'wait' });
  await form.getByRole('button', { name: 'Back' }).click();
  // The payment isn't sent again, so the row below must come from the request whose reply was
  // lost. If it were listed twice, the last check would fail, as it accepts only one match.
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(history.getByText('+ $61.25')).toBeVisible();
});
