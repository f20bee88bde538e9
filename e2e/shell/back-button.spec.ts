/*
 * Checks what the back button does in the app: dialogs close before pages are left, unsaved
 * changes are asked about, and the history holds no surplus entries. One test is made for each
 * entry of DIALOGS, which opens its dialogs one upon the other and then goes back through them.
 * The other tests set up awkward timing, such as two steps in quick succession, reloads with a
 * form open, code files held back or a lost connection. As dialogs don't change the address, many
 * checks count the open ones and wait for the history to catch up.
 */
import type { Page, Route } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { openGateway } from '../client-payments/open-gateway.ts';
import { dayAhead } from '../days.ts';
import { waitForHistory } from '../history.ts';
import { holdCode } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

/**
 * Modals and alerts are counted together, so a number here is the depth of everything open on top
 * of the page.
 */
const overlays = (page: Page) => page.locator('ion-modal, ion-alert');
const tab = (page: Page, name: string) => page.getByRole('tablist').getByText(name).click();
/**
 * The first match is enough, because lists show the same kind of button in many rows. The element
 * keeps out buttons of other pages that are still in the document.
 */
const tap = (page: Page, element: string, name: string | RegExp) =>
  page.locator(element).getByRole('button', { name }).first().click();
const openFinances = async (page: Page, name: string) => {
  await tab(page, 'Finances');
  await tap(page, 'app-finances-menu', name);
};

/**
 * The go step must end at the address in at. The entries of opens have to be in order, since each
 * button after the first lies in the dialog opened before it.
 */
interface Place {
  readonly go: (page: Page) => Promise<unknown>;
  readonly at: RegExp;
  /** Pairs of an element and the button in it that opens the next dialog. */
  readonly opens: readonly (readonly [string, string | RegExp])[];
}

/**
 * The keys are worded to fit into the test titles. The pattern /./ accepts any button that has a
 * name, so with tap it means the first such button in the element.
 */
const DIALOGS: Readonly<Record<string, Place>> = {
  'a new payment and the choice of its client': {
    go: (page) => openFinances(page, 'Payments'),
    at: /\/finances\/payments$/,
    opens: [
      ['app-payments', 'New payment'],
      ['app-add-payment-modal', /^Client/],
    ],
  },
  'the payments of a client and the menu of one': {
    go: (page) => openFinances(page, 'Balances'),
    at: /\/finances\/balances$/,
    opens: [
      ['app-balance-item-component', /./],
      ['app-payment-history-modal .row', /./],
    ],
  },
  'a card form': {
    go: (page) => openGateway(page, 'Stripe'),
    at: /\/clients-payments\/stripe$/,
    opens: [['app-clients-stripe', 'New card']],
  },
  'the filters of the calendar and a choice in them': {
    go: (page) => tab(page, 'Calendar'),
    at: /\/tabs\/calendar$/,
    opens: [
      ['app-calendar', 'Filters'],
      ['app-calendar-onthers-filter-component', 'Categories'],
    ],
  },
};

for (const [name, { go, at, opens }] of Object.entries(DIALOGS)) {
  test(`the back button closes ${name} first, and then leaves the page`, async ({ page, signIn }) => {
    await signIn('owner@example.com');
    await go(page);
    await expect(page).toHaveURL(at);
    for (const [index, [element, button]] of opens.entries()) {
      await tap(page, element, button);
      // The count grows by one with each button: 1 after the first and 2 after the second. A
      // dialog replacing another, instead of opening above it, would fail here.
      await expect(overlays(page)).toHaveCount(index + 1);
      await expect(overlays(page).last()).toBeVisible();
    }
    // The indexes in reverse are the numbers of dialogs that should be left. With two dialogs they
    // are 1 and then 0, so each step back may close just one.
    for (const left of [...opens.keys()].reverse()) {
      await page.goBack();
      await expect(overlays(page)).toHaveCount(left);
      // The address is the same with and without a dialog, so it can't tell when the step is
      // complete. The next step back must not start before that.
      await waitForHistory(page, left > 0);
      await expect(page).toHaveURL(at);
    }
    await page.goBack();
    await expect(page).not.toHaveURL(at);
    // Going forward has to reach the page again, so closing the dialogs must not have damaged its
    // place in the history.
    await page.goForward();
    await expect(page).toHaveURL(at);
  });
}

test('the back button closes the question about leaving, and asks only once', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await tab(page, 'Services');
  const form = page.locator('app-services-product');
  // These three clicks lead from the list of services through a category to the form. Pages left
  // behind can stay in the document, hence the filter for visible buttons.
  for (const name of ['Products', /^Training gear/, 'Edit'])
    await page.getByRole('button', { name }).filter({ visible: true }).first().click();
  // The form can't be edited until it has loaded.
  await expect(form.locator('app-save-footer button')).toBeEnabled();
  await form.getByLabel('Product description').fill('Something else');
  const question = page.getByRole('alertdialog');
  await page.goBack();
  await expect(question).toBeVisible();
  // The second step back answers the question like a cancel: the form, its address and the typed
  // text all stay.
  await page.goBack();
  await expect(question).toHaveCount(0);
  await expect(page).toHaveURL(/services-product$/);
  await expect(form.getByLabel('Product description')).toHaveValue('Something else');

  // The array stays in the page and grows with each alert that closes. The handle lets the test
  // read it at the end, which would fail if the page were reloaded in between.
  const answers = await page.evaluateHandle(() => {
    const given: string[] = [];
    const list = (event: Event) => given.push((event as CustomEvent<{ role: string }>).detail.role);
    document.addEventListener('ionAlertWillDismiss', list);
    return given;
  });
  // Both steps are taken inside the page, only 20 milliseconds apart. Calling goBack twice from
  // the test would wait in between and never be this quick.
  await page.evaluate(() => [history.back(), setTimeout(() => history.back(), 20)]);
  // Otherwise the second step could arrive just as the question is answered.
  await settle(page, 20);
  // On a busy machine, the question opens before the second step back, which then closes it.
  await expect(async () => {
    // An attempt can start with the question closed, so it is opened again if needed. The short
    // limit on the click keeps one failed attempt from using up the time for the others.
    if (!(await question.isVisible())) await page.goBack();
    await question.getByRole('button', { name: 'No' }).click({ timeout: 2000 });
    // If the second step closed the question at that moment, the form stays. Leaving can take seconds, too.
    await expect(form).toHaveCount(0, { timeout: 10_000 });
  }).toPass();
  await expect(question).toHaveCount(0);
  // Other ways of closing the question report another role, so they don't count. Exactly one 'no'
  // means that leaving needed a single answer.
  expect((await answers.jsonValue()).filter((answer) => answer === 'no')).toHaveLength(1);
});

test('going back twice, out of the app, still asks before changes are lost', async ({ page, signIn }) => {
  // The browser's own question can come while a later step is still running, so the wait for it
  // begins before anything else.
  const asked = page.waitForEvent('dialog');
  await signIn('owner@example.com', '/tabs/dashboard/reminders');
  await tap(page, 'app-dashboard', 'New reminder');
  const text = page.locator('app-reminder').getByLabel('Reminder text');
  // Browsers only ask users who have interacted with the page.
  await text.click();
  await text.fill('Order towels');
  await page.evaluate(() => {
    // The second step starts from within the first one's event, and the timeout lets the app's own
    // listeners run before it. With once, the listener doesn't react to further steps and go back
    // without end.
    addEventListener('popstate', () => setTimeout(() => history.back()), { once: true });
    history.back();
  });
  const dialog = await asked;
  expect(dialog.type()).toBe('beforeunload');
  // Dismissing this dialog means staying. The app's own question is open as well and is closed
  // next, after which the text must still be there.
  await dialog.dismiss();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Close' }).click();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(text).toHaveValue('Order towels');

  // The browser doesn't ask either if the user has signed out in another window.
  await page.goBack();
  await expect(page.getByRole('alertdialog')).toBeVisible();
  // A window from the same context shares cookies and storage with the first, so signing out there
  // ends the session here too.
  const other = await page.context().newPage();
  await other.goto('/setting-menu');
  await other.getByRole('button', { name: 'Sign Out' }).click();
  await other.getByRole('button', { name: 'OK', exact: true }).click();
  // The first window has unsaved text and an open question, yet it must reach the login page
  // without waiting for an answer.
  await expect(page).toHaveURL(/authentication-login/);
});

test('going back from a selection keeps the form, and closed forms leave no history', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openFinances(page, 'Payments');
  await tap(page, 'app-payments', 'New payment');
  const form = page.locator('app-add-payment-modal');
  await form.getByLabel('Payment notes').fill('Gloves');
  await tap(page, 'app-add-payment-modal', /^Client/);
  await expect(overlays(page)).toHaveCount(2);
  // Two dialogs are open, and this must close just the choice of a client. The notes typed before
  // show that the form is still the same one.
  await page.goBack();
  await expect(overlays(page)).toHaveCount(1);
  await expect(form.getByLabel('Payment notes')).toHaveValue('Gloves');

  // This includes a form closed by its own back button, and one that was open when the app reloaded, which can take
  // long.
  await tap(page, 'app-add-payment-modal', 'Back');
  // Text was typed, so the form's own button asks first, and 'No' lets the changes go.
  await tap(page, 'ion-alert', 'No');
  await expect(form).toHaveCount(0);
  const slowly = async (route: Route) => {
    await new Promise((done) => setTimeout(done, 3000));
    await route.continue();
  };
  // The pattern fits the address of the page itself, so the reload below waits three seconds for
  // its document. Only the first reload is slowed.
  await page.route('**/finances/payments', slowly, { times: 1 });
  await page.reload();
  await tap(page, 'app-payments', 'New payment');
  await expect(form).toBeVisible();
  await page.reload();
  await expect(page.locator('app-payments .row').first()).toBeVisible();
  // The history entry of the form is removed a moment after the page appears.
  await waitForHistory(page);
  // A single step has to reach the menu. An entry left by any of the forms above would use it up,
  // and the payments would still be shown.
  await page.goBack();
  await expect(page.locator('app-finances-menu')).toBeVisible();
});

test("going back from a page opened by a menu doesn't show the menu again", async ({
  page,
  signIn,
  owner,
}) => {
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  // The event is given to the owner's own trainer, and is looked for on the dashboard after
  // signing in. It must therefore be saved before that.
  await save(owner, newClass({ date: dayAhead(1), description: 'Dawn Stretch', trainer_id }));
  await signIn('owner@example.com');
  const steps = () => page.evaluate(() => history.length);
  const before = await steps();
  await page
    .locator('app-event-item-component')
    .getByRole('button', { name: /Dawn Stretch/ })
    .click();
  await page.getByRole('menuitem', { name: 'Check-in' }).click();
  await expect(page).toHaveURL(/check-in/);
  await expect(overlays(page)).toHaveCount(0);
  // The menu and the page together may add one entry. If the menu's own entry stayed below the
  // page's, the length would grow by 2, and going back would stop there.
  expect(await steps()).toBe(before + 1);
  await page.goBack();
  await expect(page).toHaveURL(/dashboard/);
  await expect(overlays(page)).toHaveCount(0);
});

test("the browser's back button continues from where the page's own one led", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const home = page.url();
  await tab(page, 'Clients');
  await page.getByText('Client Management').click();
  await tap(page, 'app-clients-list', /^Ben Carter/);
  await tap(page, 'app-clients-setting', 'Notes');
  await expect(page).toHaveURL(/clients-notes/);
  await tap(page, 'app-clients-notes', 'Back');
  await expect(page).toHaveURL(/clients-setting/);
  // Going forward works only if the page's own button has moved back in the history. Had it opened
  // the earlier page as a new entry, nothing would lie ahead.
  await page.goForward();
  await expect(page).toHaveURL(/clients-notes/);
  await tap(page, 'app-clients-notes', 'Back');
  await tap(page, 'app-clients-setting', 'Back');
  // The two buttons above have led to the list. Each round checks the address and then goes back
  // once, so the steps are list, tab and finally the page shown after signing in.
  for (const address of [/clients-list/, /tabs\/clients/]) {
    await expect(page).toHaveURL(address);
    await page.goBack();
  }
  await expect(page).toHaveURL(home);
});

test('the back button of an Android phone asks before changes are lost', async ({ page, signIn }) => {
  // Ionic reads settings from parameters that start with 'ionic:'. This one makes it listen to the
  // phone's back button in a normal browser as well.
  await signIn('owner@example.com', '/setting-menu?ionic:hardwareBackButton=true');
  // Ionic waits for this event on the document, where the platform reports the button. The
  // browser's history isn't involved.
  const goBack = () => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
  await tap(page, 'app-setting-menu', 'My Profile');
  await page.locator('app-setting-personal').getByLabel('First name').fill('Alexandra');
  await goBack();
  await tap(page, 'ion-alert', 'No');
  await expect(page).toHaveURL(/setting-menu/);
});

test('tapping the current tab cancels a change to a tab that is still loading', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await tab(page, 'Store');
  await expect(page).toHaveURL(/\/tabs\/stores$/);
  // Code files are held only from here on, so the Store tab has already loaded and just the
  // Training tab is kept waiting.
  const code = await holdCode(page);
  await tab(page, 'Training');
  await code.isSent;
  await tab(page, 'Store');
  await code.release();
  // The code for the other tab arrives after the user has changed their mind, and must no longer
  // switch to it.
  await expect(page.locator('ion-tab-button.tab-selected')).toHaveText(/Store/);
  await expect(page).toHaveURL(/\/tabs\/stores$/);
});

test("a second tap while a page is loading doesn't break its back button", async ({ page, signIn }) => {
  await signIn('client@example.com');
  await tab(page, 'Bookings');
  const row = page.locator('app-bookings-my-booking .row-opener').first();
  await expect(row).toBeVisible();
  const code = await holdCode(page);
  await row.click();
  await code.isSent;
  // The first tap is still waiting for its code, so the row remains on screen and can be tapped
  // again.
  await row.click();
  await code.release();
  await expect(page).toHaveURL(/event-info/);
  // One tap on Back must return to the bookings. If both taps had opened the page, a second copy
  // would be in the way.
  await tap(page, 'app-event-info', 'Back');
  await expect(page).toHaveURL(/my-booking/);
});

test('the settings return to the tab from which they were opened', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await tab(page, 'Finances');
  await page.locator('app-client-payments').getByRole('link', { name: 'Settings' }).click();
  // A further page is visited and left in between, so the menu has to remember the tab for longer
  // than one step.
  await tap(page, 'app-setting-menu', 'Payment Method');
  await tap(page, 'app-setting-payment-methods', 'Back');
  await tap(page, 'app-setting-menu', 'Back');
  await expect(page).toHaveURL(/tabs\/payments/);
});

test('the back button leaves the store after an item has been reloaded', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await tab(page, 'Store');
  await tap(page, 'app-stores-menu', /^Memberships/);
  await tap(page, 'app-stores-membership-list', /^Buy/);
  await expect(page).toHaveURL(/details$/);
  await page.reload();
  await expect(page).toHaveURL(/tabs\/stores$/);
  // The address is the same before and after the next step, so it can't show when the app is
  // ready. Waiting for the page to come to rest does.
  await settle(page);
  await page.goBack();
  // The list closes by itself, as the reload has cleared the chosen category.
  await expect(page).toHaveURL(/tabs\/stores$/);
  await settle(page);
  await page.goBack();
  await expect(page).toHaveURL(/tabs\/dashboard$/);
});

test('the back button works after a page has failed to open', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await tab(page, 'Clients');
  await page.getByText('Client Management').click();
  await tap(page, 'app-clients-list', /^Ben Carter/);
  await tap(page, 'app-clients-setting', 'Summary');
  const further = page.locator('app-clients-summary').getByRole('button', { name: /^Go to/ });
  // The summary has to be complete before the connection is cut, so that only the page behind this
  // button fails to open.
  await expect(further).toBeVisible();
  await page.context().setOffline(true);
  await further.click();
  await expect(page.getByText('Unable to reach the server.')).toBeVisible();
  await page.context().setOffline(false);
  // The failed attempt must leave nothing behind in the history, so a single tap returns to the
  // client's page.
  await tap(page, 'app-clients-summary', 'Back');
  await expect(page).toHaveURL(/clients-setting/);
});
