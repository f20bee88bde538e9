/*
 * Checks the rules for saving an event and the fields that are then sent, without a service or a
 * page. Each case starts from the same small valid form, changes a few fields and picks one of
 * three kinds of save. The first group fixes the clock and compares messages from `formErrors`.
 * The second calls `toRequest` with an edited and a stored form, as several fields depend on the
 * difference between them. The last test also goes through `toForm`, so it covers the way from a
 * loaded event back to a request.
 */
import { setClock } from '@core/records/clock';
import type { BookingRestrictions } from '@app/events/booking-restrictions';
import { EventModel } from '@app/events/event.model';
import { EMPTY_FORM, type EventForm, toForm } from './event-form';
import { formErrors, toRequest } from './event-request';

const CLASS: Partial<EventForm> = { is_class: true, description: 'Yoga', class_max_number: 5 };
/**
 * Ends after the day at which the checks below set the clock, so it is valid as it stands. It sets
 * no `repeat_type`: cases that use it unchanged rely on the weekly default of `EMPTY_FORM`.
 */
const SERIES: Partial<EventForm> = { isRecurring: true, repeat_end: '2026-07-01', repeatDays: ['1', '4'] };
/**
 * With a recurring form, the schedule is checked and sent for `NEW` and `LATER`, but not for
 * `ALONE`, which has an ID and leaves the later events as they are.
 */
const [NEW, ALONE, LATER] = [{ isSeries: false }, { id: '7', isSeries: false }, { id: '7', isSeries: true }];

/**
 * `changes` comes last, so it can also blank a default: `{ date: '' }` removes the date, and
 * `repeat_end: undefined` stands for an end that hasn't been chosen.
 */
const form = (changes: Partial<EventForm>): EventForm => ({
  ...EMPTY_FORM,
  date: '2026-06-10',
  time: '09:00',
  durationM: 45,
  ...changes,
});

// The time set in a test is global, so it must not carry over into the next one.
afterEach(() => setClock());

describe('checks before saving', () => {
  // Each row has a name, the changes to the form, the kind of save and the complete list of
  // messages. No booked clients are passed, so every selected client counts as being added.
  it.each<[string, Partial<EventForm>, typeof ALONE | typeof NEW, string[]]>([
    [
      'a session needs a date, time and duration',
      { date: '', time: '', durationM: 0 },
      NEW,
      ['Please choose a date', 'Please choose a time', 'Please enter a duration.'],
    ],
    [
      'a class needs a name and spots',
      { is_class: true },
      NEW,
      ['Please enter class name field', 'Please select how many spaces are available'],
    ],
    [
      'a class can have unlimited spots',
      { ...CLASS, class_max_number: -1, clientSelected: ['1', '2'] },
      NEW,
      [],
    ],
    [
      "a class can't have more clients than spots",
      { ...CLASS, class_max_number: 1, clientSelected: ['1', '2'] },
      NEW,
      ['This class is full.'],
    ],
    [
      'a series needs an end date, or no end',
      { ...SERIES, repeat_end: undefined },
      NEW,
      ['Select a recurring end date'],
    ],
    ['a series can have no end', { ...SERIES, repeat_end: null }, NEW, []],
    [
      "a series can't end today",
      { ...SERIES, repeat_end: '2026-06-10' },
      LATER,
      ["Please enter 'Repeat Until' date in the future"],
    ],
    [
      "the schedule isn't checked if only this event is saved",
      { ...SERIES, repeat_end: '2026-06-10', repeatDays: [] },
      ALONE,
      [],
    ],
    [
      'a fortnightly series needs weekdays',
      { ...SERIES, repeat_type: 'fortnightly', repeatDays: [] },
      NEW,
      ["Please select 'Repeat On' recurring options"],
    ],
    ['a monthly series needs no weekdays', { ...SERIES, repeat_type: 'monthly', repeatDays: [] }, NEW, []],
  ])('%s', (_, changes, kind, texts) => {
    // Must come before `formErrors`, which reads the clock. It makes 2026-06-10 today, so a series
    // that ends on that day is refused although its first event is on the same day.
    setClock('2026-06-10 12:00');
    // Passed checks give a falsy value and are dropped. The rest keeps the order of the fields, so
    // a message that is extra, missing or out of order fails the test.
    expect(Object.values(formErrors(form(changes), kind)).filter(Boolean)).toEqual(texts);
  });

  it('allow saving an overbooked class unless a client is added', () => {
    const overbooked = form({ ...CLASS, class_max_number: 1, clientSelected: ['1', '2'] });
    // Both selected clients are booked already. Two clients for one spot are then accepted, as
    // client 3 has only been removed.
    expect(formErrors(overbooked, ALONE, ['1', '2', '3']).class_max_number).toBe(false);
    // Client 2 isn't among the booked ones here, so this counts as adding, and 2 clients are more
    // than 1 spot.
    expect(formErrors(overbooked, ALONE, ['1', '3']).class_max_number).toBe('This class is full.');
  });

  it('allow removing clients from a cancelled class, but not adding them', () => {
    // Two clients fit into the five spots, so only the cancellation can cause an error.
    const chosen = form({ ...CLASS, clientSelected: ['1', '2'] });
    expect(formErrors(chosen, ALONE, ['1', '2', '3'], true).clients).toBe(false);
    expect(formErrors(chosen, ALONE, ['1'], true).clients).toContain('This class has been cancelled.');
  });
});

describe('the request', () => {
  const MONTHLY = form({ repeat_type: 'monthly', repeat_on: '5', isRecurring: true });
  // The stored weekdays 1 and 3 are what the edited weekdays are compared with: choosing 3 and 5
  // keeps 3, removes 1 and adds 5.
  const WEEKLY = form({ repeat_type: 'weekly', repeatDays: ['1', '3'], isRecurring: true });
  // An edited schedule without an end. It is used with `LATER`, because changes to weekdays are
  // only worked out for an event that has an ID.
  const edited = {
    isEditRecurringSchedule: true,
    isRecurring: true,
    repeat_end: null,
    repeat_type: 'weekly',
  };

  // The columns are the name, the changes to the form, the stored form, the kind of save and the
  // expected fields. The stored form matters where something is removed, such as the last package
  // or a weekday.
  it.each<[string, Partial<EventForm>, EventForm, typeof ALONE | typeof NEW, object]>([
    [
      'a session is sent with its description as the name',
      { big_description: 'Knees', description: 'x' },
      EMPTY_FORM,
      NEW,
      { description: 'Knees', big_description: null, eid: undefined, repeat_type: undefined },
    ],
    [
      'a class has a name and a description',
      { ...CLASS, big_description: 'All levels', class_max_number: -1, class_enable_booking: true },
      EMPTY_FORM,
      NEW,
      { description: 'Yoga', big_description: 'All levels', class_max_number: -1, class_enable_booking: 1 },
    ],
    [
      'only selected clients are notified, and only if it is switched on',
      {
        clientSelected: ['3', '1'],
        mailed: { 1: true, 2: true, 3: true },
        texted: { 1: true },
        notify_clients: true,
      },
      EMPTY_FORM,
      NEW,
      { notify_clients_ids: ['3', '1'], notify_sms_clients_ids: [] },
    ],
    [
      'a free class requires no payment',
      { ...CLASS, restrict_booking_opts: 'payment_only', class_rate: null },
      EMPTY_FORM,
      NEW,
      { restrict_booking_opts: 'Default', restrict_booking_package_ids: undefined },
    ],
    [
      'the last allowed package is removed',
      CLASS,
      form({ restrict_booking_package_ids: ['5'] }),
      ALONE,
      { restrict_booking_package_ids: [], restrict_booking_membership_ids: undefined },
    ],
    [
      'a new fortnightly series repeats every second week',
      { ...SERIES, repeat_type: 'fortnightly', repeatDays: ['4', '1'] },
      EMPTY_FORM,
      NEW,
      {
        repeat_type: 'weekly',
        frequency: 2,
        repeat_days: [1, 4],
        repeat_on: '1,4',
        repeat_end: '2026-07-01',
      },
    ],
    [
      'a series has no end',
      { ...SERIES, repeat_end: null },
      EMPTY_FORM,
      NEW,
      { repeat_unlimited: 1, repeat_end: undefined },
    ],
    [
      "a monthly series repeats on the event's own day",
      { date: '2026-07-04', isRecurring: true, repeat_type: 'monthly' },
      EMPTY_FORM,
      NEW,
      { repeat_on: '4' },
    ],
    [
      'the schedule is left out if only this event is saved',
      SERIES,
      WEEKLY,
      ALONE,
      { eid: '7', repeat_type: undefined, editmode: undefined, end_date: undefined },
    ],
    [
      'the schedule is included if the later events are saved too',
      SERIES,
      WEEKLY,
      LATER,
      {
        editmode: 'all',
        repeat_type: 'weekly',
        end_date: '2026-07-01',
        allow_add_recurring_events_to_end: 1,
      },
    ],
    [
      'weekdays of a series are kept, removed and added',
      { ...edited, repeatDays: ['3', '5'] },
      WEEKLY,
      LATER,
      {
        allow_recurring_editing: 1,
        weekly_recurring_editable_days: { 3: 3 },
        weekly_recurring_deleted: ['1'],
        weekly_recurring_new_events: ['5'],
        weekly_recurring_editable_mode: 1,
        repeat_days: [3, 5],
      },
    ],
    [
      'a monthly series becomes a weekly one',
      { ...edited, repeatDays: ['2'] },
      MONTHLY,
      LATER,
      { weekly_recurring_new_events: [2], repeat_days: [2], weekly_recurring_deleted: undefined },
    ],
  ])('%s', (_, changes, stored, kind, expected) => {
    const request = toRequest(form(changes), stored, kind);
    // Only the fields named in the row are compared. An expected `undefined` therefore means that
    // the request must leave this field out.
    const found = Object.keys(expected).map((name) => [name, request[name]]);
    expect(Object.fromEntries(found)).toEqual(expected);
  });

  it('includes the booking restrictions of a new template', () => {
    const service = (id: string, checked: number) => ({ id, text: id, checked });
    // Package 2 isn't checked, so only package 1 may be sent.
    const template: BookingRestrictions = {
      restrict_booking_opts: 'package_membership',
      packages: [service('1', 1), service('2', 0)],
      memberships: [],
    };
    // These choices differ from the template on purpose. Membership 9 must be replaced by the
    // template's empty list, not merged with it.
    const own = { ...CLASS, restrict_booking_opts: 'none', restrict_booking_membership_ids: ['9'] };
    expect(toRequest(form(own), EMPTY_FORM, NEW, template)).toMatchObject({
      restrict_booking_opts: 'package_membership',
      restrict_booking_package_ids: ['1'],
      restrict_booking_membership_ids: [],
    });
  });

  // The same event serves as edited and stored form, as if the user had changed nothing. If the
  // time went through a local `Date` where that hour is skipped, 02:30 would come back as a
  // different time.
  it('sends a saved event back unchanged, even at an hour skipped by the clock', () => {
    // This hour doesn't exist in much of Europe, as clocks change.
    const event = new EventModel({
      id: '7',
      date: '2026-03-29 02:30:00',
      duration: 2700,
      is_class: 1,
      description: 'Yoga',
      class_max_number: -1,
      trainer_id: null,
      repeat_type: 'weekly',
      repeat_on: '7',
      event_clients: [{ client_id: '4' }, { client_id: '2' }, { client_id: '4' }],
    });
    // The 2700 seconds become 45 minutes. Client 4 is listed twice in the event but sent once, in
    // its first place. `toRequest` doesn't remove duplicates, so `toForm` must have done so.
    expect(toRequest(toForm(event), toForm(event), ALONE)).toMatchObject({
      date: '2026-03-29',
      time: '02:30',
      duration_mins: 45,
      class_max_number: -1,
      trainer_id: '0',
      clients: ['4', '2'],
    });
  });
});
