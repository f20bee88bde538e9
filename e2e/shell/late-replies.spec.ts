/*
 * Opens places in the app while chosen replies are held back, and checks that a control there
 * keeps its position and size once they arrive. An entry of PLACES gives the way in, the requests
 * to delay and the control to measure, and the loop at the end makes a test of it. The holds must
 * exist before the last step opens the place, and they are released only after the requests were
 * sent and the control was measured.
 */
import type { Locator, Page } from '@playwright/test';
import { save, unchangedEvent } from '../../service/testing/events.ts';
import { fullClass, openEvent } from '../event-editor/event-page.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

interface Place {
  /** The taps that lead there. The last one opens it. */
  readonly taps?: readonly (string | RegExp)[];
  /**
   * Runs once the requests are held. `url` is the address of the service, where an entry can
   * prepare its data first.
   */
  readonly open?: (page: Page, url: string) => Promise<unknown>;
  /** The requests that are answered late. */
  readonly late: readonly string[];
  /** Can be tapped before the replies arrive. */
  readonly stays: (page: Page) => Locator;
}

const FINANCES = ['Clients', 'Client Management', /^Aaliyah Brooks/, 'Finances'];

const PLACES: Readonly<Record<string, Place>> = {
  'the schedule of a class': {
    open: async (page, url) => {
      const { owner, event } = await fullClass(url);
      const { class_max_number } = event;
      // Its clients were emailed, so the page lists them.
      await save(owner, unchangedEvent(event, { class_max_number, notify_clients: 1 }));
      await openEvent(page, { event });
    },
    late: ['clients', 'specify_service_to_deduct', 'booking_restrictions_data'],
    stays: (page) => page.getByText('Edit schedule'),
  },
  'a waiting client': {
    open: async (page, url) =>
      openEvent(page, { event: (await fullClass(url)).event, defaultTab: 'waiting_list' }),
    late: ['clients_for_waiting_list_failed'],
    stays: (page) => page.locator('app-event-waiting-list-component .row').first(),
  },
  'the amount of a payment by stored card': {
    taps: [...FINANCES, 'New transaction'],
    late: ['paymentstypes'],
    stays: (page) => page.getByLabel('Payment amount'),
  },
  'the notes of an invoice': {
    taps: [...FINANCES, 'Invoices', 'New invoice'],
    late: ['clientsummary'],
    stays: (page) => page.getByLabel('Notes'),
  },
  'the filter of the payments': {
    taps: ['Finances', 'Payments'],
    late: ['payments'],
    stays: (page) => page.locator('app-payments').getByRole('button', { name: 'Filter' }),
  },
};

for (const [name, { taps = [], open, late, stays }] of Object.entries(PLACES))
  test(`${name} can be tapped where it was when late replies arrive`, async ({ page, signIn, service }) => {
    await signIn('owner@example.com');
    const tap = async (text: string | RegExp) => {
      const target = { name: text, exact: true };
      // The same text can be on a button or a tab, and more than once, so the last visible match
      // is tapped.
      const found = page.getByRole('button', target).or(page.getByRole('tab', target));
      await found.filter({ visible: true }).last().click();
    };
    for (const text of taps.slice(0, -1)) await tap(text);
    await settle(page);
    // The last tap has to wait for the holds. 'New transaction' comes after the four taps of
    // FINANCES, so four are made before this line and one after it.
    const replies = await Promise.all(late.map((code) => hold(page, `**/data/get/${code}/`)));
    if (open) await open(page, service.url);
    for (const text of taps.slice(-1)) await tap(text);
    // If a request hadn't been sent yet, its reply could not change anything between the two
    // measurements.
    for (const { isSent } of replies) await isSent;
    await settle(page);
    const before = await stays(page).boundingBox();
    for (const { release } of replies) await release();
    await settle(page);
    // The box holds x, y, width and height, so a control that grows fails as well as one that
    // moves.
    expect(await stays(page).boundingBox()).toEqual(before);
  });
