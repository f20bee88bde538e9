/*
 * Moves groups and entries on the `/sorting` page by touch and keyboard, and reads the headings to
 * check their order. `hold` presses a handle through a DevTools session and returns `drag` and
 * `end`, which share the finger's position. The moves run in sequence on one page, so each
 * expected order builds on the previous one.
 */
import type { CDPSession, Locator, Page } from '@playwright/test';
import { expect, test } from '../test.ts';

test.use({ hasTouch: true });

const namesIn = (page: Page, tag: 'h2' | 'h3') => page.locator(`app-sorting ${tag}`).allTextContents();

/** A real finger on a handle, until `end`. */
async function hold(page: Page, handle: Locator) {
  const finger: CDPSession = await page.context().newCDPSession(page);
  const box = await handle.boundingBox();
  if (!box) throw new Error('There is no handle');
  const x = box.x + box.width / 2;
  let y = box.y + box.height / 2;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd') =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] });
  await touch('touchStart');
  return {
    drag: async (way: number) => {
      for (let step = 0; step < 10; step += 1) {
        // Ten small moves instead of one jump: -60 becomes ten steps of -6. `y` keeps its value,
        // so another `drag` would continue from there.
        y += way / 10;
        await touch('touchMove');
      }
    },
    end: () => touch('touchEnd'),
  };
}

const handle = (page: Page, name: string) => page.getByRole('button', { name: `Move ${name}`, exact: true });

test('groups and what is in them are moved by a finger, each within its own list', async ({ page }) => {
  await page.goto('/sorting');
  const group = page.locator('.group', { hasText: 'Group 3' }).first();

  await handle(page, 'Group 3').scrollIntoViewIfNeeded();
  const held = await hold(page, handle(page, 'Group 3'));
  const before = await handle(page, 'Group 3').boundingBox();
  await expect(page.locator('.entries').first()).toBeHidden();
  await held.drag(-60);
  await held.end();
  await expect
    .poll(async () => (await namesIn(page, 'h2')).slice(0, 4))
    .toEqual([...['Group 1', 'Group 3', 'Group 2', 'Group 4']]);
  await expect(page.locator('.entries').first()).toBeVisible();
  await expect(group).toBeInViewport();
  const after = await handle(page, 'Group 3').boundingBox();
  // Dragged by -60, a handle that goes from 400 to 342 is off by 2, which passes.
  expect(Math.abs((after?.y ?? 0) - (before?.y ?? 0) + 60), 'it stays under the finger').toBeLessThan(6);

  // Far beyond its own list, which it doesn't leave.
  const entry = await hold(page, handle(page, 'Exercise 3a'));
  await entry.drag(300);
  await entry.end();
  // Group 3 is second now, so its entries follow the three of Group 1, at 3 to 5. Index 6 shows
  // that Group 2 kept its own.
  await expect
    .poll(async () => (await namesIn(page, 'h3')).slice(3, 7))
    .toEqual([...['Exercise 3b', 'Exercise 3c', 'Exercise 3a', 'Exercise 2a']]);

  // A finger that rests at the edge goes on to the end of the list.
  const last = await hold(page, handle(page, 'Group 3'));
  const { height } = page.viewportSize() ?? { height: 800 };
  const at = (await handle(page, 'Group 3').boundingBox())?.y ?? 0;
  await last.drag(height - 30 - at);
  // No touch events are sent meanwhile, so the list has to move on by itself.
  await page.waitForTimeout(2500);
  await last.end();
  await expect.poll(async () => (await namesIn(page, 'h2')).at(-1)).toBe('Group 3');
  await expect(group).toBeInViewport();

  await handle(page, 'Group 1').focus();
  await page.keyboard.press('ArrowDown');
  await expect.poll(async () => (await namesIn(page, 'h2')).slice(0, 2)).toEqual(['Group 2', 'Group 1']);
  await expect(handle(page, 'Group 1')).toBeFocused();
});
