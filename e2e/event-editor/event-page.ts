import type { Page } from '@playwright/test';
import { expect } from '../test.ts';

/** Opens the event page as a calendar does, from the journeys' own page. */
export async function openEvent(page: Page, state: object): Promise<void> {
  await openWindow(page, state);
  await expect(page.locator('app-event').getByLabel('Assigned trainer')).toHaveValue(/\d/);
}

/** The same for a window of time, which has no such field. */
export async function openWindow(page: Page, state: object): Promise<void> {
  if (!page.url().endsWith('/journey')) await page.goto('/journey');
  await expect(page.getByRole('heading', { name: 'Journey' })).toBeVisible();
  await page.evaluate((given) => {
    const { date } = given as { date?: string };
    const open = (window as unknown as { openPage: (path: string, state: object) => Promise<void> }).openPage;
    return open('/event', { ...given, ...(date && { date: new Date(date) }) });
  }, state);
}

export const isLeft = (page: Page) => expect(page.locator('app-event')).toHaveCount(0);
