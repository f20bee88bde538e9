/*
 * Checks that a workout plan can still be created when the browser refuses to store anything. Two
 * functions break storage in different ways, and the loop makes one test of each, with the same
 * steps from sign-in to the saved plan.
 */
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { expect, test } from '../test.ts';
import { openPlans } from '../workouts/training.ts';

/** Makes the storage of the browser full. */
function fill(): void {
  const refuse = (): never => {
    throw new DOMException('No room', 'QuotaExceededError');
  };
  // Both `localStorage` and `sessionStorage` inherit this method, so one replacement covers them.
  // Reading still works.
  Storage.prototype.setItem = refuse;
  IDBObjectStore.prototype.put = refuse;
}

/** Blocks the storage of the browser, as some users do for all sites. */
function close(): void {
  const get = (): never => {
    throw new DOMException('Not allowed', 'SecurityError');
  };
  // Here the mere access to the property throws, before a method can be called.
  for (const name of ['localStorage', 'sessionStorage', 'indexedDB'])
    Object.defineProperty(window, name, { get });
}

for (const [phone, change] of [
  ['full', fill],
  ['blocking storage', close],
] as const)
  test(`a plan can be written on a phone that is ${phone}`, async ({ page }) => {
    // Runs in the browser before the app's own scripts, so the function can't use variables from
    // this module.
    await page.addInitScript(change);
    await page.goto('/');
    await signInByForm(page, 'owner@example.com');
    await page.getByRole('tablist').getByText('Clients').click();
    await page.getByRole('button', { name: 'Workout Planner' }).click();
    await (await openPlans(page)).getByRole('button', { name: 'Add plan' }).click();
    const plan = page.locator('app-qz-workout-plan-create-modal');
    await plan.getByLabel('Workout title').fill('Kept by the service');
    await plan.getByLabel('Exercise name 1').fill('Squat');
    await plan.getByRole('button', { name: 'Add Workout', exact: true }).click();
    await expect(page.getByText('Workout created')).toBeVisible();
    await expect(plan).toHaveCount(0);
  });
