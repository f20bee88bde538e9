/*
 * Checks the plain functions behind booking a session, without rendering a component or calling a
 * service. The first group follows a booking from its price and displayed time, through the slots
 * of its day, to the details that are still missing. The second turns template records into offers
 * through the real model, so it also covers how raw fields are read. The tables share one complete
 * booking and change only what a row is about.
 */
import { setClock } from '@core/records/clock';
import { SessionTemplateModel } from '@app/catalogue/templates/session-template.model';
import {
  type SessionBookingModel,
  clockTime,
  daySlots,
  missing,
  momentText,
  sessionCost,
} from './session-booking';
import { isGivenBy, sessionOffers } from './session-offers';

/**
 * A complete booking that fits the 09:00AM slot, so a fault in a row comes from that row's change
 * alone.
 */
const SESSION: SessionBookingModel = {
  date: '2026-03-12',
  time: '09:00AM',
  duration: 60,
  trainer_id: '1',
  location_id: '2',
  cost: 80,
  description: '',
};
/**
 * Derives both spellings of a time from one: "09:00AM" loses its leading zero and gains a space,
 * giving "9:00 AM", while "11:00AM" only gains the space.
 */
const slot = (time: string, max_duration = 0, is_show = 1) => ({
  timeslot: time.replace(/^0/, '').replace(/(..)$/, ' $1'),
  to_between_label: time,
  max_duration,
  is_show,
});

describe('Booking a session', () => {
  // Whether a slot can start depends on today's date, so the clock is fixed: 12 March stays ahead
  // and 9 March stays over.
  beforeEach(() => setClock('2026-03-10 09:00'));
  afterEach(() => setClock());

  // A fixed cost charges a full hour whatever the length, so 50 minutes at 50 cost 50 instead of
  // 41.67. An empty duration counts as 0 minutes.
  it.each<[minutes: number | null, rate: number, fixed: unknown, cost: number]>([
    [45, 80, 0, 60],
    [50, 50, 0, 41.67],
    [50, 50, '1', 50],
    [0, 80, 0, 0],
    [null, 80, 0, 0],
    [60, 0, 0, 0],
  ])('charges for %s minutes at %s an hour (fixed: %s) %s', (minutes, hourly_session_rate, fixed, cost) => {
    expect(sessionCost(minutes, { hourly_session_rate, fixed_cost_by_session: fixed })).toBe(cost);
  });

  // The rows around noon and midnight matter most: 12 counts as hour 0 before the half day is
  // added. 11:30PM plus 60 minutes is minute 1470, past the 1440 of a day, yet the date shown
  // stays that of the start.
  it.each<[time: string, minutes: number, clock: string, moment: string]>([
    ['09:00AM', 90, '09:00', '9:00 am - 10:30 am, Thu, 12th March'],
    ['11:30AM', 60, '11:30', '11:30 am - 12:30 pm, Thu, 12th March'],
    ['12:15PM', 45, '12:15', '12:15 pm - 1:00 pm, Thu, 12th March'],
    ['12:30AM', 30, '00:30', '12:30 am - 1:00 am, Thu, 12th March'],
    ['11:30PM', 60, '23:30', '11:30 pm - 12:30 am, Thu, 12th March'],
  ])('shows the time of a session at %s for %s minutes', (time, duration, clock, moment) => {
    expect(clockTime(time)).toBe(clock);
    expect(momentText({ ...SESSION, time, duration })).toBe(moment);
  });

  it("shows the client's bookings, including one just paid for", () => {
    const own = (time: string) => ({ name: 'Boxing', date: `2026-03-12 ${time}:00`, trainer_id: '1' });
    // Both bookings appear on their slots, but only the one marked isNew withdraws its time; 09:00
    // stays offered despite the client's booking.
    const slots = daySlots(
      [slot('09:00AM'), slot('01:00PM'), slot('02:00PM'), slot('03:00PM', 0, 0)],
      [own('09:00'), { ...own('14:00'), isNew: true }],
    );
    expect(slots.map(({ label, booked, isOffered }) => [...label, booked?.name, isOffered])).toEqual([
      ['09:00', 'AM', 'Boxing', true],
      ['01:00', 'PM', undefined, true],
      ['02:00', 'PM', 'Boxing', false],
      ['03:00', 'PM', undefined, false],
    ]);
  });

  // The 10:00AM slot allows 3600 seconds: 60 minutes fit, while 61 need 3660 and are reported
  // under the time, not the duration. A limit of 0 accepts even 600 minutes.
  it.each<[what: string, change: Partial<SessionBookingModel>, wrong: string[]]>([
    ['a complete session', {}, []],
    ['a session that just fits', { time: '10:00AM' }, []],
    ['a session that is a minute too long', { time: '10:00AM', duration: 61 }, ['time']],
    ['a long session with nothing after it', { duration: 600 }, []],
    ['a time that has been taken', { time: '11:00AM' }, ['time']],
    ['a time on another day', { time: '08:00AM' }, ['time']],
    ['a day that is over', { date: '2026-03-09' }, ['time']],
    ['no time', { time: '' }, ['time']],
    ['no duration', { duration: null }, ['duration']],
    ['a negative duration', { duration: -5 }, ['duration']],
    ['no trainer and no location', { trainer_id: '', location_id: '' }, ['trainer_id', 'location_id']],
  ])('finds what is missing from %s', (_, change, wrong) => {
    const slots = daySlots([slot('09:00AM'), slot('10:00AM', 3600), slot('11:00AM', 0, 0)], []);
    // Fields without a fault hold false and are filtered out. The names keep the order in which
    // missing() returns them, so the expected lists must too.
    const faults = (choosesLocation: boolean) =>
      Object.entries(missing({ ...SESSION, ...change }, { choosesLocation, slots }))
        .filter(([, fault]) => fault)
        .map(([name]) => name);
    expect(faults(true)).toEqual(wrong);
    expect(faults(false)).toEqual(wrong.filter((name) => name !== 'location_id'));
  });
});

describe('Session templates', () => {
  // Gives undefined if the template is filtered out. The 2700 seconds become the 45 minutes
  // expected below.
  const offer = (fields: object) =>
    sessionOffers([new SessionTemplateModel({ enable_booking: 1, duration: 2700, cost: 50, ...fields })])[0];
  const only = (restriction: string) => ({
    online_booking_restrictions: {
      restriction,
      packages: [{ name: 'Gold' }, { name: 'Silver <a>' }],
      memberships: [{ name: 'Plus' }],
    },
  });

  // The default price replaces the template's own only if a price is shown at all, which is why
  // the last row keeps 50 and not 40.
  it.each<[what: string, fields: object, isShowCost: boolean, cost: number]>([
    ['its own price', {}, true, 50],
    ["the client's usual price", { use_default_cost: 1, default_session_cost: 40 }, true, 40],
    ['its own price if there is no default', { use_default_cost: 1, default_session_cost: 0 }, true, 50],
    ['a price in addition to credits', only('package_membership'), true, 50],
    ['no price if only credits are accepted', { ...only('package_membership'), cost: 0 }, false, 0],
    [
      'credits without a restriction',
      { ...only(''), use_package_membership: 1, use_default_cost: 1, default_session_cost: 40 },
      false,
      50,
    ],
  ])('show %s', (_, fields, isShowCost, cost) => {
    expect(offer(fields)).toMatchObject({ isShowCost, cost, minutes: 45 });
  });

  it('lists the required packages, and only templates that clients can book', () => {
    // The text is markup, so the names in it must arrive escaped.
    expect(offer(only('package_membership')).restriction).toBe(
      'Packages: Gold, Silver &lt;a&gt;<br/>Memberships: Plus',
    );
    expect(offer(only('')).restriction).toBe('');
    expect(offer({ enable_booking: 0 })).toBeUndefined();
  });

  // Both null and the text "[]" have to end up as an empty list, which means that every trainer
  // gives the session.
  it.each<[trainers: unknown, trainerId: string, isGiven: boolean]>([
    [null, '1', true],
    ['[]', '1', true],
    [['1', '2'], '1', true],
    [['2'], '1', false],
    [['2'], '', true],
  ])('with the trainers %s can be booked with trainer "%s": %s', (trainer_ids, trainerId, isGiven) => {
    expect(isGivenBy(offer({ trainer_ids }), trainerId)).toBe(isGiven);
  });
});
