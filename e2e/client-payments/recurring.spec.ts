/*
 * Follows recurring card payments on the Stripe tab through their whole life: adding, editing,
 * skipping, pausing, ending, failing and retrying. The small helpers at the top find rows, periods
 * and buttons, `act` picks an action from a payment's menu, and `confirm` answers the question
 * that follows. `account` reads the total paid and the newest collected payment, so that tests can
 * compare the money before and after a change. Other tests cover staff with fewer rights, a save
 * that outlasts its page, and a change made in another session.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { openGateway } from './open-gateway.ts';

// The phone's time zone must not affect the days, nor which payments are skipped.
test.use({ timezoneId: 'America/Los_Angeles' });

/**
 * Other lists in the client's finances use the class `row` too, so the rows are looked up inside
 * this element.
 */
const LIST = 'app-clients-recurring-card-payments-component';
const rows = (page: Page) => page.locator(`${LIST} .row`);
/**
 * `hasText` finds any part of the row's text, so a marker such as '(ended)' works as well as a
 * name.
 */
const row = (page: Page, name: string) => rows(page).filter({ hasText: name });
const periods = (page: Page) => page.locator('app-period-row');
/**
 * Reads the texts at once without waiting, so callers first assert that the periods are there.
 */
const days = (page: Page) => periods(page).locator('.row-text').allInnerTexts();
/**
 * For a regular expression `exact` has no effect: `/^Retry/` matches by the start of the name.
 */
const tap = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });

async function act(page: Page, name: string, action: string): Promise<void> {
  // The button is named after the payment and opens a menu. The menu's items are looked up in the
  // whole page, not in the list.
  await page.locator(LIST).getByRole('button', { name, exact: true }).click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
}

/** Confirms a question, and checks that the change was made. */
async function confirm(page: Page, done: string): Promise<void> {
  // `done` is whatever text should follow the answer. Two tests pass a message that says nothing
  // was changed, such as 'Unable to remove this period'.
  await tap(page, 'Yes');
  await expect(page.getByText(done)).toBeVisible();
}

/**
 * Drops everything but digits and points: '$1,234.50' becomes 1234.5 and then 123450. Whole cents
 * make differences exact, which fractions of dollars aren't. A minus sign is dropped too, so this
 * suits only amounts that aren't negative.
 */
const cents = (text: string) => Math.round(Number(text.replace(/[^\d.]/g, '')) * 100);

/**
 * The client's total payments according to the transactions, and the last payment that the provider
 * collected.
 */
async function account(page: Page): Promise<{ readonly paid: number; readonly last: string }> {
  // Visits the tabs in a fixed order and finishes on 'Recurring payments', so callers continue
  // from that list wherever they were before.
  await tab(page, 'Transactions').click();
  const sum = page.locator('app-clients-transactions app-money-tiles > div', { hasText: 'Payments total' });
  // The tile can be there before its amount is, and `innerText` would then read a text without
  // digits, which `cents` turns into 0.
  await expect(sum).toContainText(/\d/);
  await expect(page.locator('app-clients-transactions .row').first()).toBeVisible();
  // Until then, the page may show the amounts from the last visit.
  await settle(page);
  const paid = cents(await sum.locator('b').innerText());
  await tab(page, 'Stripe').click();
  await tab(page, 'Card payments').click();
  await settle(page);
  // The first row is taken as the newest payment. Its text is read once, so the list has to have
  // settled before.
  const last = await page.locator('app-clients-stripe .row').first().innerText();
  await tab(page, 'Recurring payments').click();
  return { paid, last };
}

test('a recurring payment is added, changed and ended, and the account always matches', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openGateway(page, 'Stripe');
  const before = await account(page);
  await tab(page, 'Settings').click();
  await tap(page, 'New recurring payment');
  // Saves the empty form first, which must be refused.
  await tap(page, 'Save');
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await page.getByLabel('Payment name').fill('Rent');
  // A date in the past must give a message and no preview, so the hint about the missing details
  // stays.
  await page.getByLabel('Start date').fill('2024-02-01');
  await expect(page.getByText('Start date must not be in the past')).toBeVisible();
  await expect(page.getByText('Enter the start date, payment term and amount above.')).toBeVisible();
  await page.getByLabel('Start date').fill(dayAhead());
  await page.getByLabel('Number of payments').fill('4');
  await page.getByLabel('Payment amount').fill('10.01');
  await page.getByLabel('Payment amount').blur();
  // An array demands exactly this many rows in this order, so it checks the number of payments as
  // well as the amounts.
  await expect(periods(page)).toHaveText([/10.01/, /10.01/, /10.01/, /10.01/]);
  // Kept to compare with the schedule after saving. A day that moved because of the browser's time
  // zone would show up there.
  const previewed = await days(page);
  // Skips the second period while the payment is still a draft. The saved schedule must remember
  // this, since 'Restore' is offered for the same period below.
  await periods(page).nth(1).getByRole('button').click();
  await tap(page, 'Save');
  await expect(page.getByText('Recurring payment added')).toBeVisible();
  await expect(row(page, 'Rent')).toContainText('$10.01');
  const { paid, last } = await account(page);
  // Only the first period has been collected: $10.01 makes the total 1001 cents higher, and the
  // newest payment carries the name. With both values in one array, a failure shows both.
  expect([paid - before.paid, last]).toEqual([1001, expect.stringContaining('Rent')]);

  await act(page, 'Rent', 'Edit');
  await expect(periods(page)).toHaveText([/10.01\(Paid\)/, /10.01/, /10.01/, /10.01/]);
  expect(await days(page)).toEqual(previewed);
  await periods(page).nth(1).getByRole('button', { name: 'Restore' }).click();
  await confirm(page, 'Period was restored successfully');
  // Opens the amount of the fourth period and then skips that period instead, to see that this
  // also closes the text box.
  await periods(page).nth(3).getByRole('button', { name: 'Edit' }).click();
  await expect(periods(page).getByRole('textbox')).toBeVisible();
  await periods(page).nth(3).getByRole('button', { name: 'Skip' }).click();
  await confirm(page, 'Payment period has been removed successfully');
  await expect(periods(page).getByRole('textbox')).toHaveCount(0);
  await page.getByLabel('Payment amount').fill('12.5');
  await page.getByLabel('Payment amount').blur();
  // The paid period keeps the amount that was taken. The other three follow the new one, and the
  // list still has four rows after the skip.
  await expect(periods(page)).toHaveText([/10.01\(Paid\)/, /12.50/, /12.50/, /12.50/]);
  // One of them can stay at the old amount.
  await periods(page).nth(1).getByRole('button', { name: 'Edit' }).click();
  // This amount is set before the form is saved, so the general $12.50 must not overwrite it in
  // the second period.
  await page.getByRole('textbox', { name: 'Amount for' }).fill('10.01');
  await periods(page).nth(1).getByRole('button', { name: 'Save' }).click();
  await expect(periods(page)).toHaveText([/10.01\(Paid\)/, /10.01/, /12.50/, /12.50/]);
  await tap(page, 'Save');
  await expect(page.getByText('Payment amount has been updated successfully')).toBeVisible();
  // The form has been saved by now, so changing a single period is a change of its own, with its
  // own message.
  await periods(page).nth(2).getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Amount for' }).fill('5');
  await periods(page).nth(2).getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Amount has been changed successfully')).toBeVisible();
  // The anchors make each row start with its current amount. The paid, the individually set and
  // the regular amounts must all stand side by side.
  await expect(periods(page)).toHaveText([/^\$10.01\(Paid\)/, /^\$10.01/, /^\$5.00/, /^\$12.50/]);
  const shown = await periods(page).allInnerTexts();
  await page.locator('ion-modal').getByRole('button', { name: 'Back' }).click();
  // The list shows the regular amount, not the $10.01 or $5.00 that hold for single periods.
  await expect(row(page, 'Rent')).toContainText('$12.50');
  await act(page, 'Rent', 'View schedule');
  // The schedule for viewing must read the same as the one for editing. `allInnerTexts` doesn't
  // wait, so it is polled until the texts agree.
  await expect.poll(() => periods(page).allInnerTexts()).toEqual(shown);
  await page.locator('ion-modal').getByRole('button', { name: 'Back' }).click();

  await act(page, 'Rent', 'Pause');
  await page.getByRole('switch', { name: 'Set pause date range' }).check();
  // The range is left as the form suggests it, and the payment must count as paused at once, with
  // an end date.
  await tap(page, 'Pause');
  await expect(page.getByText('Recurring payment has been paused successfully')).toBeVisible();
  await expect(row(page, 'Rent')).toContainText(/\(paused\)\s*\(until /);
  await act(page, 'Rent', 'Resume');
  await confirm(page, 'Recurring payment has been resumed successfully');
  await expect(row(page, 'Rent')).not.toContainText('(paused)');

  await act(page, 'Rent', 'Pause');
  await page.getByRole('switch', { name: 'Set pause date range' }).check();
  // Moves the start past the suggested end, so the first attempt is refused. Choosing the same
  // position for the end then gives a valid range in the future.
  await page.getByLabel('Pause from').selectOption({ index: 2 });
  await tap(page, 'Pause');
  await expect(page.getByText('Pause to date must be greater than pause from date')).toBeVisible();
  await page.getByLabel('Pause to').selectOption({ index: 2 });
  await tap(page, 'Pause');
  const pause = /\(will be paused \d\d \w+, \d+ - \d\d \w+, \d+\)/;
  await expect(row(page, 'Rent')).toContainText(pause);
  // The assertion above ensures that there is a match. It matters, because with the empty default
  // the later comparison with `set` would pass for any row.
  const [set = ''] = pause.exec(await row(page, 'Rent').innerText()) ?? [];
  await act(page, 'Rent', 'Change pause');
  await expect(page.getByText('This recurring payment is already set to pause from')).toBeVisible();
  // Saving it unchanged keeps the same pause.
  await expect(page.getByRole('switch', { name: 'Set pause date range' })).toBeChecked();
  await tap(page, 'Pause');
  // Waits for the form to close, so that the row is compared after the save and not before it.
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(row(page, 'Rent')).toContainText(set);
  await act(page, 'Rent', 'Remove pause');
  await tap(page, 'Yes');
  // The dash stands between the two dates of a pause, so its absence shows that the range is gone.
  await expect(row(page, 'Rent')).not.toContainText(' - ');
  await act(page, 'Rent', 'Cancel');
  await confirm(page, 'Recurring payment has been cancelled successfully');
  await expect(row(page, 'Rent')).toContainText('(ended)');
  await act(page, 'Rent', 'Delete');
  await confirm(page, 'Recurring payment has been removed successfully');
  await expect(row(page, 'Rent')).toHaveCount(0);
  // The total still equals the one after the first payment. Editing, pausing, ending and deleting
  // took no more money, and deleting the schedule didn't remove what had been collected.
  expect((await account(page)).paid).toBe(paid);
});

test('a failed payment can be retried', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openGateway(page, 'Stripe');
  const { paid } = await account(page);
  const failing = row(page, 'Weekly personal training');
  await failing.getByRole('button', { name: 'Help' }).click();
  await expect(page.getByText('At least 1 failed payment. Click Edit for more info')).toBeVisible();
  await act(page, 'Weekly personal training', 'Edit');
  await tap(page, /^Retry/);
  await expect(page.getByText('for the total amount of $65.00?')).toBeVisible();
  await confirm(page, '$65.00 has been paid');
  // The failed mark must go from the schedule, and the 'Help' button that explained it from the
  // list.
  await expect(periods(page).getByText('(Failed)')).toHaveCount(0);
  await page.locator('ion-modal').getByRole('button', { name: 'Back' }).click();
  await expect(failing.getByRole('button', { name: 'Help' })).toHaveCount(0);
  const after = await account(page);
  // The retry took $65.00 once: the total is 6500 cents higher, and that payment is now the
  // newest.
  expect([after.paid - paid, after.last]).toEqual([6500, expect.stringContaining('$65.00')]);

  await tab(page, 'Card payments').click();
  await page.locator('app-clients-stripe .row').first().getByRole('button').click();
  await page.getByRole('menuitem', { name: 'Refund' }).click();
  await tap(page, 'Yes');
  // A refund raises what the client owes, so a second question warns about it before the money
  // goes back.
  await expect(page.locator('ion-alert')).toContainText(/Hannah Lindqvist will then owe \$/);
  await page.locator('ion-alert').getByRole('button', { name: 'Refund' }).click();
  await expect(page.getByText('Full payment amount has been refunded successfully')).toBeVisible();
  await tab(page, 'Recurring payments').click();
  await act(page, 'Weekly personal training', 'View schedule');
  // Even after the refund, the period counts as completed and isn't due for collection again.
  await expect(periods(page).getByText('(Completed)')).toHaveCount(1);
});

test('a failed payment stays failed if nothing is owed when it is retried', async ({
  page,
  signIn,
  owner,
}) => {
  // A client made for this test has no earlier payments that could change what is owed.
  const { new_id: client_id } = await owner.set('client', { first: 'Ada', last: 'Payer', status: 'active' });
  // The test depends on the charge to this card failing, because 'Retry' is offered only for a
  // failed period.
  const stripe_card_id = 'tok_Visa_9995_03_2031_a1';
  await owner.set('manage_stripe', { client_id, action: 'add', stripe_card_id });
  // The first of the three periods is due today, so its failure is there when the page opens.
  const terms = { payment_start_date: dayAhead(0), payment_term_period: '7', payment_term_count: 3 };
  const recurring_data = { name: 'Coaching', payment_amount: 50, ...terms };
  await owner.set('recurring_payment', { client_id, recurring_data });
  // Comes after the recurring payment is set up and covers the same amount: 50 due less 50 in cash
  // leaves nothing for the retry to take.
  await owner.set('payment', { client_id, type: 'cash', amount: 50, date: dayAhead(0) });
  await signIn('owner@example.com');
  await openGateway(page, 'Stripe', 'Ada Payer');
  await tab(page, 'Recurring payments').click();
  await act(page, 'Coaching', 'Edit');
  await tap(page, /^Retry/);
  await expect(page.getByText('Anything paid since the payment failed will be deducted.')).toBeVisible();
  await confirm(page, 'Nothing is owed today');
  // No money was taken, so the period must not turn into a paid one.
  await expect(periods(page).getByText('(Failed)')).toHaveCount(1);
});

test('removing a card ends the payments that were collected from it', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openGateway(page, 'Stripe');
  await tab(page, 'Recurring payments').click();
  await expect(row(page, 'Gold')).toContainText('(linked to membership)');
  await tab(page, 'Settings').click();
  await tap(page, 'Remove primary card');
  await confirm(page, 'Card has been removed successfully');
  // A new card is added before the list is opened again. It must not bring the ended payments back
  // to life.
  await tap(page, 'Add card');
  await page.getByLabel('Card number').fill('5555 5555 5555 4444');
  await page.getByLabel('Expiry date').fill('12 / 39');
  await page.getByLabel('Security code').fill('123');
  await tap(page, 'Save');
  await tab(page, 'Recurring payments').click();
  // 'Locker' is awaited first, so that the missing 'Gold' row isn't just a list that is still
  // loading.
  await expect(row(page, 'Locker')).toBeVisible();
  await expect(row(page, 'Gold')).toHaveCount(0);
  await page.locator(LIST).getByRole('button', { name: 'Locker' }).click();
  // The array stands for exactly one item. An ended payment can only be deleted, so this also
  // proves that 'Locker' has ended.
  await expect(page.getByRole('menuitem')).toHaveText(['Delete']);
});

test("staff who can't take payments can see the schedule, but not change it", async ({
  page,
  signIn,
  owner,
}) => {
  const trainers: readonly { readonly email: string }[] = await owner.get('trainers');
  const trainer = trainers.find(({ email }) => email === 'staff@example.com');
  // This right alone opens the client's finances, but not the taking of payments.
  await owner.set('trainer', { ...trainer, permissions: { CLIENTS: 1 } });
  await signIn('staff@example.com', '/clients-list');
  await page.getByRole('searchbox').fill('Hannah');
  await tap(page, 'Hannah Lindqvist');
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
  await expect(page.locator('app-payment-card')).toBeVisible();
  // The card above shows that the tab has loaded, so the buttons are really absent.
  await expect(page.getByRole('button', { name: /^New .*payment/ })).toHaveCount(0);
  await tab(page, 'Recurring payments').click();
  // Deleting is the only action on an ended payment. Without the right to it there is nothing to
  // offer, hence no button at all.
  await expect(row(page, '(ended)').getByRole('button')).toHaveCount(0);
  await page.locator(LIST).getByRole('button', { name: 'Gold' }).click();
  await expect(page.getByRole('menuitem')).toHaveText(['View schedule']);
  await page.getByRole('menuitem').click();
  await expect(page.getByText('cancel related membership at "Membership" tab')).toBeVisible();
  await expect(periods(page).getByText('(Failed)')).toBeVisible();
  // The failed period is visible here, yet it has no 'Retry', and the other periods can't be
  // edited or skipped either.
  await expect(periods(page).getByRole('button')).toHaveCount(0);
  await expect(page.getByLabel('Payment amount')).toHaveCount(0);
});

test('a change is made even if the user goes back while it is being saved', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openGateway(page, 'Stripe');
  await tab(page, 'Recurring payments').click();
  // Holds the save back until `release`, which gives the test time to leave the page in between.
  const save = await hold(page, '**/data/set/manage_recurring_payment/');
  await act(page, 'Strength coaching', 'Cancel');
  await tap(page, 'Yes');
  // The request must be on its way before going back, or the test would only show that leaving
  // early sends nothing.
  await save.isSent;
  await page.goBack();
  await expect(page).toHaveURL(/clients-setting/);
  const message = page.getByText('Recurring payment has been cancelled successfully');
  // The wait for the message starts together with the release, so that a message shown only
  // briefly isn't missed.
  await Promise.all([save.release(), expect(message).toBeVisible()]);
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
  await tab(page, 'Stripe').click();
  await page.locator(LIST).getByRole('button', { name: 'Strength coaching' }).click();
  // Opened again, the list must show the payment as ended, with nothing but 'Delete' in its menu.
  await expect(page.getByRole('menuitem')).toHaveText(['Delete']);
});

test('a payment that somebody else has ended shows as ended after a failed change', async ({
  page,
  service,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openGateway(page, 'Stripe');
  await tab(page, 'Recurring payments').click();
  await act(page, 'Strength coaching', 'Edit');
  // Ends the payment in a second session while the browser still has the editing form open with
  // the old schedule. The id comes from the client's own list, where the payment is found by part
  // of its name.
  const visitor = new Visitor(service.url);
  const paid = await (await visitor.signIn('client@example.com')).get('recurring_payments', { limit: 20 });
  const { id } = paid.find(({ name }: { name: string }) => name.includes('Strength'));
  const other = await visitor.signIn('owner@example.com');
  await other.set('manage_recurring_payment', { id, mode: 'cancel' });
  // The skip must be refused, since the payment has ended in the meantime. The failure also has to
  // refresh the list behind the form, where the menu now holds just 'Delete'.
  await periods(page).last().getByRole('button', { name: 'Skip' }).click();
  await confirm(page, 'Unable to remove this period');
  await page.locator('ion-modal').getByRole('button', { name: 'Back' }).click();
  await page.locator(LIST).getByRole('button', { name: 'Strength coaching' }).click();
  await expect(page.getByRole('menuitem')).toHaveText(['Delete']);
});
