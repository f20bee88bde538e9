import { type BrowserContext, type Page, type Request, expect } from '@playwright/test';

/** In milliseconds. */
const LONGEST_LOAD = 20_000;

/** The requests of each page that haven't been answered completely. */
const open = new WeakMap<Page, Set<Request>>();

/** Requests that a test is holding back. */
export const heldRequests = new WeakSet<Request>();

/** Call this for each new window, so that its requests are known. */
export function trackRequests(window: BrowserContext): void {
  window.on('page', (page) => {
    const requests = new Set<Request>();
    open.set(page, requests);
    page.on('request', (request) => {
      // Browsers don't always report the end of a request whose page is being replaced.
      if (request.isNavigationRequest() && request.frame() === page.mainFrame()) requests.clear();
      requests.add(request);
    });
    page.on('requestfinished', (request) => requests.delete(request));
    page.on('requestfailed', (request) => requests.delete(request));
  });
}

/** Waits until the page has run its timers of this duration, and has nothing left to handle or draw. */
const waitUntilIdle = (page: Page, timer = 0): Promise<void> =>
  page.evaluate(async (duration) => {
    // WebKit doesn't report idle time, and Chromium sometimes forgets to.
    const whenIdle = (done: () => void) =>
      'requestIdleCallback' in window ? requestIdleCallback(done, { timeout: 1000 }) : setTimeout(done);
    // However slow a page is, its timers run in order.
    for (const time of [0, duration]) {
      await new Promise((done) => setTimeout(done, time));
      await new Promise(requestAnimationFrame);
      await new Promise<void>((done) => whenIdle(done));
    }
  }, timer);

/** The code files that the page has loaded. Browsers don't always report the end of their requests. */
const loadedCode = (page: Page): Promise<readonly string[]> =>
  page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(({ name }) => name)
      .filter((name) => name.endsWith('.js')),
  );

/** Waits until the page has received and handled the replies to these requests, or to all if none are given. */
export const waitForReplies = (page: Page, ...requests: readonly Request[]): Promise<void> =>
  expect(async () => {
    const loading = () =>
      [...(open.get(page) ?? [])]
        .filter((request) => !heldRequests.has(request))
        .filter((request) => !requests.length || requests.includes(request))
        .map((request) => request.url());
    const before = loading();
    const code = before.length ? await loadedCode(page) : [];
    await waitUntilIdle(page);
    expect([...before, ...loading()].filter((url) => !code.includes(url))).toEqual([]);
  }).toPass({ intervals: [50], timeout: LONGEST_LOAD });

/**
 * Waits until the page has loaded and drawn everything, including what follows from it. Use this before checking that
 * something has not happened. If that would be the work of a timer, pass its duration in milliseconds.
 */
export async function settle(page: Page, timer = 0): Promise<void> {
  if (timer) await waitUntilIdle(page, timer);
  await waitForReplies(page);
}
