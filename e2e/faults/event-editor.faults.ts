import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const booking = (page: Page) => page.locator('app-clients-events .row-opener').first();

writes({
  'a changed event': {
    sends: 'event',
    to: ['Clients', 'Client Management', /^Ben Carter/, 'Bookings', booking, inMenu('Edit')],
    form: 'app-event',
    fill: { Description: 'Bring a towel' },
    taps: ['Save'],
  },
});
