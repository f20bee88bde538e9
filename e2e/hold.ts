import type { Page, Route } from '@playwright/test';

const passOn = async (route: Route) => route.fulfill({ response: await route.fetch() });

/**
 * Holds back the next request to an address, or the next one that contains `words`. `isSent` resolves when the request
 * has been made. `release` lets it continue, or answers it with `answer`, and resolves once the page has had time for
 * the reply.
 */
export async function hold(page: Page, address: string, words = '', answer = passOn) {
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
      await answer(route);
    } catch {
      // The page has cancelled the request.
    }
    return answered.resolve();
  });
  return {
    isSent: sent.promise,
    release: async () => {
      released.resolve();
      await answered.promise;
      await page.waitForTimeout(300);
    },
  };
}

/** Holds back all code that the app loads, and with it each page opened for the first time. */
export async function holdCode(page: Page) {
  const address = '**/*.js';
  const released = Promise.withResolvers<void>();
  await page.route(address, async (route) => {
    await released.promise;
    await route.continue();
  });
  return {
    isSent: page.waitForRequest(address),
    release: async () => {
      released.resolve();
      await page.unrouteAll({ behavior: 'wait' });
    },
  };
}
