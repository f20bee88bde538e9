import type { Page } from '@playwright/test';

/** Drags the second row of a list above the first. */
export async function moveUp(page: Page): Promise<void> {
  const [from, to] = [1, 0].map((place) =>
    page.locator('ion-reorder:visible, app-sort-handle:visible').nth(place),
  );
  const [start, end] = [await from?.boundingBox(), await to?.boundingBox()];
  if (!start || !end) throw new Error('There are no rows to move');
  await page.mouse.move(start.x + 10, start.y + 10);
  await page.mouse.down();
  await page.waitForTimeout(300);
  await page.mouse.move(end.x + 10, end.y - 10, { steps: 12 });
  await page.waitForTimeout(200);
  await page.mouse.up();
}
