import { test as base, expect } from '@playwright/test';
import type { Business } from '../service/core/people.ts';
import { type RunningService, startService } from '../service/server.ts';
import { asBusiness, firstOwner } from '../service/testing/business.ts';
import {
  manyClients,
  manyDocuments,
  manyInvoices,
  manyMessages,
  manyPayments,
} from '../service/testing/many-records.ts';
import { Visitor } from '../service/testing/service.ts';
import { findBarriers } from './accessibility.ts';
import { ahead, moveClock } from './moment.ts';
import { sessionOf } from './session.ts';
import { trackRequests } from './settle.ts';

export { expect };

/** How long a reload can take, in milliseconds, before it counts as dropped by the browser. */
const LONGEST_RELOAD = 30_000;

/** Like browsers on an iPhone, opens windows and file pickers only in response to a tap. */
function openOnlyInTaps(): void {
  let isTap = false;
  const begin = () => {
    isTap = true;
    setTimeout(() => (isTap = false));
  };
  addEventListener('click', begin, true);
  const open = window.open.bind(window);
  window.open = (...args) => (isTap ? open(...args) : null);
  const click = HTMLInputElement.prototype.click;
  HTMLInputElement.prototype.click = function () {
    if (isTap || this.type !== 'file') click.call(this);
  };
}

/** A test with the app and its own demo business. At the end, it checks the accessibility of the last page. */
export const test = base.extend<{
  /** Additional payments: `test.use({ furtherPayments: 20_000 })`. */
  furtherPayments: number;
  furtherClients: number;
  furtherDocuments: number;
  furtherInvoices: number;
  furtherMessages: number;
  /** Changes to the business: `test.use({ business: { payment_gateway: 'ezidebit' } })`. */
  business: Partial<Business>;
  service: RunningService;
  /** Sends requests as the owner, to change data outside the page or to check what was stored. */
  owner: Visitor;
  /** Opens the app with a stored session, on the first page or at another address. The login form has its own tests. */
  signIn: (email: string, address?: string) => Promise<void>;
}>({
  // All windows get the same clock as the service.
  browser: [
    async ({ browser }, use) => {
      const open = browser.newContext.bind(browser);
      browser.newContext = async (...args) => {
        const window = await open(...args);
        await window.addInitScript(moveClock, ahead);
        trackRequests(window);
        return window;
      };
      await use(browser);
    },
    { scope: 'worker' },
  ],
  furtherPayments: [0, { option: true }],
  furtherClients: [0, { option: true }],
  furtherDocuments: [0, { option: true }],
  furtherInvoices: [0, { option: true }],
  furtherMessages: [0, { option: true }],
  business: [{}, { option: true }],
  service: async (
    {
      browser,
      furtherPayments,
      furtherClients,
      furtherDocuments,
      furtherInvoices,
      furtherMessages,
      business,
    },
    use,
  ) => {
    const staticFolder = process.env['APP_FOLDER'] ?? 'dist/demo/browser';
    const service = await startService({
      port: 0,
      staticFolder,
      fill: (service) => {
        const owner = firstOwner(service);
        manyPayments(owner, furtherPayments);
        manyClients(owner, furtherClients);
        manyDocuments(owner, furtherDocuments);
        manyInvoices(owner, furtherInvoices);
        manyMessages(owner, furtherMessages);
        asBusiness(business)(service);
      },
    });
    await use(service);
    // Windows that the test has opened for other users would stay open until the worker ends.
    await Promise.all(browser.contexts().map((window) => window.close()));
    await service.close();
  },
  owner: async ({ service }, use) => use(await new Visitor(service.url).signIn('owner@example.com')),
  baseURL: async ({ service }, use) => use(service.url),
  page: async ({ page }, use, { errors }) => {
    const violations: string[] = [];
    page.on('console', (message) => {
      const text = message.text();
      // Browsers also report inline event handlers of a text while the app removes them.
      if (text.includes('Content Security Policy') && !text.includes('inline event handler'))
        violations.push(text);
    });
    // If the app is just going back, the browser cancels a new address, and drops a reload without an error.
    // Users aren't that fast.
    const withRetry = <R>(open: () => Promise<R>) =>
      open().catch((error: unknown) => {
        if (/ERR_ABORTED|Timeout/.test(String(error))) return open();
        throw error;
      });
    await page.addInitScript(openOnlyInTaps);
    const [goto, reload] = [page.goto.bind(page), page.reload.bind(page)];
    page.goto = (...args) => withRetry(() => goto(...args));
    page.reload = (options) => withRetry(() => reload({ timeout: LONGEST_RELOAD, ...options }));
    // Playwright stops intercepting requests after the last route, and may miss a request sent at that moment. The test
    // would wait for it forever, so keep a route that is never used.
    const route = page.route.bind(page);
    let isIntercepting = false;
    page.route = async (...args) => {
      if (!isIntercepting) await page.context().route('https://unused.invalid/', () => undefined);
      isIntercepting = true;
      return route(...args);
    };
    await use(page);
    expect(violations, 'Violations of the Content Security Policy').toEqual([]);
    if (errors.length || page.isClosed() || page.url() === 'about:blank') return;
    expect(await findBarriers(page), 'Accessibility errors on the last page').toEqual([]);
    // This has scrolled the page, so a list may still be loading through a route of the test.
    await page.unrouteAll({ behavior: 'ignoreErrors' });
  },
  signIn: async ({ page, service }, use) => {
    await use(async (email, address = '/') => {
      const session = await sessionOf(service.url, email);
      // An open app would react to the changed storage.
      if (page.url() !== 'about:blank') await page.goto('about:blank');
      await page.context().setStorageState(session);
      await page.goto(address);
      if (address === '/') await expect(page.getByRole('tablist').getByText('Dashboard')).toBeVisible();
    });
  },
});
