import type { Page } from '@playwright/test';

/**
 * Keeps the next request to an address waiting, or the next one with these words in it. `isSent` tells that it has come, and
 * `letGo` lets it go on: it ends once the page has had time for the answer.
 */
export async function hold(page: Page, address: string, words = '') {
  const sent = Promise.withResolvers<void>();
  const released = Promise.withResolvers<void>();
  const answered = Promise.withResolvers<void>();
  let isHeld = false;
  await page.route(address, async (route) => {
    if (isHeld || !(route.request().postData() ?? '').includes(words)) return route.fallback();
    isHeld = true;
    sent.resolve();
    await released.promise;
    try {
      await route.fulfill({ response: await route.fetch() });
    } catch {
      // The page has given it up by now.
    }
    return answered.resolve();
  });
  return {
    isSent: sent.promise,
    letGo: async () => {
      released.resolve();
      await answered.promise;
      await page.waitForTimeout(300);
    },
  };
}
