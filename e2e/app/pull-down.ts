import { type Page, expect } from '@playwright/test';

/** Reloads the page by pulling it down. Tries again, as a page that has just opened doesn't react yet. */
export async function pullDown(page: Page): Promise<void> {
  await expect(async () => {
    await page.mouse.move(195, 300);
    await page.mouse.down();
    await page.mouse.move(195, 700, { steps: 10 });
    const pulled = await page.locator('ion-refresher.refresher-active').count();
    await page.mouse.up();
    expect(pulled).toBeGreaterThan(0);
  }).toPass();
}
