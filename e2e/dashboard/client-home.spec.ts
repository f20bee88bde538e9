/*
 * Checks a client's home page against the demo's data, and against replies altered on their way to
 * the browser. Routes are set before signing in, because the page asks for its summary as soon as
 * it opens.
 */
import { expect, test } from '../test.ts';

test('the home page shows upcoming bookings, payments and purchases', async ({ page, signIn }) => {
  await signIn('client@example.com');
  const home = page.locator('app-dashboard-client');
  await expect(page.getByRole('tab', { name: 'Upcoming' })).toHaveCount(0);
  await expect(home.getByRole('button', { name: /^Sessions \d+ Upcoming/ })).toBeVisible();
  await expect(home.getByRole('button', { name: /^Amount due \$/ })).toBeVisible();
  const card = home.locator('app-membership-client-item-small').first();
  await expect(card).toContainText(/active/i);
  await card.getByRole('button', { name: /^Sessions:/ }).click();
  const schedule = page.locator('app-membership-schedule-component');
  await expect(schedule).toBeVisible();
  await schedule.getByRole('button', { name: 'Back' }).click();
  await expect(schedule).toHaveCount(0);

  // Dashboard links for staff open this page too.
  await page.goto('/tabs/dashboard/summary');
  // The end of the pattern matters: the address must have lost its `/summary` part.
  await expect(page).toHaveURL(/\/tabs\/dashboard$/);
  await expect(home.getByRole('button', { name: /^Classes .*Upcoming/ })).toBeVisible();
});

test('each part of the home page that fails can be retried', async ({ page, signIn }) => {
  // Only the first request fails, so "Try again" reaches the service. The packages load separately
  // and must appear regardless.
  await page.route('**/data/get/clientsummary/', (route) => route.abort(), { times: 1 });
  await signIn('client@example.com');
  const home = page.locator('app-dashboard-client');
  await expect(home.locator('app-package-client-item-small').first()).toBeVisible();
  await expect(home.getByText('Unable to load the summary.')).toBeVisible();
  const classes = home.getByRole('button', { name: /^Classes .*Upcoming/ });
  // While the number is unknown, the tile must not claim that there are no classes. After the
  // retry any digit will do, even 0.
  await expect(classes, 'no false 0').not.toContainText('0');
  await home.getByRole('button', { name: 'Try again' }).click();
  await expect(classes).toContainText(/\d/);
  await expect(home.getByText('Unable to load')).toHaveCount(0);
});

test('the workouts tile opens unscheduled plans if there are no others', async ({ page, signIn }) => {
  // Fetches the real reply and changes two counts in it. The summary sits in `result` under the
  // key that `message` names, so the rest of the reply is kept as it was. With both counts at 1,
  // there is no upcoming plan besides the unscheduled one.
  await page.route('**/data/get/clientsummary/', async (route) => {
    const reply = (await (await route.fetch()).json()) as { message: string; result: Record<string, object> };
    const { message, result } = reply;
    const summary = { ...result[message], upcoming_workout: 1, unscheduled_workout: 1 };
    await route.fulfill({ json: { ...reply, result: { [message]: summary } } });
  });
  await signIn('client@example.com');
  await page.getByRole('button', { name: 'Workout Plans 1 Unscheduled' }).click();
  const planner = page.locator('app-client-workout-planner');
  await expect(planner.getByRole('tab', { name: 'Unscheduled' })).toHaveAttribute('aria-selected', 'true');
  // This plan comes from the service, as only the summary was altered.
  await expect(planner.getByText('Hotel room, 20 minutes')).toBeVisible();
});
