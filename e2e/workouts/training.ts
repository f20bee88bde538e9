import type { Locator, Page, Route } from '@playwright/test';
import { format, parseISO } from 'date-fns';

/** The page of a signed-in client. */
export const OWN_TRAINING = '/client-workout-planner';

export const RECORD = '**/data/set/set_record_workout/';

/** Lets the request through, but drops the response. */
export async function dropResponse(route: Route): Promise<void> {
  await route.fetch();
  await route.abort('internetdisconnected');
}

/** A plan's entries in the list of a client's workouts. */
export const plansIn = (page: Page, name = 'Full body A'): Locator =>
  page.locator('app-workout-days').getByRole('button', { name, exact: true });

/** The first of these entries. On the first tab, it is today's. */
export const planIn = (page: Page, name?: string): Locator => plansIn(page, name).first();

/** The section of a day ("2026-03-10") in a client's workouts. */
export const dayIn = (page: Page, day: string): Locator =>
  page.locator('app-workout-days section', { hasText: format(parseISO(day), 'dd/MM/yyyy') });

/** Opens a client's workouts as a trainer. */
export async function openTraining(page: Page, client = 'Hannah Lindqvist'): Promise<void> {
  await page.getByRole('tab', { name: 'Clients' }).click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  const clients = page.locator('app-clients-list');
  await clients.getByRole('searchbox').fill(client);
  await clients.getByRole('button', { name: client }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Training' }).click();
}

/** Opens the plans of a category, unless they are already open. */
export async function openPlans(page: Page, category = 'Strength'): Promise<Locator> {
  const plans = page.locator('app-workout-plan-listing app-workout-plans');
  if (!(await plans.isVisible())) {
    await page.getByRole('tab', { name: 'Plans' }).click();
    await page.locator('app-workout-plans-categories').getByRole('button', { name: category }).click();
  }
  return plans;
}
