import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const first = (page: Page) =>
  page.locator('app-clients-events app-event-item-component').first().getByRole('button').first();
const EVENT = ['Clients', 'Client Management', /^Ben Carter/, 'Bookings', first];

writes({
  'a cancelled event': {
    sends: 'event_cancel',
    to: [...EVENT, inMenu('Cancel')],
    form: 'app-event-cancel-component',
    fill: { 'Cancellation reason': 'The hall is closed' },
    taps: [
      (page) =>
        page.locator('app-event-cancel-component').getByRole('button', { name: 'Cancel', exact: true }),
    ],
  },
  'a removed event': {
    sends: 'event',
    to: [...EVENT, inMenu('Remove')],
    form: 'app-event-delete-component',
    taps: [
      (page) =>
        page.locator('app-event-delete-component').getByRole('button', { name: 'Remove', exact: true }),
    ],
  },
});
