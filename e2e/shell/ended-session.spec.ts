/*
 * Ends a session at a chosen moment and checks what happens to work that was under way.
 * `prepareEnd` must run before the sign-in whose session it ends, because it holds back a request
 * of the app until the returned function releases it. The tests then sign in again through the
 * form, so the app meets the former payment or message under a new session.
 */
import type { Page } from '@playwright/test';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

const ENDED = { json: { message: 'x', error: 'ended', error_code: 403, result: {} } };

/** Returns a function that ends the session with the next request of the app. Requests already sent continue. */
async function prepareEnd(page: Page): Promise<() => Promise<void>> {
  // The held request gets the 403 reply `ENDED` once it is released, and the app is then expected
  // to go to the login page by itself.
  const next = await hold(page, '**/data/get/unread_messages/', '', (route) => route.fulfill(ENDED));
  return async () => {
    await next.release();
    await expect(page).toHaveURL(/authentication-login/);
  };
}

test('a payment is not repeated unasked if its reply came after the session ended', async ({
  page,
  signIn,
  owner,
}) => {
  const form = page.locator('app-add-payment-modal');
  const pay = async () => {
    await page.getByRole('tablist').getByText('Clients').click();
    await page.getByRole('button', { name: 'Client Management' }).click();
    await page.locator('app-clients-list').getByRole('button', { name: 'Aaliyah Brooks' }).click();
    await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
    await page.getByRole('button', { name: 'New transaction' }).click();
    await form.getByLabel('Payment amount').fill('45');
    await form.getByRole('switch', { name: 'stored card' }).uncheck();
    await form.getByLabel('Payment type').selectOption('Cash');
    await form.getByRole('button', { name: 'Save' }).click();
  };
  const endSession = await prepareEnd(page);
  await signIn('owner@example.com');
  // This second hold keeps back the payment, independently of the request that ends the session.
  const held = await hold(page, '**/data/set/payment/');
  await pay();
  // The payment has to be on its way before the session ends, or there would be no late reply to
  // test.
  await held.isSent;
  await endSession();
  await signInByForm(page, 'owner@example.com');
  await expect(page).toHaveURL(/dashboard/);
  // Released after the new sign-in, so the answer belongs to a session that is over.
  await held.release();
  await pay();
  const question = page.getByRole('alertdialog', { name: 'Save the payment from Aaliyah Brooks again?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(question).toHaveCount(0);
  const payments = (await owner.get('payments', { offset: 0, limit: 5 })) as { amount: number }[];
  // `Number` accepts an amount given as text or as a number. One match proves that the first
  // payment was saved and the cancelled repeat was not.
  expect(payments.filter(({ amount }) => Number(amount) === 45)).toHaveLength(1);
});

test('a message is restored after the session has ended, but only for its author', async ({
  page,
  signIn,
}) => {
  const letter = page.locator('app-new-message').getByRole('textbox', { name: 'Write message' });
  const openNew = async () => {
    await page.getByRole('link', { name: /^Messages/ }).click();
    await page.locator('app-messaging').getByRole('button', { name: 'New message' }).click();
  };
  let endSession = await prepareEnd(page);
  await signIn('owner@example.com');
  await openNew();
  await letter.fill('I will let Jess go in January.');
  await endSession();
  // A prepared end works for one session, so the next is set up before the manager signs in.
  endSession = await prepareEnd(page);
  await signInByForm(page, 'manager@example.com');
  await openNew();
  await expect(letter).toHaveText('');
  await endSession();
  await signInByForm(page, 'owner@example.com');
  await openNew();
  await expect(letter).toHaveText('I will let Jess go in January.');
});
