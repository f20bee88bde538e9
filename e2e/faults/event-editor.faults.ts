import type { Page } from '@playwright/test';
import { fullClass, openEvent, openWindow } from '../event-editor/event-page.ts';
import { moveUp } from '../move-up.ts';
import { inMenu, writes } from './writes.ts';

const booking = (page: Page) => page.locator('app-clients-events .row-opener').first();

const WAITING = {
  sends: 'manage_waiting_list',
  open: async (page: Page) => {
    const { event } = await fullClass(new URL(page.url()).origin);
    await openEvent(page, { event, defaultTab: 'waiting_list' });
  },
  form: 'app-event-waiting-list-component',
};
const first = (page: Page) => page.locator('app-event-waiting-list-component .row-opener').first();

writes({
  'a changed event': {
    sends: 'event',
    to: ['Clients', 'Client Management', /^Ben Carter/, 'Bookings', booking, inMenu('Edit')],
    form: 'app-event',
    fill: { Description: 'Bring a towel' },
    taps: ['Save'],
  },
  'the order of a waiting list': { ...WAITING, act: moveUp },
  'a place for somebody who waits': { ...WAITING, taps: [first, inMenu('Assign to class'), 'Yes'] },
  'somebody taken off a waiting list': { ...WAITING, taps: [first, inMenu('Delete'), 'Yes'] },
  'the workouts of an event': {
    sends: 'assign_workout',
    to: [
      ...['Clients', 'Client Management', /^Ben Carter/, 'Bookings', booking, inMenu('Edit'), 'Workout'],
      ...['Assign workout', 'Full body A', inMenu('Assign')],
    ],
    form: 'app-workout-selection-component',
    taps: ['Save'],
  },
  'a time window': {
    sends: 'calendar_timeslot',
    open: (page) => openWindow(page, { date: '2031-03-03T00:00:00' }),
    to: ['Set Availability'],
    form: 'app-event-availability-component',
    fill: { Type: 'Available', Description: 'Holidays' },
    taps: ['Set availability'],
  },
});
