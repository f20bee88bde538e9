import type { Locator, Page, Route } from '@playwright/test';
import { format, parseISO } from 'date-fns';

/** For a client who is signed in. */
export const OWN_TRAINING = '/client-workout-planner';

export const RECORD = '**/data/set/set_record_workout/';

/** The service has it, but the answer is lost on the way. */
export async function dropResponse(route: Route): Promise<void> {
  await route.fetch();
  await route.abort('internetdisconnected');
}

/** The days of a client on which there is a plan. */
export const plansIn = (page: Page, name = 'Full body A'): Locator =>
  page.locator('app-workout-days').getByRole('button', { name, exact: true });

/** The first of them, which on the first tab is today's. */
export const planIn = (page: Page, name?: string): Locator => plansIn(page, name).first();

/** What is to be done on a day ("2026-03-10"), with its heading. */
export const dayIn = (page: Page, day: string): Locator =>
  page.locator('app-workout-days section', { hasText: format(parseISO(day), 'dd/MM/yyyy') });

/** The way of the business to a client's training. */
export async function openTraining(page: Page, client = 'Hannah Lindqvist'): Promise<void> {
  await page.getByRole('tab', { name: 'Clients' }).click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  const clients = page.locator('app-clients-list');
  await clients.getByRole('searchbox').fill(client);
  await clients.getByRole('button', { name: client }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Training' }).click();
}

/** The library's plans of a category, from the workout planner or from where they are already in sight. */
export async function openPlans(page: Page, category = 'Strength'): Promise<Locator> {
  const plans = page.locator('app-workout-plan-listing app-workout-plans');
  if (!(await plans.isVisible())) {
    await page.getByRole('tab', { name: 'Plans' }).click();
    await page.locator('app-workout-plans-categories').getByRole('button', { name: category }).click();
  }
  return plans;
}
