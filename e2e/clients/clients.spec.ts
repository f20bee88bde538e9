/*
 * Follows a trainer through client management: finding clients, adding and deleting them, and
 * working with their products, family, notes, summary and status. Most tests start at the client
 * list and move on to the client's menu, from which the other pages open. `owner` changes data on
 * the server without the page knowing, while routes refuse, drop or delay single requests. Further
 * tests cover what restricted users may see, and how the list behaves offline, with many clients
 * and after a long pause. Many steps depend on order, as a route or listener has to exist before
 * the request it is meant for.
 */
import type { Page, Route } from '@playwright/test';
import { pullDown } from '../app/pull-down.ts';
import { hold } from '../hold.ts';
import { addKeyboard } from '../phone-keyboard.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { charge } from './okafor.ts';

const list = (page: Page) => page.locator('app-clients-list');
const menu = (page: Page) => page.locator('app-clients-setting');
const products = (page: Page) => page.locator('app-clients-products');

/**
 * Returns once a row is visible, so callers can use the list without waiting for the clients to
 * load.
 */
async function openList(page: Page): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(list(page).locator('.row').first()).toBeVisible();
}

/**
 * Needs the client list on screen with the client in it; unlike a search, it doesn't narrow the
 * list first.
 */
async function openProducts(page: Page, name: string): Promise<void> {
  await list(page).getByRole('button', { name }).click();
  await menu(page).getByRole('button', { name: 'Services' }).click();
  await page.getByRole('tab', { name: 'Products' }).click();
}

test('a trainer finds a client by email, sells them a product and removes it', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  // Part of the address in mixed case has to be enough: the search must ignore case and look at
  // emails, not just names.
  await list(page).getByRole('searchbox').fill('ISAAC.adeyemi@');
  await expect(list(page).locator('.row')).toHaveCount(1);
  await openProducts(page, 'Isaac Adeyemi');
  const held = products(page).locator('.card-row');
  const bands = held.filter({ hasText: 'Resistance band set' });
  await expect(products(page).getByRole('button', { name: 'Add product' })).toBeVisible();
  // `count()` reads the page at once instead of waiting as `expect` does. Products still loading
  // would make `before` too low.
  await settle(page);
  const before = await bands.count();

  await products(page).getByRole('button', { name: 'Add product' }).click();
  await page.getByRole('button', { name: 'Training gear' }).click();
  await page.getByText('Resistance band set').click();
  await expect(page.getByText('Assign product to Isaac Adeyemi')).toBeVisible();
  await page.getByRole('switch', { name: 'Make a payment' }).uncheck();
  await page.getByRole('button', { name: 'Save' }).click();
  // Compared with the earlier count because the client may already hold such a set. Starting from
  // 1, it must be 2 here and 1 again after the removal.
  await expect(bands).toHaveCount(before + 1);

  await bands.first().getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await expect(page.getByText(/This will remove the product from Isaac and will also remove/)).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Product removed')).toBeVisible();
  await expect(bands).toHaveCount(before);

  // No client is open after a reload, so the app returns to the client list.
  await page.reload();
  await expect(page).toHaveURL(/\/clients-list$/);
  await expect(list(page).locator('.row').first()).toBeVisible();
});

test('a new client is added once all fields are valid', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('button', { name: 'New client' }).click();
  const form = page.locator('app-clients-details');
  const save = form.getByRole('button', { name: 'Save' });
  await form.getByLabel('First name').fill('Ada');
  await save.click();
  await expect(page.getByText('Please enter first & last name')).toBeVisible();
  await form.getByLabel('Last name').fill('Lovelace');
  await form.getByLabel('Email').fill('ada');
  await save.click();
  await expect(page.getByText('Email is invalid')).toBeVisible();
  await form.getByLabel('Email').fill('ada@example.fitness');
  // The status decides where the client shows up: not in the tab the list opens with, but under
  // 'Active leads'.
  await form.getByLabel('Status').selectOption('Active lead');

  // The server can answer normally and still refuse. Here the reason sits in `errors` within the
  // result, and the form must stay open with its entries so that the second Save succeeds.
  const refusal = { message: 'client', error: 'Taken', result: { client: { errors: 'Taken' } } };
  await page.route('**/data/set/client/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  await save.click();
  await expect(page.getByText('Taken')).toBeVisible();
  await save.click();
  await expect(page.getByText('Client has been added')).toBeVisible();
  await expect(form).toHaveCount(0);
  await expect(list(page).getByText('Ada Lovelace')).toHaveCount(0);
  await page.getByRole('tab', { name: 'Active leads' }).click();
  await list(page).getByRole('button', { name: 'Ada Lovelace' }).click();
  await expect(page.getByRole('heading', { name: 'Ada Lovelace' })).toBeVisible();
});

test('a rejected status is reverted, and an inactive client can be deleted', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('button', { name: 'Ben Carter' }).click();
  const status = menu(page).getByLabel('Status');
  const remove = menu(page).getByRole('button', { name: 'Delete' });
  const question = page.getByRole('alertdialog');
  // Only making a client inactive needs confirmation.
  await status.selectOption('Active lead');
  await expect(page.getByText('Client has been changed')).toBeVisible();
  await status.selectOption('Active');
  // Only the next change is refused.
  await settle(page);
  // Asks for the change and confirms it. It's used three times: for a refusal, for a dropped
  // connection and for the change that goes through. The first two must put the status back to
  // 'active', or the next call would have nothing to change.
  const end = async () => {
    await status.selectOption('Inactive');
    // The dialog's texts run together without a space, so the number follows the colon directly.
    await expect(question).toContainText(/until you cancel them:\d+ upcoming bookings/);
    // No payment is scheduled.
    await expect(question).not.toContainText('$');
    await question.getByRole('button', { name: 'Yes' }).click();
  };
  const refusal = { message: 'client', error: 'Not now', result: { client: { errors: 'Not now' } } };
  await page.route('**/data/set/client/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  await end();
  await expect(page.getByText('Not now')).toBeVisible();
  await expect(status).toHaveValue('active');
  // A dropped connection takes another path than a refusal, as there is no reply to read a reason
  // from. The status has to be reverted all the same.
  await page.route('**/data/set/client/', (route) => route.abort(), { times: 1 });
  await end();
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  await expect(status).toHaveValue('active');
  // Deleting is offered for an inactive client, so the button must not appear while the change has
  // failed.
  await expect(remove).toHaveCount(0);

  await end();
  await expect(page.getByText('Client has been changed')).toBeVisible();
  await menu(page).getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('tab', { name: 'Inactive' })).toHaveAttribute('aria-selected', 'true');
  await list(page).getByRole('button', { name: 'Ben Carter' }).click();
  await remove.click();
  // Limited to the alert because the menu behind it has a 'Delete' button of its own.
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
  // A client who owes money needs a second confirmation, which names the debt.
  await expect(question).toContainText(/Ben Carter still owes \$\d+\.00/);
  await page.locator('ion-alert').getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByText('Client has been removed successfully')).toBeVisible();
  await expect(list(page).locator('.row').first()).toBeVisible();
  await expect(list(page).getByText('Ben Carter')).toHaveCount(0);
});

test('family members can be shown, opened, added and removed', async ({ page, signIn, owner }) => {
  // Samuel is the one member charged here. His removal below asks twice, while Ife's is done after
  // a single 'Yes'.
  await charge(owner, 'Samuel', 20);
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('button', { name: 'Family' }).first().click();
  const members = list(page).locator('.member .row-title');
  await expect(members).toHaveText(['Grace Okafor', 'Samuel Okafor']);
  await members.first().click();
  const name = menu(page).getByRole('heading', { level: 2 });
  await expect(name).toContainText('Grace');
  await expect(menu(page).getByRole('button', { name: 'Services' })).toHaveCount(0);
  // The same select moves between the members of a family. Going to the master account brings back
  // the menu entries a member doesn't have, such as 'Family Accounts', which comes next.
  await menu(page).getByLabel('Family account').selectOption('Daniel (master account)');
  await expect(name).toContainText('Daniel (master account)');

  await menu(page).getByRole('button', { name: 'Family Accounts' }).click();
  const family = page.locator('app-clients-family-account');
  await family.getByRole('button', { name: 'New family member' }).click();
  const form = page.locator('app-client-family-member-popup-component');
  await form.getByLabel('First name').fill('Ife');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await form.getByLabel('Last name').fill('Okafor');
  const saved: string[] = [];
  // Collects one entry for each request that adds a member. Registered before the double click, so
  // that neither of the two possible requests is missed.
  page.on('request', (request) => request.url().includes('/set/add_family_account/') && saved.push('x'));
  // The second click comes before the first request is answered. Without a guard in the form, Ife
  // would be added twice.
  await form.getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Account successfully added')).toBeVisible();
  await expect(family.locator('.row-title')).toHaveText(['Grace Okafor', 'Samuel Okafor', 'Ife Okafor']);
  expect(saved).toHaveLength(1);

  await family.getByText('Samuel Okafor').click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByText('Family Account successfully removed')).toBeVisible();
  await expect(family.locator('.row-title')).toHaveText(['Grace Okafor', 'Ife Okafor']);
  await family.getByRole('button', { name: 'Back' }).click();
  // Shows that the menu has followed the changes made on the family page: Samuel is gone and Ife
  // is there, without a reload.
  await expect(menu(page).getByLabel('Family account').getByRole('option')).toHaveText([
    'Daniel (master account)',
    'Grace',
    'Ife',
  ]);

  // If the user goes back during the removal, the member still disappears here and from the client list.
  await menu(page).getByRole('button', { name: 'Family Accounts' }).click();
  await family.getByText('Ife Okafor').click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  // The request is held here until the family page has been left, and only then sent on. That way
  // the reply arrives when the page that asked for it no longer exists.
  await page.route('**/data/delete/delete_family_account/', async (route) => {
    // While the dialog is closing, the first step back may have no effect.
    await expect(async () => {
      // Checks that the page is still there before stepping back. A retry after a successful step
      // would otherwise leave the client's menu as well.
      if (await family.count()) await page.goBack();
      await expect(family).toHaveCount(0, { timeout: 2000 });
    }).toPass();
    await route.continue();
  });
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(menu(page).getByLabel('Family account').getByRole('option')).toHaveText([
    'Daniel (master account)',
    'Grace',
  ]);

  await menu(page).getByLabel('Status').selectOption('Inactive');
  await expect(page.getByText('Grace Okafor will become inactive too')).toBeVisible();
  // Answering 'No' leaves the family as it is, so the search below still finds both Daniel and
  // Grace.
  await page.getByRole('alertdialog').getByRole('button', { name: 'No' }).click();
  await menu(page).getByRole('button', { name: 'Back' }).click();
  await list(page).getByRole('searchbox').fill('Okafor');
  // Rows of family members shown beneath a master account carry the `member` class. Leaving them
  // out checks who is found as a result in their own right, and Ife must not be among them.
  await expect(list(page).locator('.row:not(.member) .row-title')).toHaveText([
    'Daniel Okafor',
    'Grace Okafor',
  ]);
});

test('a note can be added, edited, removed and restored', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('searchbox').fill('Ben Carter');
  await list(page).getByRole('button', { name: 'Ben Carter' }).click();
  await menu(page).getByRole('button', { name: 'Notes' }).click();
  const notes = page.locator('app-clients-notes');
  await expect(notes.getByText('No notes yet')).toBeVisible();
  await notes.getByRole('button', { name: 'New note' }).click();
  const form = page.locator('app-client-note-component');
  const save = form.getByRole('button', { name: 'Save' });
  await save.click();
  await expect(page.getByText('Please enter a note')).toBeVisible();
  // A line break, a bare '<' and markup in one note: it has to be displayed as the text that was
  // typed.
  await form.getByLabel('Note').fill('Squats <60kg\n<img src=x onerror=alert(1)>');
  await form.locator('#note-date').fill('2026-03-09');
  await page.route('**/data/set/client_note/', (route) => route.abort(), { times: 1 });
  await save.click();
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  await save.click();
  // After a dropped connection the app can't tell whether the note was stored, and a plain repeat
  // might add it twice. The next Save therefore asks first.
  await page.getByRole('button', { name: 'Save again' }).click();
  const note = notes.locator('article');
  await expect(note).toContainText('09 March, Monday');
  await expect(note).toContainText('Squats <60kg');

  // Works while the page shows a single note, since `note` matches every article and Playwright
  // refuses to click when there are several.
  const act = async (action: string) => {
    await note.getByRole('button', { name: 'Actions' }).click();
    await page.getByRole('menuitem', { name: action }).click();
  };
  await act('Edit');
  await form.getByLabel('Note').fill('Squats 70 kg');
  await save.click();
  await expect(note).toHaveText(/Squats 70 kg/);
  await act('Remove');
  // A removed note stays in place with 'Undo' instead of 'Actions'. It disappears for good once
  // the page is left, as the second removal shows.
  await expect(note.getByRole('button', { name: 'Actions' })).toHaveCount(0);
  await note.getByRole('button', { name: 'Undo' }).click();
  await act('Remove');
  await expect(note.getByRole('button', { name: 'Undo' })).toBeVisible();
  await notes.getByRole('button', { name: 'Back' }).click();
  await menu(page).getByRole('button', { name: 'Notes' }).click();
  await expect(notes.getByText('No notes yet')).toBeVisible();

  // A colleague's new note appears on the next visit.
  await notes.getByRole('button', { name: 'Back' }).click();
  const clients: { id: string; first: string }[] = await owner.get('clients');
  const client_id = clients.find(({ first }) => first === 'Ben')?.id;
  // Stored directly on the server, so it can only appear if the page asks for the notes again
  // instead of showing the empty list from before.
  await owner.set('client_note', { client_id, note_body: 'Starts late', created_date: '2026-03-10' });
  await menu(page).getByRole('button', { name: 'Notes' }).click();
  await expect(note).toContainText('Starts late');
});

test('a long note stays at the tapped line when the keyboard opens', async ({ page, signIn }) => {
  const showKeyboard = await addKeyboard(page);
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('button', { name: 'Ben Carter' }).click();
  await menu(page).getByRole('button', { name: 'Notes' }).click();
  await page.getByRole('button', { name: 'New note' }).click();
  const note = page.getByLabel('Note', { exact: true });
  // Sixty lines make the field tall enough for a tap far down, at 700 pixels from its top.
  await note.fill('Squats 70 kg\n'.repeat(60));
  await note.click({ position: { x: 60, y: 700 } });
  await showKeyboard(490);
  // The field's top edge moves as the page scrolls, and adding 700 gives the tapped line's place
  // on the screen. With the top at -400, for example, the line is at 300 and within the limits. If
  // the field had no box, the result would be 700 and the test would fail.
  const tapped = ((await note.boundingBox())?.y ?? 0) + 700;
  expect(tapped).toBeGreaterThan(44);
  expect(tapped).toBeLessThan(415);
});

test('the summary links to each part and back to the client', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('searchbox').fill('Hannah');
  await list(page).getByRole('button', { name: 'Hannah Lindqvist' }).click();
  const summary = page.locator('app-clients-summary');
  const bars = summary.getByLabel('Loading');
  // Waits for the loading bars before failing the request. The later check that no bars are left
  // would mean little if they had not been shown at all.
  const failLate = async (route: Route) => {
    await bars.first().waitFor();
    await route.abort();
  };
  await page.route('**/data/get/clientsummary/', failLate, { times: 1 });
  await menu(page).getByRole('button', { name: 'Summary' }).click();
  await expect(summary.getByText('Unable to load the summary.')).toBeVisible();
  await expect(bars).toHaveCount(0);
  await summary.getByRole('button', { name: 'Try again' }).click();
  await expect(summary.locator('article').first()).toContainText('PACKAGE');
  await summary.getByRole('tab', { name: 'Payments' }).click();
  await expect(summary.getByText('Total charged')).toBeVisible();
  await summary.getByRole('button', { name: 'Go to Payments' }).click();
  const payments = page.locator('app-clients-payments');
  await expect(payments.getByRole('tab')).toHaveText(['Transactions', 'Invoices', 'Stripe']);
  // Going back from the payments leads to the client's menu, not to the summary that linked there.
  await payments.getByRole('button', { name: 'Back' }).click();
  await expect(menu(page).getByRole('heading', { name: 'Hannah Lindqvist' })).toBeVisible();
});

test('a trainer limited to their own clients sees no others, and no finances', async ({ page, signIn }) => {
  await signIn('staff@example.com');
  await openList(page);
  await expect(list(page).getByText('Priya Raman')).toBeVisible();
  await expect(list(page).getByText('Aaliyah Brooks')).toHaveCount(0);
  await openProducts(page, 'Priya Raman');
  await expect(products(page).locator('.card-row').first()).toBeVisible();
  await expect(products(page).getByRole('button', { name: 'Add product' })).toHaveCount(0);

  // A tab hidden by the trainer's rights can't be opened by its URL either. Its page doesn't even load.
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  // Changes the address within the running app and lets its router react. Loading the address
  // afresh would lose the open client and end at the client list, without testing the tab.
  await page.evaluate(() => {
    history.pushState({}, '', '/clients-payments/transactions');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await expect(page).toHaveURL(/\/clients-payments\/stripe$/);
  const payments = page.locator('app-clients-payments');
  await expect(payments.getByRole('heading', { name: 'Stripe' })).toBeVisible();
  // With one tab left to this trainer, there is nothing to choose from and the tab bar is gone.
  await expect(payments.locator('app-routed-tabs').getByRole('tab')).toHaveCount(0);
  expect(asked.filter((url) => url.includes('transactions'))).toEqual([]);
  await payments.getByRole('button', { name: 'Back' }).click();
  await menu(page).getByRole('button', { name: 'Summary' }).click();
  const summary = page.locator('app-clients-summary');
  await expect(summary.getByRole('tab')).toHaveText(['Services', 'Bookings', 'Training']);
  await expect(summary.locator('article').first()).toBeVisible();
  const nothing = { message: 'clientsummary', result: { clientsummary: {} } };
  // Set without a limit, so any further load of the summary gets the empty answer too. Pulling
  // down then replaces the services shown a moment ago.
  await page.route('**/data/get/clientsummary/', (route) => route.fulfill({ json: nothing }));
  await pullDown(page);
  await expect(summary.getByText('No services yet')).toBeVisible();
  await expect(summary.getByRole('button', { name: 'Add service' })).toHaveCount(0);
});

test("each page says why a client reassigned to another trainer can't be opened", async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('staff@example.com');
  await openList(page);
  await list(page).getByRole('button', { name: 'Priya Raman' }).click();
  await expect(menu(page).getByRole('heading', { name: 'Priya Raman' })).toBeVisible();
  const clients: { id: string; first: string }[] = Object.values(await owner.get('clients'));
  const cid = clients.find(({ first }) => first === 'Priya')?.id;
  // Takes the client away from the trainer while their menu is open. The menu still works, and
  // it's the pages behind it that find out when they load.
  await owner.set('client', { cid, trainer_id: null });
  for (const [name, selector] of [
    ['Summary', 'app-clients-summary'],
    ['Client Form', 'app-clients-client-form'],
  ] as const) {
    await menu(page).getByRole('button', { name, exact: true }).click();
    // The menu entry's name reappears in lower case, so 'Client Form' gives 'Unable to load the
    // client form.'
    const reason = `Unable to load the ${name.toLowerCase()}. This client isn't assigned to you.`;
    await expect(page.locator(selector).getByText(reason)).toBeVisible();
    await page.locator(selector).getByRole('button', { name: 'Back' }).click();
  }
});

test('the client list offers to try again if loading fails', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  // The list also retries by itself. Here the connection only returns with the tap.
  const isTapped = () => page.evaluate(() => document.body.dataset['tapped']);
  // Decides anew for each request by asking the page whether it has been tapped, so automatic
  // retries go on failing until then.
  await page.route('**/data/get/clients/', async (route) =>
    (await isTapped()) ? route.continue() : route.abort(),
  );
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(list(page).getByText('Unable to load this list.')).toBeVisible();
  // Added after the taps that led here, so those don't count. `capture` makes it run before the
  // button's own handler, and the mark is set by the time the retry is sent.
  await page.evaluate(() =>
    document.addEventListener('click', () => (document.body.dataset['tapped'] = 'yes'), { capture: true }),
  );
  await list(page).getByRole('button', { name: 'Try again' }).click();
  await expect(list(page).getByText('Aaliyah Brooks')).toBeVisible();
});

test("a client's page is accessible while the name loads", async ({ page, signIn }) => {
  await signIn('owner@example.com', '/clients-list');
  // Keeps the name from loading, so the page is still in its loading state when the test ends.
  await hold(page, '**/data/get/get_list_family_accounts/');
  await list(page).locator('.row').first().click();
  // Each test checks the accessibility at its end.
  await expect(menu(page).getByLabel('Loading')).toBeVisible();
});

test("clients can't open the business's client list", async ({ page, signIn }) => {
  // Signing in with a path asks for the list directly. Clients must end up on their dashboard
  // instead.
  await signIn('client@example.com', '/clients-list');
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
});

test.describe('with ten thousand clients', () => {
  test.use({ furtherClients: 10_000 });

  test('the list opens offline and searches instantly', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    await openList(page);
    // The phone stores the clients once it is idle.
    const stored = async () => JSON.stringify(await page.context().storageState({ indexedDB: true }));
    // Reloading sooner might find nothing stored. Once the text '9999' turns up in the browser's
    // storage, the large list has been written.
    await expect.poll(async () => (await stored()).includes('9999')).toBe(true);
    // From here on the server can't supply the clients, so what the reload shows must come from
    // the phone's storage.
    await page.route('**/data/get/clients/', (route) => route.abort());
    await page.reload();
    await expect(list(page).getByText('Aaliyah Brooks')).toBeVisible();
    // Time on the processor, as other programs may keep the machine busy.
    const phone = await page.context().newCDPSession(page);
    await phone.send('Performance.enable', { timeDomain: 'threadTicks' });
    // Gives the processor time spent so far in milliseconds, as the metric is in seconds. If the
    // metric were missing, the result would be NaN, which isn't less than 100, so the test would
    // fail rather than pass unnoticed.
    const timeSpent = async () => {
      const { metrics } = await phone.send('Performance.getMetrics');
      return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN) * 1000;
    };
    await list(page).getByRole('searchbox').click();
    const times: number[] = [];
    for (const key of 'client 9999') {
      const before = await timeSpent();
      await page.keyboard.type(key);
      // Waits for the next frame and then for a task after it, so the time includes drawing the
      // results and not just handling the key.
      await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
      times.push((await timeSpent()) - before);
    }
    await expect(list(page).locator('.row-title')).toHaveText(['Client 9999']);
    // Takes the median, so a single slow key doesn't decide the outcome. The 11 keys give index 5,
    // the sixth of the sorted times. The compare function is needed because a plain `sort` would
    // order numbers as text.
    expect(times.sort((a, b) => a - b)[Math.floor(times.length / 2)]).toBeLessThan(100);
  });
});

test('clients who have signed up since the last load appear in the list', async ({ page, signIn, owner }) => {
  // Installed before the app starts, so that its timers and its idea of the current time follow
  // the test's clock.
  await page.clock.install();
  // Starts listening before signing in, as the reply could otherwise arrive unnoticed.
  const read = page.waitForResponse('**/data/get/clients/');
  await signIn('owner@example.com', '/clients-list');
  await read;
  await expect(list(page).getByText('Ben Carter')).toBeVisible();
  // The phone stores the list once it is idle.
  await page.clock.runFor(6000);
  await owner.set('client', { first: 'Aaron', last: 'Abel', status: 'active' });
  // One minute passes, so the stored list is out of date when the page is loaded again.
  await page.clock.fastForward('01:00');
  await page.reload();
  await expect(list(page).getByText('Aaron Abel')).toBeVisible();

  // If the search didn't find new clients, users would add them again.
  await owner.set('client', { first: 'Bea', last: 'Abel', status: 'active' });
  const search = page.locator('app-clients-list').getByRole('searchbox');
  // No reload this time: after another minute, typing in the search has to be enough to fetch the
  // clients again.
  await page.clock.fastForward('01:00');
  await search.fill('Bea Abel');
  await expect(list(page).getByText('Bea Abel')).toBeVisible();
  await page.clock.fastForward('01:00');
  // With the connection gone, a search without a match must report the failure. An empty result
  // would suggest that the client doesn't exist.
  await page.route('**/data/get/clients/', (route) => route.abort());
  await search.fill('Cleo');
  await expect(list(page).getByText('Unable to load this list.')).toBeVisible();
  // Clearing the search brings back the clients loaded earlier, so the failed request hasn't
  // thrown them away.
  await search.fill('');
  await expect(list(page).getByText('Ben Carter')).toBeVisible();
});
