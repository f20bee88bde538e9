import { type Page, expect } from '@playwright/test';

/**
 * Reloads the page by pulling it down, and waits until it has. Tries again, as a page that has just opened doesn't react
 * yet.
 */
export async function pullDown(page: Page): Promise<void> {
  const reloading = page.locator('ion-refresher:is(.refresher-refreshing, .refresher-completing)');
  await expect(async () => {
    await page.mouse.move(195, 300);
    await page.mouse.down();
    await page.mouse.move(195, 700, { steps: 10 });
    // If it is released too early, the page goes back up without reloading.
    const isPulled = await reloading.waitFor({ timeout: 1000 }).then(
      () => true,
      () => false,
    );
    await page.mouse.up();
    expect(isPulled).toBe(true);
  }).toPass();
  await expect(reloading).toHaveCount(0);
}
