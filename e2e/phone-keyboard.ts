import type { Page } from '@playwright/test';
import { settle } from './settle.ts';

/**
 * Adds the phone app's keyboard. Call this before the app opens. The returned function shows the keyboard, which leaves
 * the given height to the app.
 */
export async function addKeyboard(page: Page): Promise<(height: number) => Promise<void>> {
  await page.addInitScript(() => {
    const PluginHeaders = [{ name: 'Keyboard', methods: [{ name: 'addListener', rtype: 'callback' }] }];
    const nativeCallback = (...[, , , onKeyboard]: unknown[]) => Object.assign(window, { onKeyboard });
    Object.assign(window, { Capacitor: { PluginHeaders, nativeCallback } });
  });
  return async (height) => {
    await page.setViewportSize({ width: page.viewportSize()?.width ?? 390, height });
    await settle(page);
    // WebKit refuses to evaluate text.
    await page.evaluate(() => (window as unknown as { onKeyboard(): void }).onKeyboard());
  };
}
