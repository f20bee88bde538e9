/*
 * Tests how package and membership credits are taken for a session and given back, including lost
 * replies and changes made during a save. sessionFor() books a session for a client with suitable
 * offers and returns it with a function that reads the credit from the service. The tests then
 * work in the event form and compare the stored credit with the tick in the form.
 */
import type { Page } from '@playwright/test';
import { newClass, read, save } from '../../service/testing/events.ts';
import type { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';
import { expectClosed, openEvent } from './event-page.ts';

/**
 * Used both for asking which offers are valid and for the session itself, so the offers that were
 * matched apply to the day booked.
 */
const date = dayAhead(3);
const isDeducted = (page: Page) => page.getByLabel('Use package or membership instead');
const saveEvent = (page: Page) => page.getByRole('button', { name: 'Save', exact: true }).click();

/** Adds a session for the first client whose offers match. */
async function sessionFor(
  owner: Visitor,
  matches: (offer: { packages: object; memberships: object; client_package_id: string }) => unknown,
  others: readonly string[] = [],
) {
  const clients_ids = Object.values<{ id: string }>(await owner.get('clients')).map(({ id }) => id);
  const asked = { clients_ids, eventtype: 'session', event_date: date };
  const offers = await owner.get('specify_service_to_deduct', asked);
  const client = clients_ids.find((id) => matches(offers[id])) ?? '';
  const values = { is_class: false, cost: 80, date, time: '05:00', clients: [client, ...others] };
  const { id } = await save(owner, newClass(values));
  // Reads the event again on each call, so a test sees the state stored at that moment. The result
  // is the name of the package used, and empty or missing when no credit is used.
  const credit = async () => {
    const { event_clients } = await read(owner, id);
    return event_clients.find(({ client_id }) => client_id === client)?.client_package_name;
  };
  return { event: await read(owner, id), credit };
}

test('a credit is used and given back, even if the reply to the save is lost', async ({
  page,
  signIn,
  owner,
}) => {
  const { event, credit } = await sessionFor(owner, (offer) => offer.client_package_id);
  await signIn('owner@example.com');
  for (const isOn of [true, false]) {
    // The event is read again in the second round, because the first one has changed it.
    await openEvent(page, { event: await read(owner, event.id) });
    await isDeducted(page).setChecked(isOn);
    // route.fetch() passes the save on to the service, and only then is the request aborted. The
    // service has saved the event, but the form sees a failure.
    await page.route('**/data/set/event/', async (route) => (await route.fetch(), route.abort()), {
      times: 1,
    });
    await saveEvent(page);
    await expect.poll(async () => (await read(owner, event.id)).use_subscription).toBe(Number(isOn));
    // The setting is stored, but the credit hasn't moved yet: in the first round there is none, in
    // the second it is still used. Saving again must finish the job, although the event already
    // has the new setting.
    expect(Boolean(await credit())).toBe(!isOn);
    await saveEvent(page);
    await expectClosed(page);
    expect(Boolean(await credit())).toBe(isOn);
  }
});

test('a credit is used as saved, even if the form changes during the save', async ({
  page,
  signIn,
  owner,
}) => {
  const { event, credit } = await sessionFor(owner, (offer) => offer.client_package_id);
  await signIn('owner@example.com');
  await openEvent(page, { event });
  await isDeducted(page).check();
  const saving = await hold(page, '**/data/set/event/');
  await saveEvent(page);
  await saving.isSent;
  // Unticks the box while the save is under way. The credit must follow the value that was sent,
  // not the one now shown.
  await isDeducted(page).press('Space');
  await expect(isDeducted(page)).not.toBeChecked();
  await saving.release();
  await expectClosed(page);
  expect(await credit()).toBeTruthy();
});

test('the trainer is asked about a client with a package and a membership', async ({
  page,
  signIn,
  owner,
}) => {
  // Both counts must be above zero. With just one kind of offer there would be nothing to choose.
  const { event, credit } = await sessionFor(
    owner,
    ({ packages, memberships }) => Object.keys(packages).length && Object.keys(memberships).length,
  );
  await signIn('owner@example.com');
  await page.route('**/data/get/clients/', (route) => route.abort(), { times: 1 });
  await openEvent(page, { event });
  await isDeducted(page).check();
  const question = page.locator('app-event-specify-service-modal-component');
  // The question names the client, so the clients are loaded again.
  await page.getByText('Specify package or membership to deduct').click();
  await expect(question.getByText('from package?')).toBeVisible();
  // Leaving the question with "Back" is no answer, so saving has to ask it again.
  await question.getByRole('button', { name: 'Back' }).click();
  await expect(question).toHaveCount(0);
  await saveEvent(page);
  await question.getByText('from package?').click();
  await question.getByRole('button', { name: 'Save' }).click();
  await expectClosed(page);
  expect(await credit()).toBeTruthy();
  // The choice can be changed later, even before the packages have loaded.
  const offers = await hold(page, '**/data/get/specify_service_to_deduct/');
  await openEvent(page, { event: await read(owner, event.id) });
  await page.getByText('Specify package or membership to deduct').click();
  await offers.release();
  await expect(question.getByText('from package?')).toBeVisible();
});
