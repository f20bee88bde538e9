import type { Locator, Page } from '@playwright/test';
import { format, parseISO } from 'date-fns';

/** For a client who is signed in. */
export const OWN_TRAINING = '/client-workout-planner';

/** A plan in the day lists of a client's training: the first one, which on the first tab is today's. */
export const planIn = (page: Page, name = 'Full body A'): Locator =>
  page.locator('app-workout-days').getByRole('button', { name, exact: true }).first();

/** What is to be done on a day ("2026-03-10"), with its heading. */
export const dayIn = (page: Page, day: string): Locator =>
  page.locator('app-workout-days section', { hasText: format(parseISO(day), 'dd MMM, yyyy') });

/** The way of the business to a client's training. */
export async function openTraining(page: Page, client = 'Hannah Lindqvist'): Promise<void> {
  await page.getByRole('tab', { name: 'Clients' }).click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  const clients = page.locator('app-clients-list');
  await clients.getByRole('searchbox').fill(client);
  await clients.getByRole('button', { name: client }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Training' }).click();
}
