import { type Page, expect } from '@playwright/test';

/** Drags the second row of a list above the first. */
export async function moveUp(page: Page): Promise<void> {
  const handles = page.locator('ion-reorder:visible, app-sort-handle:visible');
  const position = { x: 10, y: 10 };
  // This waits until the rows no longer move.
  await handles.nth(1).hover({ position });
  const end = await handles.first().boundingBox();
  if (!end) throw new Error('There are no rows to move');
  await page.mouse.down();
  await expect(page.locator('.reorder-selected, .held')).toBeVisible();
  await page.mouse.move(end.x + position.x, end.y - position.y, { steps: 12 });
  await page.mouse.up();
}
