/*
 * Changes data through the `owner` connection while a page is already showing it, and checks that
 * the page catches up. The tests follow one pattern: wait until the old state is drawn, change it
 * behind the page's back, then give the page a reason to look again, such as a click, passing time
 * or a focus event. Changing the data before the first draw would prove nothing, as the page would
 * simply load the new state.
 */
import type { Locator } from '@playwright/test';
import { between, idsIn } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { openPlans } from '../workouts/training.ts';

interface Row {
  readonly id: string;
  readonly name: string;
}

interface Program {
  readonly program_id: string;
  readonly program_name: string;
}

test('opening something deleted elsewhere shows a message and removes the row', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com', '/finances/invoices');
  // `innerText` is empty until the row is drawn.
  const title = await page.locator('app-invoice-item .row-title').first().textContent();
  // The number is the part after the first "#", so a title ending in "#1042" gives "1042". It is
  // used both to find the row and to delete the invoice.
  const number = title?.split('#')[1] ?? '';
  const row = page.locator('app-invoice-item', { hasText: `#${number}` });
  await expect(row).toBeVisible();
  await owner.set('delete_invoices', { ids: [number] });
  await row.click();
  await expect(page.getByRole('alert')).toHaveText('This invoice no longer exists.');
  await expect(row).toHaveCount(0);
  await expect(page.locator('app-invoice-details-component')).toHaveCount(0);

  // The row has to be visible before the removal, so that the click hits an entry the service no
  // longer has. The message then comes from the failed opening, and the row has to go without a
  // reload.
  const openAfterRemoval = async (row: Locator, code: string, id: unknown) => {
    await expect(row).toBeVisible();
    await owner.remove(code, id);
    await row.click();
    await expect(page.getByRole('alert')).toHaveText('This no longer exists.');
    await expect(row).toHaveCount(0);
  };
  // If clients had this plan, their copy would open.
  const name = 'Five-kilometre run, easy';
  const plans: readonly Row[] = await owner.get('workouts');
  await page.goto('/workout-planner');
  const plan = (await openPlans(page, 'Other')).getByText(name, { exact: true });
  await openAfterRemoval(plan, 'workout', plans.find((plan) => plan.name === name)?.id);

  const [program] = Object.values<Program>(await owner.get('workout_programs'));
  await page.goto('/workout-planner?tab=programs');
  const programs = page.locator('app-workout-programs');
  await openAfterRemoval(programs.getByText(program.program_name), 'workout_program', program.program_id);

  const [{ id, name: diet }] = await owner.get('nutrition_plans');
  await page.goto('/nutrition-planner');
  await openAfterRemoval(page.locator('app-nutrition-planner').getByText(diet), 'nutrition_plan', id);
});

test('a list shows changes by others and keeps its scroll position', async ({ page, signIn, owner }) => {
  // The clock is replaced before the app loads, so that timers the app starts later run on it and
  // can be moved forward.
  await page.clock.install();
  await signIn('owner@example.com', '/clients-list');
  const list = page.locator('app-clients-list');
  const row = list.locator('.row', { hasText: 'Emma Sorensen' });
  await row.scrollIntoViewIfNeeded();
  // The position is relative to the window, so it changes if the list scrolls or if rows are added
  // above without a correction.
  const placeOf = () => row.evaluate((element) => element.getBoundingClientRect().top);
  await settle(page);
  const place = await placeOf();
  await row.locator('.row-opener').click();
  const menu = page.locator('app-clients-setting');
  await expect(menu).toBeVisible();
  await owner.set('client', { first: 'Fabian', last: 'Quist', status: 'active' });
  // Lets half a minute pass at once while the menu covers the list, so the new client has to
  // arrive without a reload.
  await page.clock.fastForward('00:30');
  await menu.getByRole('button', { name: 'Back' }).click();
  await expect(list.getByText('Fabian Quist')).toHaveCount(1);
  await settle(page);
  expect(await placeOf()).toBe(place);
});

test('a class shows who has booked or cancelled while the phone was locked', async ({
  page,
  signIn,
  owner,
}) => {
  // At least three clients are needed so that some remain after one is removed, and nobody may be
  // waiting, so that the count depends on the booked clients alone.
  const event = (await between(owner, dayAhead(1), dayAhead(8))).find(
    ({ event_clients, in_waiting_list_count: waiting }) => event_clients.length > 2 && !waiting,
  );
  // Leaves out the first client. With three booked, two ids remain: the page shows 3 at first,
  // which is the length plus one, and 2 after the change.
  const [, ...client_ids] = event ? idsIn(event) : [];
  await signIn('owner@example.com');
  await openEvent(page, { event });
  const clients = page.locator('app-event').getByText(/\d+ clients selected/);
  await expect(clients).toHaveText(`${client_ids.length + 1} clients selected`);
  await owner.set('clients_event', { event_id: event?.id, client_ids, clashes_seen: 0 });
  // Stands in for the user coming back to the app: the window gets a focus event, and the open
  // class has to load its clients again.
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(clients).toHaveText(`${client_ids.length} clients selected`);
});
