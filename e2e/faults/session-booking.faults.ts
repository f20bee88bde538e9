import type { Page } from '@playwright/test';
import { writes } from './writes.ts';

const sessions = (page: Page) => page.locator('app-routed-tabs').getByText('Sessions');
const firstTime = (page: Page) => page.locator('label.slot:not(:has(:disabled))').first();

writes({
  'a booked session': {
    done: /already booked/,
    who: 'client@example.com',
    sends: 'client_book_session',
    to: ['Bookings', sessions, 'Next', firstTime, 'Confirm'],
    form: 'app-bookings-session-confirm',
    taps: ['Book session'],
  },
  'a session paid by card': {
    done: /already booked/,
    who: 'client@example.com',
    sends: 'client_book_session',
    to: [
      'Bookings',
      sessions,
      'Next',
      firstTime,
      'Confirm',
      (page) => page.getByText('Pay with credit card'),
    ],
    form: 'app-bookings-session-confirm',
    taps: ['Book session', 'Yes'],
  },
});
