import type { Page } from '@playwright/test';

/** Has the page load again what it shows. */
export async function pullDown(page: Page): Promise<void> {
  await page.mouse.move(195, 300);
  await page.mouse.down();
  await page.mouse.move(195, 700, { steps: 10 });
  await page.mouse.up();
}
