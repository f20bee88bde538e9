/*
 * Checks the texts of an event's row and what a client is offered for a class. Small raw records
 * become an EventModel, which goes through eventDisplay together with a view of who is looking.
 * The cases for offers mostly pass that result on to classOffer, so being booked or full follows
 * from the record, and only the last one sets those flags by hand.
 */
import { TrainerModel } from '@core/people/trainer.model';
import { formatMoney } from '@core/records/money';
import { EventModel } from '../event.model';
import { type EventView, classOffer, eventDisplay } from './event-display';

/**
 * Ids count from 1, so client(1) is Ann Lee, and an id above 3 gets the first name "N" and no last
 * name. The id is written as a string because it is compared with userId by strict equality. A
 * client_info in the extra fields replaces the whole name.
 */
const client = (id: number, fields: object = {}) => ({
  client_id: String(id),
  client_info: { first: ['Ann', 'Bo', 'Cy'][id - 1] ?? 'N', last: ['Lee', 'Day', 'Ro'][id - 1] ?? '' },
  ...fields,
});
const clients = (count: number) => Array.from({ length: count }, (_, at) => client(at + 1));
/**
 * By default a class of one hour that costs 25. Fields of a case come last and override this, such
 * as is_class: 0 for a session.
 */
const event = (fields: object) =>
  new EventModel({ date: '2026-03-05 09:30:00', duration: 3600, cost: 25, is_class: 1, ...fields });

const BUSINESS: EventView = { isClientApp: false, price: (amount) => formatMoney('$', amount) };
/**
 * User "1" is also the first client that clients() makes, so with this view any record filled by
 * clients() counts as booked by the viewer.
 */
const CLIENT: EventView = { ...BUSINESS, isClientApp: true, userId: '1', showsSpacesLeft: true };
const show = (fields: object, view = BUSINESS) => eventDisplay(event(fields), {}, view);

// A class prefers its description, while a session with clients prefers their names: three clients
// give the first name and "+2". Clients never get those names, so they see the template's name or
// the plain kind instead.
it.each<[string, object, EventView, string]>([
  ['a class', { description: 'Yoga', event_clients: clients(3) }, BUSINESS, 'Yoga'],
  ['a session without clients', { is_class: 0, description: 'Intro' }, BUSINESS, 'Intro'],
  ['a session', { is_class: 0, description: 'Intro', event_clients: clients(1) }, BUSINESS, 'Ann Lee'],
  [
    "a nameless client's session",
    { is_class: 0, event_clients: [client(1, { client_info: { first: '', last: '', email: 'jo@a.co' } })] },
    BUSINESS,
    'jo@a.co',
  ],
  ['a session of three', { is_class: 0, event_clients: clients(3) }, BUSINESS, 'Ann Lee +2 ...'],
  ['a class without a name', { event_clients: clients(2) }, BUSINESS, 'Ann Lee +1 ...'],
  ['a class without a name for a client', { event_clients: clients(2) }, CLIENT, 'Class'],
  [
    "a client's session",
    { is_class: 0, session_template_name: 'PT', event_clients: clients(1) },
    CLIENT,
    'PT',
  ],
  ['one without a template', { is_class: 0, event_clients: clients(1) }, CLIENT, 'Session'],
])('names %s', (_, fields, view, title) => {
  expect(show(fields, view).title).toBe(title);
});

// Spots left are the limit minus the booked clients: 5 - 4 gives "1 space left", and 5 - 6 gives
// -1, which still counts as full. A limit of -1 means there is none. The last case shows that
// isFullSpace stays true when the text is hidden, and for staff it is false whatever the numbers.
it.each<[number, booked: number, EventView, string, isFull: boolean]>([
  [10, 3, BUSINESS, '3/10', false],
  [-1, 0, BUSINESS, '0/unlimited', false],
  [10, 3, { ...BUSINESS, isDayView: true }, '3/10 $25.00', false],
  [10, 3, { ...BUSINESS, isDayView: true, hidesPrices: true }, '3/10', false],
  [5, 2, CLIENT, '3 spaces left', false],
  [5, 4, CLIENT, '1 space left', false],
  [5, 5, CLIENT, 'FULL', true],
  [5, 6, CLIENT, 'FULL', true],
  [-1, 6, CLIENT, 'unlimited spaces', false],
  [5, 5, { ...CLIENT, showsSpacesLeft: false }, '', true],
])('describes %i spots with %i booked', (class_max_number, booked, view, subTitle, isFullSpace) => {
  expect(show({ class_max_number, event_clients: clients(booked) }, view)).toMatchObject({
    subTitle,
    isFullSpace,
  });
});

// Here the event itself hides the price, not the view. Only "$25.00" drops out of the subtitle,
// and the count of spots stays.
it("hides the price in the calendar's day view if the event does", () => {
  const event = { class_max_number: 10, event_clients: clients(3), calendar_hide_prices: 1 };
  expect(show(event, { ...BUSINESS, isDayView: true }).subTitle).toBe('3/10');
});

// How the viewer has paid takes the place of the price, but only from the viewer's own entry: a
// package of client 2 leaves "$25.00" for user "1". The setting that hides class prices leaves
// sessions alone.
it.each<[string, object, EventView, amount: string]>([
  ['the price', {}, BUSINESS, '$25.00'],
  ['no price if it is free', { cost: 0 }, BUSINESS, ''],
  ['no price if the event hides it', { calendar_hide_prices: 1 }, BUSINESS, ''],
  ['no price if it is hidden from the user', {}, { ...BUSINESS, hidesPrices: true }, ''],
  ['no class price if it is hidden from clients', {}, { ...CLIENT, hidesClassPrices: true }, ''],
  ['the price of a session even so', { is_class: 0 }, { ...CLIENT, hidesClassPrices: true }, '$25.00'],
  ['a package', { event_clients: [client(1, { client_package_name: 'Ten' })] }, CLIENT, 'Package'],
  [
    'both kinds',
    { event_clients: [client(1, { client_package_name: 'Ten', client_membership_name: 'Gold' })] },
    CLIENT,
    'Package & Membership',
  ],
  [
    "not another client's package",
    { event_clients: [client(2, { client_package_name: 'Ten' })] },
    CLIENT,
    '$25.00',
  ],
])('shows %s', (_, fields, view, amount) => {
  expect(show(fields, view).amount).toBe(amount);
});

// Half a minute is written as 1 rather than 0, and both 0 and 1 take the singular.
it.each([
  [3600, '60 mins'],
  [30, '1 min'],
  [0, '0 min'],
])('writes %i seconds as %s', (duration, text) => {
  expect(show({ duration }).duration).toBe(text);
});

// A session with a client has that client as its title, so its description moves to the
// explanation and wins over the long one. A Windows line break must become one <br>, not two.
it("shows a session's own name, waiting clients and trainer", () => {
  const trainer = new TrainerModel({ id: '2', first_name: 'Sofia', last_name: 'Lindgren' });
  const fields = {
    is_class: 0,
    description: 'Knee\r\nonly',
    big_description: 'Long',
    event_clients: clients(1),
  };
  expect(eventDisplay(event(fields), { trainer }, BUSINESS)).toMatchObject({
    description: 'Knee<br>only',
    first: 'Sofia',
    trainerName: 'Sofia Lindgren',
  });
  expect(show({ big_description: 'Long' })).toMatchObject({
    description: 'Long',
    first: 'No assigned trainer',
    trainerName: '',
  });
  // The same count is shown to staff only in the calendar, hence the empty text for the first of
  // the three views.
  const waiting = { in_waiting_list_count: 2 };
  const shown = [BUSINESS, { ...BUSINESS, isCalendar: true }, CLIENT].map((view) => show(waiting, view));
  expect(shown.map(({ waitingInfo }) => waitingInfo)).toEqual(['', 'WL 2', 'WL 2']);
});

// With a limit of 5, five booked clients make the class full and two leave it open. The order of
// the checks matters: leaving the waiting list comes before a closed class, and a closed class
// before cancelling, joining or booking.
it.each<[string, object, booked: number, late: string, object]>([
  ['a spot', {}, 2, '', { action: 'book', isTappable: true }],
  ['the waiting list', { client_waiting_list: { allowed: 1 } }, 5, '', { action: 'join' }],
  [
    'a way to leave the waiting list',
    { client_waiting_list: { allowed: 1, in: 1 } },
    5,
    '',
    { action: 'leave' },
  ],
  [
    'a way to leave the list of a closed class',
    { client_waiting_list: { in: 1 }, is_disallowed_to_took: 1, class_enable_booking: 0 },
    2,
    '',
    { action: 'leave', isTappable: true },
  ],
  ['nothing without a waiting list', {}, 5, '', { isTappable: false }],
  ['a way to cancel', { is_booked: 1 }, 5, '', { action: 'cancel', isTappable: true }],
  [
    'no way to cancel when it is too late',
    { is_booked: 1 },
    5,
    'Sorry',
    { cancelText: 'Sorry', isTappable: false },
  ],
  [
    'a reason',
    { is_disallowed_to_took: 1, message_disallowed_to_took: 'Too early' },
    2,
    '',
    { closed: 'Too early', hasReason: true, isTappable: false },
  ],
  [
    'no reason when there is none',
    { is_disallowed_to_took: 1 },
    2,
    '',
    { closed: 'Sorry, this class is already unavailable for booking', hasReason: false },
  ],
])('offers clients %s', (_, fields, booked, late, offer) => {
  // The viewer below is user "99", who is not among the generated clients. Otherwise a full class
  // would count as booked by the viewer and offer cancelling instead of the waiting list, so a
  // case sets is_booked when it needs a booking.
  const record = event({ class_max_number: 5, event_clients: clients(booked), ...fields });
  const display = eventDisplay(record, {}, { ...CLIENT, userId: '99' });
  expect(classOffer(record, display, late, false)).toMatchObject(offer);
});

it("offers no booking if clients aren't allowed to book", () => {
  const record = event({ class_max_number: 5 });
  const offer = classOffer(record, { isBooked: false, isFullSpace: false }, '', true);
  // The comparison is with the whole object, so an action of any kind would fail it, which the
  // partial matches above would let pass.
  expect(offer).toEqual({ cancelText: '', isTappable: false });
});
