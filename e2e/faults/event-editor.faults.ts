/*
 * Registers the writes made from the event editor: sessions, classes, waiting lists, workouts and
 * time slots. Two entries reach it by menu steps from a client's bookings. The others pass an open
 * function, which first prepares what it needs on the service and then opens the editor directly
 * with openEvent or openTimeslot. Events changed during that preparation are read again before
 * they are opened.
 */
import { type Page, expect } from '@playwright/test';
import { newClass, read, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { fullClass, openEvent, openTimeslot } from '../event-editor/event-page.ts';
import { moveUp } from '../move-up.ts';
import { inMenu, writes } from './writes.ts';

const booking = (page: Page) => page.locator('app-clients-events .row-opener').first();

const WAITING = {
  sends: 'manage_waiting_list',
  // Shared by the three entries for ordering, booking and removing, which need a full class with
  // people waiting. The editor opens on the waiting list, so no further steps are needed.
  open: async (page: Page) => {
    const { event } = await fullClass(new URL(page.url()).origin);
    await openEvent(page, { event, defaultTab: 'waiting_list' });
  },
  form: 'app-event-waiting-list-component',
};
const first = (page: Page) => page.locator('app-event-waiting-list-component .row-opener').first();

/** Adds a class with a free spot. The only client on its waiting list has no credit. */
async function openUnpaid(page: Page): Promise<void> {
  const owner = await new Visitor(new URL(page.url()).origin).signIn('owner@example.com');
  // Classes must now be paid with credits, which is what stops a client without any from being
  // moved up.
  await owner.set('client_area_settings', { signup_class_pay_options: 'force_credits' });
  const clients: readonly { id: string }[] = Object.values(await owner.get('clients'));
  const ids = clients.map(({ id }) => id);
  const date = dayAhead(4);
  const asked = { eventtype: 'class', event_date: `${date} 05:00:00`, clients_ids: ids };
  const offers = await owner.get('specify_service_to_deduct', asked);
  // Merges both kinds of credit and counts the keys: no packages and one membership give 1, so the
  // client holds something. An id found in both would count once, which makes no difference to the
  // test for more than 0.
  const holds = (id: string) => Object.keys({ ...offers[id].packages, ...offers[id].memberships }).length > 0;
  // Takes the first two clients without credit, one to fill the class and one to wait, so the demo
  // data must have at least two of them.
  const [one = '', two = ''] = ids.filter((id) => !holds(id));
  // The order matters from here on. The class is filled first, 1 of 1, so that the second client
  // has a list to wait on; emptying it afterwards frees the spot while that client still waits.
  const { id } = await save(owner, newClass({ date, time: '05:00', clients: [one], class_max_number: 1 }));
  await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id: two });
  await owner.set('clients_event', { event_id: id, client_ids: [] });
  // Reads the event again, as its clients and waiting list have changed since it was saved.
  await openEvent(page, { event: await read(owner, id), defaultTab: 'waiting_list' });
}

/** Opens a new session for a client who has a package. */
async function openSession(page: Page): Promise<void> {
  const owner = await new Visitor(new URL(page.url()).origin).signIn('owner@example.com');
  const clients: readonly { id: string }[] = Object.values(await owner.get('clients'));
  const date = dayAhead(3);
  const asked = { eventtype: 'session', event_date: `${date} 04:00:00` };
  const clients_ids = clients.map(({ id }) => id);
  const offers = await owner.get('specify_service_to_deduct', { ...asked, clients_ids });
  // Looks at packages alone, unlike holds above, so a client with just a membership is passed
  // over.
  const clientId = clients_ids.find((id) => Object.keys(offers[id].packages).length > 0);
  // Uses the date and hour that the offers were asked for, so the package found does apply to this
  // session.
  await openEvent(page, { date: `${date} 04:00`, isHourSegment: true, clientId });
}

/** Opens a time slot in 2031, and adds it if it doesn't exist yet. */
async function openLunch(page: Page): Promise<void> {
  const owner = await new Visitor(new URL(page.url()).origin).signIn('owner@example.com');
  // Gives the first slot of April 2031, or undefined if there is none. Both lists are searched
  // because a slot can change sides: the entry that uses this has Type 'avail' under elsewhere,
  // while the slot starts as blocked.
  const read = async () => {
    const { avail, blocked } = await owner.get('calendar_blocked_frames', { load_month: '2031-04-01' });
    return [...avail, ...blocked][0];
  };
  // The date must stay within the month that read loads, or the slot would never be found.
  const hours = { time_from: '12:00 pm', time_to: '1:00 pm', 'selected-date-value': '2031-04-07' };
  const lunch = { mode: 'edit', type: 'blocked', block_description: 'Lunch', ...hours };
  if (!(await read())) await owner.set('calendar_timeslot', lunch);
  // Reads again rather than passing lunch, so the editor gets the slot in the form the service
  // returns.
  await openTimeslot(page, { timeslot: await read() });
}

writes({
  'a new session': {
    sends: 'event',
    // Gives a date and no event, so the editor starts a new session.
    open: (page) => openEvent(page, { date: `${dayAhead(3)} 04:00`, isHourSegment: true }),
    form: 'app-event',
    fill: { Price: '85', Description: 'Bring a towel' },
    adds: true,
    taps: ['Book session'],
  },
  'a changed event': {
    sends: 'event',
    to: ['Clients', 'Client Management', /^Ben Carter/, 'Bookings', booking, inMenu('Edit')],
    form: 'app-event',
    fill: { Description: 'Bring a towel' },
    elsewhere: { Price: '71' },
    taps: ['Save'],
  },
  'a full weekly class changed with the later ones': {
    sends: 'event',
    open: async (page) => {
      const { event } = await fullClass(new URL(page.url()).origin);
      await openEvent(page, { event });
    },
    form: 'app-event',
    fill: { Description: 'Bring a towel' },
    taps: ['Save + future recurring'],
  },
  'a weekly class removed with the later ones': {
    // Another user may have removed only this event.
    done: /no longer exists/,
    sends: 'delete_event_and_future_classes',
    // Prepares its own weekly class, so the removal doesn't depend on the entry that changes one.
    open: async (page) => {
      const { event } = await fullClass(new URL(page.url()).origin);
      await openEvent(page, { event });
    },
    to: ['Remove'],
    form: 'app-event-delete-component',
    fill: { 'Also remove future recurring': true },
    taps: [
      (page) =>
        page.locator('app-event-delete-component').getByRole('button', { name: 'Remove', exact: true }),
    ],
  },
  'a client removed from a class': {
    sends: 'event_cancel_booking_clients',
    // The owner adds the class and the client books it, so the booking is the client's own. The
    // event is read after that, since the result of save predates the booking.
    open: async (page) => {
      const visitor = new Visitor(new URL(page.url()).origin);
      const owner = await visitor.signIn('owner@example.com');
      const { id } = await save(owner, newClass({ date: dayAhead(4), time: '05:00' }));
      const client = await visitor.signIn('client@example.com');
      await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
      await openEvent(page, { event: await read(owner, id) });
    },
    form: 'app-event',
    // Clears the one ticked client in the selection dialog, which is found on the page and not in
    // the form. Waiting for '0 clients selected' makes sure the form has taken over the change
    // before Save is tapped; otherwise the event could be saved with the client still in it.
    also: async (form, page) => {
      await form.getByText('1 client selected').click();
      const selection = page.locator('app-client-selection-component');
      await selection.getByRole('checkbox', { checked: true }).click();
      await selection.getByRole('button', { name: 'Save' }).click();
      await expect(form.getByText('0 clients selected')).toBeVisible();
    },
    taps: ['Save', 'No'],
  },
  'the order of a waiting list': { ...WAITING, act: moveUp },
  'a client booked from a waiting list': { ...WAITING, taps: [first, inMenu('Assign to class'), 'Yes'] },
  'a client removed from a waiting list': { ...WAITING, taps: [first, inMenu('Delete'), 'Yes'] },
  "a removed client who couldn't be moved up": {
    sends: 'remove_from_waiting_list_failed',
    open: openUnpaid,
    form: WAITING.form,
    taps: [(page) => page.locator(`${WAITING.form} .row`), inMenu('Delete'), 'Yes'],
  },
  'the package that pays for a session': {
    sends: 'save_subs',
    open: openSession,
    form: 'app-event',
    // Switches from a price to a package and confirms the choice offered in the dialog. This
    // relies on openSession having picked a client with a package.
    also: async (form, page) => {
      await form.getByLabel('Use package or membership instead').check();
      await form.getByText('Specify package or membership to deduct').click();
      await page
        .locator('app-event-specify-service-modal-component')
        .getByRole('button', { name: 'Save' })
        .click();
    },
    // The question whether to try again opens shortly after the error.
    taps: [
      (page) => page.getByRole('button', { name: /^(Book session|Try again)$/, disabled: false }).last(),
    ],
  },
  'the workouts of an event': {
    sends: 'assign_workout',
    to: [
      ...['Clients', 'Client Management', /^Ben Carter/, 'Bookings', booking, inMenu('Edit'), 'Workout'],
      ...['Assign workout', 'Full body A', inMenu('Assign')],
    ],
    form: 'app-workout-selection-component',
    taps: ['Save'],
  },
  'a changed time slot': {
    sends: 'calendar_timeslot',
    open: openLunch,
    form: 'app-event-availability-component',
    fill: { Description: 'Holidays' },
    elsewhere: { Type: 'avail' },
    taps: ['Save'],
  },
  'a time slot': {
    sends: 'calendar_timeslot',
    // Passes a date without a timeslot, so a new slot is set up, in contrast to openLunch, which
    // hands over an existing one.
    open: (page) => openTimeslot(page, { date: '2031-03-03T00:00:00' }),
    to: ['Set Availability'],
    form: 'app-event-availability-component',
    fill: { Type: 'Available', Description: 'Holidays' },
    taps: ['Set availability'],
  },
});
