import type { Page, Request, Route } from '@playwright/test';
import { heldRequests, waitForReplies } from './settle.ts';

const passOn = async (route: Route) => route.fulfill({ response: await route.fetch() });

/**
 * Holds back the next request to an address, or the next one that contains `words`. `isSent` resolves when the request
 * has been made. `release` lets it continue, or answers it with `answer`, and resolves once the page has handled
 * the reply. On a slow machine, a short message may be gone by then.
 */
export async function hold(page: Page, address: string, words = '', answer = passOn) {
  const sent = Promise.withResolvers<void>();
  const released = Promise.withResolvers<void>();
  const answered = Promise.withResolvers<void>();
  let held: Request | undefined;
  await page.route(address, async (route) => {
    if (held || !(route.request().postData() ?? '').includes(words)) return route.fallback();
    held = route.request();
    heldRequests.add(held);
    sent.resolve();
    await released.promise;
    heldRequests.delete(held);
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
      if (held) await waitForReplies(page, held);
    },
  };
}

/** Holds back all code that the app loads, and with it each page opened for the first time. */
export async function holdCode(page: Page) {
  const address = '**/*.js';
  const released = Promise.withResolvers<void>();
  await page.route(address, async (route) => {
    const request = route.request();
    heldRequests.add(request);
    await released.promise;
    heldRequests.delete(request);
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
