/*
 * Exercises the Debitsuccess tab of a client's finances in a browser, first as the owner and then
 * as staff with two limited rights. Both tests reach the tab through `open`, whose locators are
 * looked up again at each use and so outlive a reload of the page. The first test is one chain in
 * which each step needs the state left by the steps before it: card, schedule, suspension, note,
 * then removal. The second prepares its data through the service and replaces one response, so
 * that the page shows an account with known values.
 */
import type { Page } from '@playwright/test';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { Visitor, trainerWith } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { openGateway } from './open-gateway.ts';

test.use({ business: { payment_gateway: 'debitsuccess' } });

/**
 * Without `client`, `undefined` is passed on and `openGateway` uses its own default client. The
 * card is returned as a locator rather than as text, so that assertions on it can wait for it.
 */
const open = async (page: Page, client?: string) => {
  await openGateway(page, 'Debitsuccess', client);
  const debitsuccess = page.locator('app-clients-debitsuccess');
  const tap = (name: string) => debitsuccess.getByRole('button', { name, exact: true }).click();
  return { debitsuccess, tap, card: debitsuccess.locator('app-payment-card') };
};

const yes = (page: Page) => page.getByRole('button', { name: 'Yes', exact: true }).click();

test("a client's card has recurring payments and suspensions until it is removed", async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  const { debitsuccess, tap, card } = await open(page, 'Ben Carter');
  await tap('Add payment method');
  const form = page.locator('app-payment-gateway-debitsuccess-form-component');
  // Stores the card alone; the schedule is created further down with its own form.
  await form.getByLabel('Do not create recurring payment right now').check();
  await form.getByLabel('Name on card').fill('Ben Carter');
  await form.getByLabel('Card number').fill('4242424242424242');
  // The contents of these fields don't matter here, so they all get the same character.
  for (const field of ['Address', 'Suburb', 'State', 'Postcode']) await form.getByLabel(field).fill('1');
  await form.getByLabel('I authorise payments').check();
  await form.getByLabel('I have read the').check();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(card).toContainText('4242');
  await expect(debitsuccess.getByText('12 Months')).toBeVisible();

  const category = debitsuccess.getByLabel('Payment category');
  // The wait starts before the selection, because a response that came earlier would be missed.
  // The first save must be over before the route below is added, or the refusal could hit the
  // wrong save.
  const categorySaved = page.waitForResponse('**/data/set/debitsuccess_payment_category/');
  await category.selectOption('Classes');
  await categorySaved;
  // `toHaveValue` compares the value of the option, not its label 'Classes', so the value is read
  // here for later.
  const classes = await category.inputValue();
  const code = 'debitsuccess_payment_category';
  // Refuses just the next save; `times: 1` lets later ones through to the service. The list must
  // then go back from 'Personal training' to the stored value of 'Classes' instead of showing a
  // choice that wasn't saved.
  await page.route(
    `**/data/set/${code}/`,
    (route) => route.fulfill({ json: { message: code, result: { [code]: { error: 'Not today' } } } }),
    { times: 1 },
  );
  await category.selectOption('Personal training');
  await expect(page.getByRole('alert')).toContainText('Not today');
  await expect(category).toHaveValue(classes);
  await tap('New recurring payment schedule');
  const schedule = page.locator('app-clients-debitsuccess-recurring-payment-component');
  // Saving the untouched form must report the date and the amount in one go, not one after the
  // other.
  await schedule.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('alert')).toContainText('Start date must be in the future');
  await expect(page.getByRole('alert')).toContainText('Amount must be above 0');
  // A date this far ahead stays in the future whenever the test runs, and keeps the end date
  // checked below fixed.
  await schedule.getByLabel('Start date').fill('2099-01-05');
  await schedule.getByLabel('Amount').fill('49.5');
  await schedule.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Proceed' }).click();
  await expect(debitsuccess.getByText('Frequency: Weekly')).toBeVisible();
  await expect(debitsuccess.getByText('$49.50')).toBeVisible();

  await tap('New suspension');
  const suspension = page.locator('app-clients-debitsuccess-suspension-component');
  await suspension.getByLabel('Suspend account for a number of payment cycles').check();
  // The two ways to suspend exclude each other, so choosing one must clear the other.
  await expect(suspension.getByLabel('Suspend account from this date (indefinite)')).not.toBeChecked();
  await suspension.getByLabel('Suspension start date').fill('2099-01-05');
  await suspension.getByRole('textbox', { name: 'Number of payment cycles' }).fill('2');
  await suspension.getByRole('button', { name: 'Save' }).click();
  // Two weekly cycles are 14 days and the first day counts: from 5 Jan, the last suspended day is
  // 18 Jan, not 19 Jan.
  await expect(debitsuccess.getByText('End date: 18 Jan 2099')).toBeVisible();
  await tap('Add note');
  // The tags must be shown as typed. If the note were rendered as HTML, they would be missing from
  // the text and the lookup below would fail.
  await page.getByLabel('Note', { exact: true }).fill('On a <b>long</b> trip');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(debitsuccess.getByText('On a <b>long</b> trip')).toBeVisible();

  // Loading the app again drops its state in memory, so the category and the suspension must have
  // been saved to show up again.
  await page.goto('/');
  await open(page, 'Ben Carter');
  await expect(category).toHaveValue(classes);
  const question = page.getByRole('alertdialog');
  await tap('Remove suspension');
  // Only whitespace may stand between the question and the 'No' button, so this dialog carries no
  // warning. The suspension made with 'Suspend' below must have one about charging the client.
  await expect(question).toHaveText(/remove this suspension\?\s*No/);
  await yes(page);
  await expect(debitsuccess.getByText('No suspensions found')).toBeVisible();
  await tap('Suspend');
  await yes(page);
  await expect(page.getByText('Recurring schedule suspended')).toBeVisible();
  await tap('Remove suspension');
  await expect(question).toContainText('will charge the client');
  await yes(page);
  await expect(debitsuccess.getByText('No suspensions found')).toBeVisible();

  await tap('Remove payment method');
  await yes(page);
  await expect(debitsuccess.getByText('No card/bank details stored yet')).toBeVisible();
});

test("staff who can't take payments see a client's accounts and can add a payment method", async ({
  page,
  signIn,
  service,
}) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  const clients: { id: string; email: string }[] = await owner.get('clients');
  // The id is found by email. It has to belong to the client that `openGateway` opens by default,
  // since the card added here is expected on that page.
  const client_id = clients.find(({ email }) => email === 'client@example.com')?.id;
  const account = { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2099 };
  await owner.set('manage_debitsuccess', { client_id, action: 'add', ...account });
  const rights = [TrainerConstants.CLIENTS_PERMISSION, TrainerConstants.FINANCES_CLIENTS_PERMISSION];
  await trainerWith(visitor, rights);
  // Added before signing in, so that the first request for the accounts is answered by it too. The
  // values reappear in the assertions: 'Boxing' names the button, 12.5 is shown as '$12.50', and
  // `Active: 0` as '(Not Active)'.
  await page.route('**/debitsuccess_sub_accounts/', (route) =>
    route.fulfill({
      json: {
        message: 'debitsuccess_sub_accounts',
        result: {
          debitsuccess_sub_accounts: [
            {
              id: '7',
              status: 'active',
              clientpay_debitsuccess_data: {
                customer_data: {
                  AccountNotes: 'Boxing',
                  CancelReason: 'moved away',
                  OutstandingBalance: 12.5,
                  RecurringSchedules: { 1: { PaymentFrequency: 'Weekly', Active: 0, Installment: 20 } },
                },
              },
            },
          ],
        },
      },
    }),
  );

  // The address is built from `rights`, joined by a dot and in lower case, so it must fit the
  // account that `trainerWith` made from the same list.
  await signIn(`${rights.join('.')}@example.com`.toLowerCase());
  const { debitsuccess } = await open(page);
  await expect(debitsuccess.locator('app-payment-card')).toContainText('4242');
  // This would pass at once on a page that is still loading, so it has to come after the card is
  // shown.
  await expect(debitsuccess.getByRole('button', { name: /^New / })).toHaveCount(0);
  await debitsuccess.getByRole('button', { name: /Boxing/ }).click();
  await expect(debitsuccess.getByText('$12.50')).toBeVisible();
  await expect(debitsuccess.getByText('Frequency: Weekly (Not Active)')).toBeVisible();

  await page.goto('/');
  // Switches to a client for whom this test stored no card, since the button for adding one is
  // needed.
  const { tap } = await open(page, 'Ben Carter');
  await tap('Add payment method');
  const form = page.locator('app-payment-gateway-debitsuccess-form-component');
  await expect(form.getByLabel('Name on card')).toBeVisible();
  await expect(form.getByLabel('Payment amount')).toHaveCount(0);
});
