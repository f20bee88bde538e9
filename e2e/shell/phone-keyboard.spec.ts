/*
 * Checks that a field stays in view when the on-screen keyboard appears, on screens of different
 * sizes. Each test adds the simulated keyboard before it opens a page, taps a field near its top
 * left corner, shows the keyboard and then looks at where the field is.
 */
import type { Locator } from '@playwright/test';
import { addKeyboard } from '../phone-keyboard.ts';
import { expect, test } from '../test.ts';

/** Whether the top of the field is visible, with nothing in front of it. */
const isVisible = (field: Locator) =>
  field.evaluate((element) => {
    const { left, top } = element.getBoundingClientRect();
    // `elementFromPoint` gives the topmost element, or null outside the viewport, so a field that
    // is covered and one that is scrolled away both count as hidden. The point lies 5 pixels
    // inside the corner to avoid the edge.
    return document.elementFromPoint(left + 5, top + 5) === element;
  });

test('the keyboard of an iPad leaves the last field of the sign-up visible', async ({ page }) => {
  const showKeyboard = await addKeyboard(page);
  await page.setViewportSize({ width: 1180, height: 820 });
  await page.goto('/authentication-register');
  const phone = page.getByLabel('Phone');
  // Taps the same point that `isVisible` examines, so the part that was touched is the part that
  // must remain visible.
  await phone.click({ position: { x: 5, y: 5 } });
  await showKeyboard(420);
  // Polled, because the page may need a moment to move the field after the keyboard has appeared.
  await expect.poll(() => isVisible(phone)).toBe(true);
});

test('the keyboard of a phone held sideways leaves a field visible', async ({ page, signIn }) => {
  const showKeyboard = await addKeyboard(page);
  await page.setViewportSize({ width: 844, height: 390 });
  await signIn('client@example.com', '/setting-personal-settings');
  const contact = page.getByLabel('Emergency contact');
  await contact.click({ position: { x: 5, y: 5 } });
  await showKeyboard(180);
  await expect.poll(() => isVisible(contact)).toBe(true);
});

test('the keyboard leaves the start of an email and its toolbar visible', async ({ page, signIn }) => {
  const showKeyboard = await addKeyboard(page);
  await signIn('owner@example.com', '/messaging');
  await page.getByRole('button', { name: 'New message' }).click();
  const text = page.getByRole('textbox', { name: 'Write message' });
  await text.click({ position: { x: 5, y: 5 } });
  await showKeyboard(490);
  // A ratio of 1 demands the whole text box, and the toolbar button below must be in view at the
  // same time.
  await expect(text).toBeInViewport({ ratio: 1 });
  await expect(page.getByRole('button', { name: 'Bold' })).toBeInViewport({ ratio: 1 });
});

test('the keyboard of a small phone leaves most of a short text visible', async ({ page, signIn }) => {
  const showKeyboard = await addKeyboard(page);
  await page.setViewportSize({ width: 375, height: 667 });
  await signIn('owner@example.com');
  await page.locator('app-dashboard-upcoming .row-opener').first().click();
  await page.getByRole('menuitem', { name: 'Cancel' }).click();
  const reason = page.getByLabel('Cancellation reason');
  // It grows when it is focused.
  await reason.focus();
  // The field has its full size by now, so this tap doesn't hit it while it is growing.
  await reason.click({ position: { x: 5, y: 5 } });
  await showKeyboard(365);
  // At least 70% of the field's area must be in the viewport: of a field 100 pixels high and fully
  // in view sideways, 30 may be cut off.
  await expect(reason).toBeInViewport({ ratio: 0.7 });
});
