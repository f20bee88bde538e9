import type { Page } from '@playwright/test';
import { writes } from './writes.ts';

const who = 'client@example.com';
const rows = (page: Page, text: string) =>
  page.locator('app-event-item-component').filter({ hasText: text, visible: true });
const bookable = (page: Page) => rows(page, 'spaces left').first().getByRole('button').first();
/** Far enough away to be cancelled. */
const session = (page: Page) => rows(page, 'Personal training').last().getByRole('button').first();

writes({
  'a booked class': {
    who,
    sends: 'client_do_class_booking',
    to: ['Bookings', 'Classes', bookable],
    form: 'app-event-class-booking',
    fill: { 'Use Membership': true },
    taps: ['Confirm booking'],
  },
  'a cancelled session': {
    who,
    sends: 'client_cancel_booked_session',
    to: ['Bookings', session, 'Cancel this booking'],
    form: 'app-event-session-booked-cancel-component',
    fill: { 'Leave a comment (optional)': 'I have a cold' },
    taps: ['Cancel Session'],
  },
});
