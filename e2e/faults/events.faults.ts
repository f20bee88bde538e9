/*
 * Lists four writes a trainer makes to a booked class, each as a route through the screens, the
 * form it ends at and the taps that send it. Three of them start from the first booking of one
 * client by way of EVENT. The fourth needs a class that is already reconciled, so addReconciled
 * makes one over the service before the calendar is opened at the previous day.
 */
import type { Page } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { inMenu, writes } from './writes.ts';

/**
 * Takes the page as an argument, so the booking is looked up when the step runs and not when the
 * table is built.
 */
const first = (page: Page) =>
  page.locator('app-clients-events app-event-item-component').first().getByRole('button').first();
const EVENT = ['Clients', 'Client Management', /^Ben Carter/, 'Bookings', first];

/** Adds a reconciled class, held yesterday by the owner. */
async function addReconciled(page: Page): Promise<void> {
  // Signs in at the origin of the open page, so the class is created on the same server that the
  // browser is looking at.
  const owner = await new Visitor(new URL(page.url()).origin).signIn('owner@example.com');
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  // The class has to be saved first, as the reconcile call below needs the id it returns. A day
  // offset of -1 matches the single 'Previous' tap in the case that uses this.
  const { id } = await save(owner, newClass({ date: dayAhead(-1), time: '05:00', trainer_id }));
  await owner.set('finish_event_reconcile', { event_id: id });
}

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
  'the clients of an event': {
    sends: 'clients_event',
    to: [...EVENT, inMenu('Clients')],
    form: 'app-client-selection-component',
    // The filter passes over boxes that are already ticked, so this tick changes the selection.
    also: (form) => form.getByRole('checkbox', { checked: false }).last().check(),
    taps: ['Save', 'Yes'],
  },
  'an unreconciled event': {
    sends: 'unreconcile_event',
    open: addReconciled,
    to: [
      'Calendar',
      'Day',
      'Previous',
      (page) => page.locator('app-calendar-event-component').filter({ hasText: 'Circuit' }).first(),
      inMenu('Unreconcile'),
    ],
    form: 'app-event-unreconcile-component',
    taps: ['Unreconcile class?'],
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
