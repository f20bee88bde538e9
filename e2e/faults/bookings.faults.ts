/*
 * Registers what a client does with bookings: book, pay, cancel, ask to cancel, and join or leave
 * a waiting list. The steps run as the client in who, while the open callbacks prepare the service
 * through a Visitor of their own, signed in as the owner. Classes they add are found again in the
 * page by their description.
 */
import type { Page } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead as day } from '../days.ts';
import { writes } from './writes.ts';

const who = 'client@example.com';
/**
 * Hidden copies of an item can remain in the DOM, so just the visible ones count.
 */
const rows = (page: Page, text: string) =>
  page.locator('app-event-item-component').filter({ hasText: text, visible: true });
const bookable = (page: Page) => rows(page, 'spaces left').first().getByRole('button').first();
/** The last session, as it is far enough ahead to be cancelled. */
const session = (page: Page) => rows(page, 'Personal training').last().getByRole('button').first();

const waiting = (page: Page) => rows(page, 'Join Waiting').first().getByRole('button').first();
const booked = (page: Page) => rows(page, 'Mobility Flow').last().getByRole('button').first();
/**
 * Depends on the description that addSeries and joinWaitingList give their class; change it in all
 * three places.
 */
const circuit = (page: Page) => rows(page, 'Dawn Circuit').first().getByRole('button').first();

async function addSeries(page: Page): Promise<void> {
  const owner = await new Visitor(new URL(page.url()).origin).signIn('owner@example.com');
  // Weekly steps from day 1 fall on days 1, 8 and 15, before the end on day 16, so there are
  // several dates to book at once.
  const series = { repeat_type: 'weekly', repeat_end: day(16) };
  await save(owner, newClass({ date: day(1), time: '05:00', description: 'Dawn Circuit', ...series }));
}

async function joinWaitingList(page: Page): Promise<void> {
  const visitor = new Visitor(new URL(page.url()).origin);
  const owner = await visitor.signIn('owner@example.com');
  const [other]: { id: string }[] = await owner.get('clients');
  // One place and one client in it: the class is full from the start, so the client who signs in
  // below can wait but not book.
  const full = { class_max_number: 1, clients: [other?.id] };
  const { id } = await save(
    owner,
    newClass({ date: day(1), time: '05:00', description: 'Dawn Circuit', ...full }),
  );
  // Joining is sent as the client, since the request names the event but no client. It needs the
  // id of the saved class, so it comes last.
  await (await visitor.signIn(who)).set('client_join_waiting_list', { event_id: id });
}

/**
 * Turns off cancelling without approval. The session then offers 'Request cancellation', where 'a
 * cancelled session' expects 'Cancel this booking'; both lead to the same form component.
 */
const askBefore = async (page: Page) =>
  (await new Visitor(new URL(page.url()).origin).signIn('owner@example.com')).set('client_area_settings', {
    allow_clients_cancel_without_approval: false,
  });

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
    done: /already been cancelled/,
    who,
    sends: 'client_cancel_booked_session',
    to: ['Bookings', session, 'Cancel this booking'],
    form: 'app-event-session-booked-cancel-component',
    fill: { 'Leave a comment (optional)': 'I have a cold' },
    taps: ['Cancel Session'],
  },
  'several dates of a class': {
    who,
    sends: 'multi_booking_pay',
    open: addSeries,
    to: ['Bookings', 'Classes', circuit, 'Book multiple classes'],
    form: 'app-event-classes-booking',
    fill: { 'Pay with credit card ending in 4242': true },
    taps: [(page) => page.getByRole('button', { name: 'Make a payment' }), 'Yes'],
  },
  'a cancelled class': {
    who,
    sends: 'client_cancel_class_booking',
    to: ['Bookings', booked],
    form: 'app-event-info',
    taps: ['Cancel this booking', 'Yes'],
  },
  'a new entry on a waiting list': {
    who,
    sends: 'client_join_waiting_list',
    to: ['Bookings', 'Classes'],
    form: 'app-bookings-classes',
    taps: [waiting, 'Yes'],
  },
  'a client leaving a waiting list': {
    who,
    sends: 'client_leave_waiting_list',
    open: joinWaitingList,
    to: ['Bookings', 'Classes'],
    form: 'app-bookings-classes',
    taps: [circuit, 'Yes'],
  },
  'a cancellation request': {
    who,
    sends: 'cancellation_request',
    open: askBefore,
    to: ['Bookings', session, 'Request cancellation'],
    form: 'app-event-session-booked-cancel-component',
    fill: { 'Enter your reason to cancel': 'I have a cold' },
    taps: ['Submit'],
  },
});
