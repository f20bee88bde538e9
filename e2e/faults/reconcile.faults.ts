/*
 * Hands `writes` the changes made once a class is over: attendance, reconciling, undoing that,
 * notes and finishing. The opening function asks `pastClass` for an event and then shows that
 * event's page, so a case doesn't name a particular event.
 */
import type { Page } from '@playwright/test';
import { pastClass, openEventPage } from '../events/past-class.ts';
import { writes } from './writes.ts';

const open =
  (path: string, prepare?: (held: Awaited<ReturnType<typeof pastClass>>) => Promise<unknown>) =>
  async (page: Page) => {
    // The origin comes from the page's current address, so the page must already be on the app; a
    // blank page would give 'null'.
    const held = await pastClass(new URL(page.url()).origin);
    // Has to come before the page opens, so that the page loads the prepared state, such as an
    // event already finished by its owner.
    await prepare?.(held);
    await openEventPage(page, path, held.event);
  };
const reconcile = open('/event-reconcile');
/**
 * `nth` counts from zero, so this is the third row.
 */
const client = (page: Page) => page.locator('app-reconcile .row').nth(2);
const FINISH = ['Finish reconciling', 'Finish reconciling all clients'];

writes({
  'attendance at check-in': {
    sends: 'checkin_event_clients',
    open: open('/event-check-in'),
    form: 'app-check-in',
    also: (form) =>
      form
        .getByRole('button', { name: /: here/ })
        .first()
        .click(),
    taps: ['Save check in'],
  },
  'a reconciled client': {
    done: /already been reconciled/,
    sends: 'reconcile_event_client',
    open: reconcile,
    to: [client],
    form: 'app-event-reconcile-client-component',
    // `check` leaves a switch that is already on as it is, where a click would turn it off.
    also: (form) => form.getByRole('switch', { name: 'Make a payment' }).check(),
    fill: { 'Amount charged': '18' },
    taps: ['Reconcile client'],
  },
  'an unreconciled client': {
    sends: 'unreconcile_event_client',
    open: open('/event-reconcile', ({ event, owner }) =>
      owner.set('finish_event_reconcile', { event_id: event.id }),
    ),
    form: 'app-reconcile',
    taps: [client, 'Yes'],
  },
  'notes after an event': {
    sends: 'reconciled_notes',
    open: reconcile,
    to: ['Add notes'],
    form: 'app-reconcile',
    fill: { 'Client notes': 'Well done' },
    taps: [...FINISH, 'Yes, save notes'],
  },
  'a finished event': {
    sends: 'finish_event_reconcile',
    open: reconcile,
    form: 'app-reconcile',
    taps: FINISH,
  },
});
