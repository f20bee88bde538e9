import type { Page } from '@playwright/test';

/**
 * Waits until the app has changed the browser's history, which takes a moment after each step: it has an extra entry while
 * a dialog is open.
 */
export const waitForHistory = (page: Page, isCovered = false) =>
  page.waitForFunction((expected) => {
    const { isCover, left } = (history.state ?? {}) as { isCover?: boolean; left?: string };
    return Boolean(isCover) === expected && !left;
  }, isCovered);
