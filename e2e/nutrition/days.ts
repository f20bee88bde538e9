import type { Locator, Page } from '@playwright/test';
import { openTraining } from '../workouts/training.ts';

/** The way of the business to what a client eats. */
export async function openNutrition(page: Page, client?: string): Promise<void> {
  await openTraining(page, client);
  await page.getByRole('tab', { name: 'Nutrition' }).click();
}

/** A plan in the day lists of a client: the first one, which on the first tab is today's. */
export const dayWith = (page: Page, plan: string): Locator =>
  page.locator('app-nutrition-days').getByRole('button', { name: plan, exact: true }).first();
