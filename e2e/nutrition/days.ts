import type { Locator, Page } from '@playwright/test';
import { openTraining } from '../workouts/training.ts';

/** Opens a client's nutrition plans as a trainer. */
export async function openNutrition(page: Page, client?: string): Promise<void> {
  await openTraining(page, client);
  await page.getByRole('tab', { name: 'Nutrition' }).click();
}

/** The first day with this plan in a client's list. On the first tab, that's today. */
export const dayWith = (page: Page, plan: string): Locator =>
  page.locator('app-nutrition-days').getByRole('button', { name: plan, exact: true }).first();
