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

export { expect };

/** As the browser of an iPhone does it: a window or the choice of a file opens only while a tap is handled. */
function openOnlyInTaps(): void {
  let isTap = false;
  const begin = () => {
    isTap = true;
    setTimeout(() => (isTap = false));
  };
  addEventListener('click', begin, true);
  const open = window.open.bind(window);
  window.open = (...about) => (isTap ? open(...about) : null);
  const click = HTMLInputElement.prototype.click;
  HTMLInputElement.prototype.click = function () {
    if (isTap || this.type !== 'file') click.call(this);
  };
}

/** A test with the app on a fresh demo business, which no other test changes. It ends on a page that must bar nobody. */
export const test = base.extend<{
  /** Payments beyond the usual ones: `test.use({ furtherPayments: 20_000 })`. */
  furtherPayments: number;
  furtherClients: number;
  furtherDocuments: number;
  furtherInvoices: number;
  furtherMessages: number;
  /** What is different about the business: `test.use({ business: { payment_gateway: 'ezidebit' } })`. */
  business: Partial<Business>;
  service: RunningService;
  /** The owner's road to the service beside the page, to change something elsewhere or to look at what was stored. */
  owner: Visitor;
  /**
   * Begins with a session, as a phone does that was signed in before, at the first page or another one's address. The form has
   * journeys of its own.
   */
  signIn: (email: string, address?: string) => Promise<void>;
}>({
  // Whoever opens a window, its clock is the service's.
  browser: [
    async ({ browser }, use) => {
      const open = browser.newContext.bind(browser);
      browser.newContext = async (...about) => {
        const window = await open(...about);
        await window.addInitScript(moveClock, ahead);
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
    // The windows that the journey has opened for others would go on until the worker ends.
    await Promise.all(browser.contexts().map((window) => window.close()));
    await service.close();
  },
  owner: async ({ service }, use) => use(await new Visitor(service.url).signIn('owner@example.com')),
  baseURL: async ({ service }, use) => use(service.url),
  page: async ({ page }, use, { errors }) => {
    const barred: string[] = [];
    page.on('console', (message) => {
      const text = message.text();
      // Browsers also tell of a text's inline handlers while it is being cleaned of them.
      if (text.includes('Content Security Policy') && !text.includes('inline event handler'))
        barred.push(text);
    });
    // Where the app is just going back by itself, the browser drops an address that nobody types so quickly.
    const orAgain = <R>(open: () => Promise<R>) =>
      open().catch((error: unknown) => {
        if (String(error).includes('ERR_ABORTED')) return open();
        throw error;
      });
    await page.addInitScript(openOnlyInTaps);
    const [goto, reload] = [page.goto.bind(page), page.reload.bind(page)];
    page.goto = (...about) => orAgain(() => goto(...about));
    page.reload = (...about) => orAgain(() => reload(...about));
    await use(page);
    expect(barred, 'What the policy of the pages has barred').toEqual([]);
    if (errors.length || page.isClosed() || page.url() === 'about:blank') return;
    expect(await findBarriers(page), 'What bars people from the last page').toEqual([]);
  },
  signIn: async ({ page, service }, use) => {
    await use(async (email, address = '/') => {
      const session = await sessionOf(service.url, email);
      // An app that is still open would go on by itself when its storage changes.
      if (page.url() !== 'about:blank') await page.goto('about:blank');
      await page.context().setStorageState(session);
      await page.goto(address);
      if (address === '/') await expect(page.getByRole('tablist').getByText('Dashboard')).toBeVisible();
    });
  },
});
