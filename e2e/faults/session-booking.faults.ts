/*
 * Hands `writes` the sessions a client books, requests or pays for by card. The three paths share
 * their start, up to the first time that can still be chosen, and differ in the last step and the
 * final taps. For a request, the owner's settings are changed first.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { writes } from './writes.ts';

const sessions = (page: Page) => page.locator('app-routed-tabs').getByText('Sessions');
/**
 * A time counts as available when its label contains no disabled control.
 */
const firstTime = (page: Page) => page.locator('label.slot:not(:has(:disabled))').first();

/** The app notices this before or after the client chooses a time. */
async function approveFirst(page: Page): Promise<void> {
  const owner = await new Visitor(new URL(page.url()).origin).signIn('owner@example.com');
  await owner.set('client_area_settings', { allow_clients_book_without_approval: 0 });
}

// The request case accepts either 'Confirm' or 'Request session', because the label depends on
// when the app notices the changed setting.
writes({
  'a booked session': {
    who: 'client@example.com',
    sends: 'client_book_session',
    to: ['Bookings', sessions, 'Next', firstTime, 'Confirm', (page) => page.getByText('Use Package')],
    form: 'app-bookings-session-confirm',
    taps: ['Book session'],
  },
  'a requested session': {
    done: /already requested/,
    who: 'client@example.com',
    sends: 'client_session_request',
    open: approveFirst,
    to: ['Bookings', sessions, 'Next', firstTime, /^(Confirm|Request session)$/],
    form: 'app-bookings-session-confirm',
    fill: { comments: 'Left knee' },
    taps: ['Send request'],
  },
  'a session paid by card': {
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
