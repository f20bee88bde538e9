/*
 * Drives the app by keyboard, with a few clicks and taps, and checks where the focus lands, what a
 * screen reader would find and how rows change places. After signing in, a test sends keys and
 * then waits for a role, an accessible name or a page title before it goes on. That wait matters
 * because a key goes to whatever has the focus at that moment, so one sent too early would act on
 * the previous page or dialog. The tests share no state beyond the helpers they import.
 */
import { demoPassword } from '../../service/demo/logins.ts';
import { enter, tabTo } from '../by-keyboard.ts';
import { openGateway } from '../client-payments/open-gateway.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

/** The time after which the app checks the focus when a dialog has closed, in milliseconds. */
const TIME_TO_RETURN = 100;

test('keyboard users can sign in, open a client and return to the same row', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Sign in' })).toBeFocused();
  // The heading has the focus but isn't a field, so one Tab has to lead to the email field and the
  // next one to the password.
  await page.keyboard.press('Tab');
  await page.keyboard.type('owner@example.com');
  await page.keyboard.press('Tab');
  await page.keyboard.type('wrong');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert').first()).toBeVisible();
  await expect(page.getByLabel('Password')).toBeFocused();
  // The rejected password is still in the field. Selecting it first makes the typed text replace
  // it instead of being added to its end.
  await page.keyboard.press('Control+A');
  await page.keyboard.type(demoPassword);
  await page.keyboard.press('Enter');

  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeFocused();
  await expect(page).toHaveTitle(/^Dashboard/);
  // This also skips a list that grows whenever its end gets the focus.
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Go to the tabs' })).toBeFocused();
  await page.keyboard.press('Enter');
  // The label of the tab contains a soft hyphen, which is part of its accessible name, so the
  // plain word would not match here.
  await expect(page.getByRole('tab', { name: 'Dash\u00adboard' })).toBeFocused();
  await enter(page, 'Clients', 'tab');
  await expect(page.getByRole('heading', { name: 'Clients', exact: true })).toBeFocused();
  await tabTo(page, 'Client Management');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Client Management' })).toBeFocused();
  // It comes before the rows, as more of them load with each step.
  await tabTo(page, 'New client');
  await page.keyboard.press('Tab');
  // The inner locator finds the focused element only if it lies inside the first row, so this
  // proves that a single Tab leads from the button into the list.
  await expect(page.locator('app-clients-list .row').first().locator(':focus')).toBeVisible();
  await tabTo(page, /^Ben Carter/);
  await page.keyboard.press('Enter');
  await expect(page).toHaveTitle(/^Profile/);
  await settle(page);
  await tabTo(page, 'Back');
  await page.keyboard.press('Enter');
  // The focus has to come back to the row that was opened, not to the top of the list, or a
  // keyboard user would have to step through the rows again.
  await expect(page.getByRole('button', { name: /^Ben Carter/ })).toBeFocused();
  await expect(page).toHaveTitle(/^Client management/);
});

test('the Tab key reaches the button to add a row before the rows', async ({ page, signIn }) => {
  const focus = page.locator(':focus');
  // Presses Tab once for each name, so the names have to be direct neighbours in the tab order. An
  // extra stop between two of them fails the test, which `tabTo` wouldn't show.
  const expectNext = async (...names: string[]) => {
    for (const name of names) {
      await page.keyboard.press('Tab');
      await expect(focus).toHaveAccessibleName(name);
    }
  };
  // Measures whatever has the focus at the time of the call, so the same function gives the
  // button's position first and the row's position after the next Tab.
  const drawn = () => focus.evaluate((element) => element.getBoundingClientRect().top);

  await signIn('owner@example.com', '/setting-miscellaneous');
  await enter(page, 'Manage locations');
  await expect(page.getByRole('button', { name: 'Main hall' })).toBeVisible();
  await expectNext('Add location');
  const top = await drawn();
  await expectNext('Main hall');
  // The row gets the focus after the button but is drawn above it: a smaller `top` is higher on
  // the screen. The tab order therefore differs from the visual order on purpose.
  expect(await drawn()).toBeLessThan(top);

  await signIn('owner@example.com', '/setting-client-area');
  await enter(page, 'Client Form Setup', 'tab');
  await tabTo(page, 'Add Question');
  await expectNext('Reset Form', 'Question 1');

  await signIn('owner@example.com');
  await openGateway(page, 'Stripe');
  await tabTo(page, 'New card');
  await expectNext('Remove primary card');
});

test('dialogs have a name, hide the page from screen readers and close with Escape', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  const row = page.locator('app-dashboard-upcoming .row-opener').first();
  // The text is read before the dialog opens, as the dialog is expected to be named after the row.
  const name = await row.innerText();
  await row.press('Enter');
  await expect(page.getByRole('dialog', { name })).toBeVisible();
  // Locators by role skip elements that are hidden from the accessibility tree. A count of zero
  // means that the page behind the dialog is hidden, even if it is still drawn.
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toHaveCount(0);
  await page.getByRole('menuitem', { name: 'Cancel' }).press('Enter');
  const form = page.getByRole('dialog', { name: 'Cancel' });
  await expect(form).toBeVisible();
  // A tap outside doesn't close it.
  await page.keyboard.press('Escape');
  await expect(form).toHaveCount(0);
  await expect(row).toBeFocused();

  // The menu of a row has the name of the row.
  await page.getByRole('tab', { name: 'Reminders' }).press('Enter');
  await page
    .locator('app-dashboard-reminders')
    .getByRole('button', { name: 'Actions' })
    .first()
    .press('Enter');
  await expect(page.getByRole('dialog', { name: 'Order resistance bands' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('cancelling the question before leaving returns the focus to the field', async ({ page, signIn }) => {
  // The Tab key is pressed while the question is still opening.
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await signIn('client@example.com', '/messaging');
  await page.getByRole('button', { name: 'New message' }).press('Enter');
  const text = page.locator('app-new-message-to-trainer').getByRole('textbox');
  await text.click();
  await page.keyboard.type('See you ');
  await page.keyboard.press('Escape');
  const question = page.getByRole('alertdialog', { name: 'Message not sent' });
  await expect(question).toBeVisible();
  // The focus must not escape from the question here, as the Escape key that follows has to reach
  // it.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Escape');
  await expect(question).toHaveCount(0);
  // The focus is checked again a little after closing. Without this wait, the assertion could pass
  // before that check moves the focus elsewhere.
  await settle(page, TIME_TO_RETURN);
  await expect(text).toBeFocused();
  // Typing goes on without a click, so this also proves that the caret is still at the end: "See
  // you " and "at six" have to join up.
  await page.keyboard.type('at six');
  await expect(text).toHaveValue('See you at six');

  // The same steps with a labelled form field: "12" before the question and ".5" after it have to
  // give "12.5", so the amount is neither selected nor cleared when the focus returns.
  await signIn('owner@example.com', '/finances/expenses');
  await page.getByRole('button', { name: 'New expense' }).press('Enter');
  const amount = page.getByLabel('Amount');
  await amount.click();
  await page.keyboard.type('12');
  await page.keyboard.press('Escape');
  const save = page.getByRole('alertdialog', { name: 'Confirmation' });
  await expect(save).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(save).toHaveCount(0);
  await settle(page, TIME_TO_RETURN);
  await expect(amount).toBeFocused();
  await page.keyboard.type('.5');
  await expect(amount).toHaveValue('12.5');
});

test('the focus and close button of a dialog are visible in forced colours', async ({ page, signIn }) => {
  await page.emulateMedia({ forcedColors: 'active' });
  await signIn('owner@example.com');
  await page.getByRole('tab', { name: 'Reminders' }).click();
  await page
    .locator('app-dashboard-reminders')
    .getByRole('button', { name: 'Remove' })
    .first()
    .press('Enter');
  const close = page.getByRole('alertdialog').getByRole('button', { name: 'Close' });
  await tabTo(page, 'Close');
  // Computed styles are read in one call, so the three values belong to the same moment. The sign
  // of the button is drawn by its `::before` element, which has no locator of its own.
  const looks = await close.evaluate((button) => ({
    outline: getComputedStyle(button).outlineStyle,
    sign: getComputedStyle(button, '::before').backgroundColor,
    ground: getComputedStyle(document.body).backgroundColor,
  }));
  expect(looks.outline).toBe('solid');
  // Forced colours can replace a background with that of the page, and a sign painted as a
  // background would then vanish. It is visible only while the two colours differ.
  expect(looks.sign).not.toBe(looks.ground);
  await page.keyboard.press('Enter');
  await expect(close).toHaveCount(0);
});

test('rows can be moved by keyboard or taps, and their position is announced', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-client-area');
  await page.getByRole('button', { name: "display order for the Store's items" }).click();
  const order = page.locator('sort-store');
  const handle = order.getByRole('button', { name: 'Move Memberships' });
  // An arrow key moves the row directly, without the menu. Memberships goes from third to second
  // place, hence "2 of 3".
  await handle.press('ArrowUp');
  await expect(page.getByRole('status').getByText('2 of 3')).toBeVisible();
  await expect(handle).toBeFocused();
  const menu = page.locator('app-move-menu');
  await handle.tap();
  await expect(page.getByRole('dialog', { name: 'Move Memberships' })).toBeVisible();
  // The dialog below is hidden from screen readers.
  await expect(page.getByRole('dialog')).toHaveCount(1);
  // The menu stays open after a move, so its own status can announce the new position: from second
  // to first place, "1 of 3".
  await menu.getByRole('button', { name: 'Up' }).tap();
  await expect(menu.getByRole('status')).toHaveText('1 of 3');
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);
  await handle.press('Enter');
  await menu.getByRole('button', { name: 'Down' }).press('Enter');
  // Down takes Memberships from first back to second place, so the three moves together leave it
  // between the other two.
  await expect(order.locator('.row-title')).toHaveText(['Packages', 'Memberships', 'Products']);
});
