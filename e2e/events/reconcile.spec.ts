/*
 * Follows a past class through reconciling, where attendance is settled and clients are charged,
 * and checks the result in both the app and the service. Most tests start from pastClass, note the
 * balances and credits, act on the screen and compare them again. Clients are picked by their
 * position in names, which matches the position in holdings. The owner's session with the service
 * runs beside the browser, and is used to change a class behind the page's back and to read what
 * was stored.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../test.ts';
import { newClass, save } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { pastClass, openEventPage } from './past-class.ts';

const form = (page: Page) => page.locator('app-event-reconcile-client-component');
const row = (page: Page, name: string) => page.locator('app-reconcile').getByRole('button', { name });
const switchOf = (within: Locator, name: string) => within.getByRole('switch', { name });

/**
 * Opens the client's form, lets the caller fill it in and submits it. It doesn't wait for the
 * outcome, since a submission may also lead to a question or an error, so callers have to check
 * the row or the message themselves.
 */
async function reconcile(
  page: Page,
  name: string,
  decide: (form: Locator) => Promise<unknown>,
): Promise<void> {
  await row(page, name).click();
  await decide(form(page));
  await form(page).getByRole('button', { name: 'Reconcile client' }).click();
}

test("the trainer chooses between a client's package and membership", async ({ page, signIn, owner }) => {
  const { id: client_id } = (await owner.set('client', { first: 'Eve', last: 'Both' })).new_client;
  for (const kind of ['package', 'membership']) {
    const [{ id }] = await owner.get(`services_${kind}s`);
    // One class is enough for the class below and no more, so booking it on the package uses the
    // last credit.
    const credits = {
      count_classes: 1,
      count_classes_period: '7',
      count_sessions: 0,
      count_sessions_period: '7',
    };
    // The amount owed here, 600, is the $600.00 that the renewal text shows later.
    const custom_fields = { ...credits, owing: 600, term_count: 4, term_period: '7' };
    await owner.set(`assign_${kind}`, {
      client_id,
      [`${kind}_id`]: id,
      start_date: dayAhead(-7),
      custom_fields,
    });
  }
  // Assigning a package gives the client a record with its own id. Renewal is set on that record,
  // not on the package it was made from.
  const [{ id: package_client_id }] = await owner.get('client_packages', {
    client_id,
    mode: 'active',
    page: 1,
  });
  // Has to be on before the page is opened, or there would be no renewal to announce.
  await owner.set('package_management', { package_client_id, mode: 'renew', renew: true });
  const event = await save(owner, newClass({ date: dayAhead(-1), time: '05:00', clients: [client_id] }));
  await signIn('owner@example.com');
  await openEventPage(page, '/event-reconcile', event);
  await page.getByRole('button', { name: 'Finish reconciling' }).click();
  const finish = page.locator('app-event-reconcile-finish-component');
  // The client has both a package and a membership, so the trainer has to choose. The second
  // option is the package, as the stored spot confirms at the end.
  await finish.getByLabel('Eve Both').selectOption({ index: 1 });
  // The package's single class is used up, 1 - 1 = 0, so it renews and 600 is added to the debt.
  await expect(finish.getByText('Then renews: $600.00 added to the amount owed')).toBeVisible();
  await finish.getByRole('button', { name: 'Finish reconciling all clients' }).click();
  await expect(page.getByText('Class has been reconciled')).toBeVisible();
  const [spot] = (await owner.get('reconcile_event_data', { event_id: event.id })).event_clients;
  // A package id on the spot and a charge of 0 show that the package paid, and not the client's
  // balance.
  expect([typeof spot.client_package_id, spot.charged]).toEqual(['string', 0]);
});

test('reconciling a class shows that a colleague has just cancelled it', async ({
  page,
  signIn,
  service,
}) => {
  const { event, names, holdings, owner } = await pastClass(service.url);
  const [, name = ''] = names;
  const before = await holdings();
  await signIn('owner@example.com');
  await openEventPage(page, '/event-reconcile', event);
  // The form is opened before the class is cancelled, so it still shows a class that takes place.
  await row(page, name).click();
  await owner.set('event_cancel', { event_id: event.id, uncancel: 0 });
  await form(page).getByRole('button', { name: 'Reconcile client' }).click();
  // The service refuses the outdated form instead of charging for a class that is no longer held.
  await expect(page.getByText('This class has been cancelled. Please open the client again.')).toBeVisible();
  await form(page).getByRole('button', { name: 'Back' }).click();
  await expect(form(page)).toHaveCount(0);
  // The list behind the form has been refreshed, though the page wasn't opened again.
  await expect(page.locator('app-reconcile').getByText('(Cancelled)')).toBeVisible();
  // Opened anew, the form knows about the cancellation and can be submitted.
  await row(page, name).click();
  await expect(form(page).getByText('Reconcile class (cancelled)')).toBeVisible();
  await form(page).getByRole('button', { name: 'Reconcile client' }).click();
  await expect(form(page)).toHaveCount(0);
  // The cancelled class costs nothing by default, and the refused attempt left no trace either.
  expect(await holdings()).toEqual(before);
});

test('reconciling updates the ledger and credits as shown on the screen', async ({
  page,
  signIn,
  service,
}) => {
  const { event, names, holdings, owner } = await pastClass(service.url);
  // Six clients, named for what happens to them below. The order comes from pastClass: the first
  // has a package, the second a payment type, the others neither.
  const [byPackage = '', byCard = '', inCash = '', late = '', absent = '', open = ''] = names;
  const before = await holdings();
  await signIn('owner@example.com');
  await openEventPage(page, '/event-reconcile', event);

  await expect(row(page, byPackage)).toContainText('$0.00');
  await reconcile(page, byPackage, async (form) => {
    await expect(switchOf(form, 'Deduct class from package')).toBeChecked();
    // A missed class still uses the package, so no amount appears after the change of tab. The
    // credit is found missing in the comparison below.
    await form.getByRole('tab', { name: 'Missed' }).click();
    await expect(form.getByText('Amount charged')).toHaveCount(0);
  });
  await expect(row(page, byPackage)).toContainText('Reconciled');

  // The amount isn't touched, so the full $20.00 is charged. This client has a payment type, and
  // the payment has to be confirmed in a dialog first.
  await reconcile(page, byCard, (form) => switchOf(form, 'Make a payment').check());
  await expect(page.getByText('for the total amount of $20.00, are you sure')).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(row(page, byCard)).toContainText('Reconciled');

  await reconcile(page, inCash, async (form) => {
    await switchOf(form, 'Make a payment').check();
    // $10.00 more than the price, to see that the surplus ends up in the balance.
    await form.getByLabel('Paid amount').fill('30');
  });
  await expect(row(page, inCash)).toContainText('Reconciled');

  await reconcile(page, late, async (form) => {
    await form.getByRole('tab', { name: 'Cancelled' }).click();
    // Charging is the default for a cancelled spot. It is left on here and turned off for the
    // absent client, so both outcomes are covered.
    await expect(switchOf(form, 'Still charge for class?')).toBeChecked();
  });
  await expect(row(page, late)).toContainText('Reconciled');
  await reconcile(page, absent, async (form) => {
    await form.getByRole('tab', { name: 'Missed' }).click();
    await switchOf(form, 'Still charge for class?').uncheck();
  });
  await expect(row(page, absent)).toContainText('Reconciled');

  await page.getByRole('button', { name: 'Finish reconciling' }).click();
  const finish = page.locator('app-event-reconcile-finish-component');
  // Five of the six are done. The last was left open on purpose and is taken as attended at the
  // full price.
  await expect(finish).toContainText("You haven't finished reconciling 1 of the clients in this class.");
  await expect(finish).toContainText(`${open} (Attended, charged $20.00)`);
  await finish.getByRole('button', { name: 'Finish reconciling all clients' }).click();
  await expect(page.getByText('Class has been reconciled')).toBeVisible();
  await expect(page.locator('app-reconcile')).toHaveCount(0);

  // Changes of the balance, in the order of names. The package pays for the first. The second pays
  // the $20.00 it is charged. The third pays 30 for 20, which leaves 10. The fourth is charged 20
  // without paying, the fifth isn't charged, and the sixth is charged 20 on finishing.
  const changes = [0, 0, 10, -20, 0, -20];
  // Just the first client loses a credit. With a balance of 0 and 3 credits before, it should have
  // 0 and 2 now, while the third client goes from -50 to -40.
  const expected = before.map(([balance = 0, credits = 0], at) => [
    balance + (changes[at] ?? 0),
    at === 0 ? credits - 1 : credits,
  ]);
  expect(await holdings()).toEqual(expected);

  // An outdated list may still offer it.
  await openEventPage(page, '/event-reconcile', event);
  // Clicking a reconciled row asks whether to undo it, instead of opening the form.
  await row(page, inCash).click();
  await expect(page.getByText(`${inCash} (attended) charged $20.00`)).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(row(page, inCash)).toContainText('$20.00');
  // The class cost $20.00 of the $30.00 in cash. The rest has paid an older debt, and stays.
  const undone = before.map(([balance = 0, credits = 0], index) => [
    balance + (index === 2 ? 10 : 0),
    credits,
  ]);
  // Undoing takes back the charge of 20 and 20 of the payment, so a balance that went from -50 to
  // -40 stays at -40. The others are still reconciled, so just this client is compared.
  expect((await holdings())[2]).toEqual(undone[2]);
  await row(page, byCard).click();
  await expect(page.getByRole('alertdialog')).toContainText('$20.00 will be refunded: Credit Card');
  // Declined, so the card payment is still there for the service to undo with the rest. Without
  // exact, 'No' would also match a name such as 'Add notes'.
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await owner.set('unreconcile_event', { event_id: event.id });
  // The package has its credit back and the other charges and payments are gone. Just the surplus
  // of 10 remains.
  expect(await holdings()).toEqual(undone);
});

test('a refused change shows the reason and keeps what was typed', async ({ page, signIn, service }) => {
  const { event, names, owner } = await pastClass(service.url);
  const [, , client = ''] = names;
  await signIn('owner@example.com');
  await openEventPage(page, '/event-reconcile', event);
  // Answers the next request for this code with an error, without passing it on, so nothing is
  // stored. It works once: a second try reaches the service.
  const refuse = (code: string) =>
    page.route(
      `**/data/set/${code}/`,
      (route) => route.fulfill({ json: { message: code, result: { [code]: { error: `No ${code}` } } } }),
      { times: 1 },
    );

  // The service is done but its reply is lost: the form stays open, and the list shows the result.
  await page.route(
    '**/data/set/reconcile_event_client/',
    async (route) => {
      // The request is really carried out, and then its answer is thrown away. The browser sees a
      // failed connection, while the client has been reconciled.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await reconcile(page, client, async (form) => {
    await switchOf(form, 'Make a payment').check();
    await form.getByLabel('Paid amount').fill('35');
  });
  await expect(page.locator('.toast-danger')).toBeVisible();
  await expect(form(page).getByLabel('Paid amount')).toHaveValue('35');
  // The same form is sent again. The service recognises the client as done, so the payment of 35
  // isn't booked twice.
  await form(page).getByRole('button', { name: 'Reconcile client' }).click();
  await expect(page.getByText('This client has already been reconciled.')).toBeVisible();
  await form(page).getByRole('button', { name: 'Back' }).click();
  await expect(row(page, client)).toContainText('Reconciled');

  await page.getByRole('button', { name: 'Add notes' }).click();
  const notes = page.locator('app-reconcile').getByLabel('Private notes');
  await notes.fill('Speaker battery is low.');
  // Opening and closing the editor must not cost the trainer the notes that haven't been saved
  // yet.
  await page.locator('app-reconcile').getByRole('button', { name: 'Edit' }).click();
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();
  await expect(notes).toHaveValue('Speaker battery is low.');
  // 50 times 13 characters without the last space, so 649 in all.
  const forAll = 'Bring a mat. '.repeat(50).trim();
  // Changed behind the page's back, so the page doesn't have this text. Saving the private notes
  // must leave it alone, which the last check proves.
  await owner.set('reconciled_notes', { event_id: event.id, notes: forAll });
  const finish = async () => {
    // Exact, because this name is also the start of the name of the button in the next step.
    await page.getByRole('button', { name: 'Finish reconciling', exact: true }).click();
    await page.getByRole('button', { name: 'Finish reconciling all clients' }).click();
  };
  // The notes are saved before the class is finished, so refusing them stops the whole step with
  // the text still on screen.
  await refuse('reconciled_notes');
  await finish();
  await page.getByRole('button', { name: 'Yes, save notes' }).click();
  await expect(page.getByText('No reconciled_notes')).toBeVisible();
  await expect(notes).toHaveValue('Speaker battery is low.');

  // Now the notes get through and the finishing fails. That leaves them stored while the class is
  // still open, so the last attempt isn't asked about them again.
  await refuse('finish_event_reconcile');
  await finish();
  await page.getByRole('button', { name: 'Yes, save notes' }).click();
  await expect(page.getByText('No finish_event_reconcile')).toBeVisible();
  await expect(notes).toHaveValue('Speaker battery is low.');

  // The notes have been saved.
  await finish();
  await expect(page.getByText('Class has been reconciled')).toBeVisible();
  // The service answers with an object that has the event's id as its key.
  const stored = (await owner.get('event', { get_params: { event_id: event.id } }))[event.id];
  const { reconcile_status, notes: kept, reconcile_private_notes } = stored;
  expect([reconcile_status, kept, reconcile_private_notes]).toEqual(['2', forAll, 'Speaker battery is low.']);
});

test('a client who joins a reconciled class is charged, and others only once', async ({
  page,
  signIn,
  service,
}) => {
  const { event, names, holdings, owner } = await pastClass(service.url);
  const [known = ''] = names;
  // Charges everybody before the balances are noted, so a second charge would show up as a
  // difference.
  await owner.set('finish_event_reconcile', { event_id: event.id });
  const before = await holdings();
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  const clients = page.locator('app-clients-list');
  await clients.getByRole('searchbox').fill(known);
  await clients.getByRole('button', { name: known }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Bookings' }).click();
  const bookings = page.locator('app-clients-events');
  await bookings.getByRole('tab', { name: 'Past' }).click();
  // Looks for the class again on each use, since the list changes once clients are added.
  const held = (within: Locator) =>
    within.locator('app-event-item-component', { hasText: 'Circuit' }).first();
  await expect(held(bookings).getByText('R', { exact: true })).toBeVisible();
  await held(bookings).getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Clients' }).click();
  const picker = page.locator('app-client-selection-component');
  // The locator is evaluated again each round. A client who was just checked no longer matches, so
  // the first unchecked one is somebody else.
  for (let more = 0; more < 2; more++) await picker.getByRole('checkbox', { checked: false }).first().check();
  await picker.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Class has been changed')).toBeVisible();
  // The mark is gone because two clients of the class are still to be settled.
  await expect(held(bookings).getByText('R', { exact: true })).toHaveCount(0);

  // One of them was marked as absent at check-in.
  const door = await owner.get('clients_for_event_checkin', { checkin_event_id: event.id });
  // The last entry is one of the clients who just joined. The other values of the entry are sent
  // back as they came.
  const checkin_clients_data = [{ ...door.at(-1), checked_in: 0, checked_out: 1 }];
  await owner.set('checkin_event_clients', { checkin_clients_data });

  await openEventPage(page, '/event-reconcile', event);
  await expect(row(page, known)).toContainText('Reconciled');
  await page.getByRole('button', { name: 'Finish reconciling' }).click();
  const finish = page.locator('app-event-reconcile-finish-component');
  // Both newcomers are open, but just one will be marked by continuing, as the other already has
  // an attendance from check-in.
  await expect(finish).toContainText(
    '2 of the clients in this class. If you continue 1 of them will be marked',
  );
  await finish.getByRole('button', { name: 'Finish reconciling all clients' }).click();
  await expect(page.getByText('Class has been reconciled')).toBeVisible();
  const after = await holdings();
  // The newcomers are at the end of the list, so the first part can be compared by position. Equal
  // values mean that nobody there was charged twice.
  expect(after.slice(0, before.length)).toEqual(before);
  const { event_clients } = (await owner.get('event', { get_params: { event_id: event.id } }))[event.id];
  expect(
    event_clients.slice(before.length).map((one: { is_reconciled: number }) => one.is_reconciled),
  ).toEqual([1, 1]);
});

test('removing or cancelling a class can undo its charges', async ({ page, signIn, owner }) => {
  const { id: client_id } = (await owner.set('client', { first: 'Eve', last: 'Settled' })).new_client;
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  const owed = async () =>
    Number((await owner.get('clientsummary', { summary_client_id: client_id })).amountdue);
  await signIn('owner@example.com');
  // What the client should owe so far. It is carried from one round to the next, because a charge
  // that isn't undone stays.
  let due = 0;
  // The debt goes from 0 to 20 and stays there in the first round. In the next two it rises to 40
  // and falls back to 20.
  for (const [action, isUndone] of [
    ['Remove', false],
    ['Remove', true],
    ['Cancel', true],
  ] as const) {
    // The action and the choice are part of the description, so a class of an earlier round can't
    // be mistaken for this one.
    const values = { description: `Class ${action} ${isUndone}`, date: dayAhead(-1), time: '05:00' };
    const { id } = await save(owner, newClass({ ...values, trainer_id, clients: [client_id] }));
    // Reconciled through the service, so that there is a charge of 20 to keep or undo.
    await owner.set('finish_event_reconcile', { event_id: id });
    expect(await owed()).toBe(due + 20);

    await page.goto('/tabs/calendar');
    await page.getByRole('tab', { name: 'Day' }).click();
    await page.getByRole('button', { name: 'Previous' }).click();
    await page
      .locator('app-calendar-event-component')
      .filter({ hasText: values.description })
      .first()
      .click();
    await page.getByRole('menuitem', { name: action, exact: true }).click();
    const question = page.locator('ion-modal');
    await expect(question).toContainText('Eve Settled: $20.00');
    // Undoing has to be chosen. The first round leaves it alone and expects the debt to remain.
    if (isUndone) await question.getByText('Undo charges, payments and used credits').click();
    await question.getByRole('button', { name: action, exact: true }).click();
    await expect(page.getByText(`Class ${action === 'Remove' ? 'removed' : 'canceled'}`)).toBeVisible();
    if (!isUndone) due += 20;
    expect(await owed()).toBe(due);
  }
});
