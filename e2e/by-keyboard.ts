import { type Page, expect } from '@playwright/test';

type Role = 'button' | 'checkbox' | 'combobox' | 'radio' | 'searchbox' | 'switch' | 'tab' | 'textbox';

/** Presses Tab until the element has the focus, or goes back with "Shift+Tab". */
export async function tabTo(
  page: Page,
  name: string | RegExp,
  role: Role = 'button',
  key: 'Tab' | 'Shift+Tab' = 'Tab',
): Promise<void> {
  const target = page.getByRole(role, { name }).first();
  await expect(target).toBeVisible();
  for (let step = 0; step < 60; step += 1) {
    await page.keyboard.press(key);
    if (await target.evaluate((element) => element.matches(':focus'))) return;
  }
  throw new Error(`The Tab key doesn't reach ${name}`);
}

/** Moves the focus to the element, and opens or selects it. */
export async function enter(page: Page, name: string | RegExp, role: Role = 'button'): Promise<void> {
  await tabTo(page, name, role);
  await page.keyboard.press(role === 'checkbox' || role === 'radio' || role === 'switch' ? 'Space' : 'Enter');
}

export async function typeInto(page: Page, name: string | RegExp, text: string): Promise<void> {
  await tabTo(page, name, 'textbox');
  await page.keyboard.type(text);
}

/** Waits until a screen reader would read this text, because it has the focus or is a new message. */
export async function expectAnnounced(page: Page, words: string): Promise<void> {
  const announced = () =>
    page.evaluate(() =>
      [...document.querySelectorAll(':focus, [role=status], [role=alert]')]
        .filter((element) => element.checkVisibility() && !element.closest('[aria-hidden=true]'))
        .map((element) => element.ariaLabel ?? element.textContent)
        .join('; '),
    );
  await expect.poll(announced).toContain(words);
}
