/*
 * Tests the functions behind the time slot form, mostly as tables of cases. A slot comes from
 * `newTimeslot` or `fromCalendar`, may pass through the `with…` functions, and is then checked as
 * a save request, a list of faults or a header. Cases share a few constant objects, which are
 * spread into new ones and not changed. The clock is global state, so `afterEach` resets it after
 * the test that sets it.
 */
import { setClock } from '@core/records/clock';
import { TrainerModel } from '@core/people/trainer.model';
import type { BlockFrameModel } from '@app/calendar/block-frame.model';
import {
  type Overlap,
  chosenDays,
  defaultTrainerId,
  sortedByCalendar,
  fromCalendar,
  formErrors,
  newTimeslot,
  overlapQuestion,
  toRequest,
  timeslotHead,
  withDetails,
  withFrequency,
  withRecurring,
  withWholeDay,
} from './timeslot-form';

type Changes = Partial<BlockFrameModel>;

const MONDAY = '2026-06-01';
/**
 * `newTimeslot` leaves the type empty, which `formErrors` reports, so one is filled in here.
 * Changes are spread last and can empty it again.
 */
const fresh = (changes: Changes = {}) => ({ ...newTimeslot(MONDAY, '5'), type: 'avail', ...changes });
const weekly = { is_recurring: true, frequency_type: '7', repeat_days: { 1: true, 2: false, 3: true } };

afterEach(() => setClock());

describe('the request to save a time slot', () => {
  const sent = { mode: 'edit', type: 'avail', trainer_id: '5', 'selected-date-value': '2026-06-01' };
  const whole = { whole_day: 'on', time_from: null, time_to: null };
  const once = { repeatype_rec: null, frequency: 1, RepeatDays: [], until_date: null, is_reccuring: null };
  const saved = { id: '8', ...weekly, until_date: '2026-06-30' };
  const series = { ...once, repeatype_rec: '7', RepeatDays: ['1', '3'], until_date: '2026-06-30' };
  // `is_reccuring` is 1 only for a slot that has an id and recurs. A new series is marked by
  // `is_recurring_options` instead.
  const ids = { id_area: '8', block_id: '8', is_reccuring: 1 };
  // A fortnightly series is sent as a weekly one with twice the frequency: 3 becomes 6, and an
  // empty one counts as 1 and becomes 2. `is_recurring_options` is expected for new recurring
  // slots, but for saved ones only with `isSeries`.
  it.each<[string, Changes, boolean, object]>([
    ['a whole day', {}, false, { ...whole, ...once }],
    [
      'part of a day',
      { wholeday: false, start_time: '09:00', end_time: '18:00' },
      false,
      { ...once, time_from: '9:00 am', time_to: '6:00 pm' },
    ],
    [
      'every week',
      { ...weekly, until_date: '2026-06-30' },
      false,
      { ...whole, ...series, is_recurring_options: 'on' },
    ],
    [
      'every third fortnight',
      { ...weekly, frequency_type: '14', frequency: 3 },
      false,
      { ...whole, ...series, until_date: null, frequency: 6, is_recurring_options: 'on' },
    ],
    [
      'every fortnight if the frequency is empty',
      { ...weekly, frequency_type: '14', frequency: null },
      false,
      { ...whole, ...series, until_date: null, frequency: 2, is_recurring_options: 'on' },
    ],
    [
      'a date range',
      { is_recurring: true, frequency_type: 'range', start_date: '2026-06-02', end_date: '2026-06-05' },
      false,
      {
        ...whole,
        ...once,
        repeatype_rec: 'range',
        date_from: '2026-06-02',
        date_to: '2026-06-05',
        is_recurring_options: 'on',
      },
    ],
    ['one of a series', saved, false, { ...whole, ...series, ...ids }],
    [
      'one of a series and the later ones',
      saved,
      true,
      { ...whole, ...series, ...ids, is_recurring_options: 'on' },
    ],
  ])('%s', (_, changes, isSeries, expected) => {
    // `toEqual` compares the whole request, so `is_recurring_options` sent for a single saved slot
    // would fail here. `toMatchObject` would let it pass.
    expect(toRequest(fresh({ slot_trainer_id: '3', ...changes }), isSeries)).toEqual({
      ...sent,
      slot_trainer_id: '3',
      block_description: '',
      date_from: null,
      date_to: null,
      ...expected,
    });
  });
});

describe('a saved time slot', () => {
  // The formats differ from the form's: flags are 1 or 0, times have am or pm, and Sunday is
  // `repeat_days0`, while the form counts it as day 7 (7 % 7 = 0).
  const details = {
    block_type: 1,
    create_slot_trainer: '5',
    whole_day: 0,
    time_from: '09:00 am',
    time_to: '12:30 pm',
    block_description: 'Physio',
    is_recurring: 1,
    recurring_type: 7,
    frequency: 2,
    until_date: '30 June, 2026',
    repeat_days1: 1,
    repeat_days2: 0,
    repeat_days0: 1,
  };

  it('is sent back unchanged, with its trainer', () => {
    // The calendar's `trainer_id` becomes `slot_trainer_id`, here '3'. The details then set
    // `trainer_id` to the creator, '5'.
    const given = fromCalendar({ id: '8', date: '2026-06-01', trainer_id: '3' });
    // The number 7 has to become the text '7', or `needsOf` would find no match and the weekdays
    // and the end date would be lost.
    expect(toRequest(withDetails(given, details), false)).toMatchObject({
      id_area: '8',
      'selected-date-value': '2026-06-01',
      type: 'blocked',
      slot_trainer_id: '3',
      trainer_id: '5',
      time_from: '9:00 am',
      time_to: '12:30 pm',
      repeatype_rec: '7',
      frequency: 2,
      RepeatDays: ['1', '7'],
      until_date: '2026-06-30',
    });
  });

  it('can have no trainer', () => {
    const given = fromCalendar({ id: '8', date: '2026-06-01', trainer_id: null });
    expect(toRequest(withDetails(given, details), false)['slot_trainer_id']).toBeNull();
  });

  it('can be read in all formats', () => {
    setClock('2026-06-10 09:00');
    const given = fromCalendar({ id: '8', date: '2026-06-01' });
    const days = {
      recurring_type: 'range',
      range_date_from: '02 June, 2026',
      range_date_to: '05 June, 2026',
    };
    expect(withDetails(given, { ...details, ...days, whole_day: 1, frequency: 0 })).toMatchObject({
      wholeday: true,
      frequency: 1,
      until_date: '2026-06-10',
      start_date: '2026-06-02',
      end_date: '2026-06-05',
      repeat_days: {},
    });
  });
});

it('starts a series with the weekday of its date, and resets the hours', () => {
  // `getDay()` is 0 on this Sunday, which `withFrequency` turns into day 7.
  const sunday = { ...newTimeslot('2026-06-07', null) };
  const series = withRecurring(sunday, true);
  expect([series.frequency_type, chosenDays(series)]).toEqual(['7', ['7']]);
  // A monthly series has no weekdays to choose, so those present are left alone. Going back to
  // weekly replaces both with the weekday of the date.
  const monthly = withFrequency({ ...series, repeat_days: { 1: true, 2: true } }, '30');
  expect(chosenDays(monthly)).toEqual(['1', '2']);
  expect(chosenDays(withFrequency(monthly, '7'))).toEqual(['7']);
  const hours = { ...withWholeDay(sunday, false), start_time: '07:00' };
  expect(withWholeDay(withWholeDay(hours, true), false)).toMatchObject({
    start_time: '09:00',
    end_time: '18:00',
  });
});

// In the expected faults, true marks a field without a message. Equal start and end times pass, as
// only an earlier end is refused. A series that was switched off keeps its frequency type, as does
// a saved slot, but neither may report recurrence fields.
it.each<[string, Changes, object]>([
  ['a complete time slot', {}, {}],
  ['no type', { type: '' }, { type: true }],
  ['start and end are the same', { wholeday: false, start_time: '09:00', end_time: '09:00' }, {}],
  [
    'the end is before the start',
    { wholeday: false, start_time: '09:00', end_time: '08:59' },
    { end_time: 'End time should not be less than start time' },
  ],
  ['empty hours', { wholeday: false, start_time: '', end_time: '' }, { start_time: true, end_time: true }],
  [
    'no weekday',
    { ...weekly, repeat_days: { 1: false }, until_date: '' },
    { repeat_days: 'Please select Recurring days', until_date: "Please choose an 'Until date'" },
  ],
  ['a series that was switched off', withRecurring({ ...fresh(), ...weekly }, false), {}],
  ['fields not shown for saved time slots', { id: '8', ...weekly, until_date: '' }, {}],
  ['a yearly series', { is_recurring: true, frequency_type: '365', until_date: '', repeat_days: {} }, {}],
  [
    'an empty date range',
    { is_recurring: true, frequency_type: 'range' },
    { start_date: true, end_date: true },
  ],
  [
    'the last day is before the first',
    { is_recurring: true, frequency_type: 'range', start_date: '2026-06-05', end_date: '2026-06-02' },
    { end_date: 'End date should not be less than start date' },
  ],
])('checks before saving: %s', (_, changes, expected) => {
  const faults = Object.entries(formErrors(fresh(changes))).filter(([, fault]) => fault);
  expect(Object.fromEntries(faults)).toEqual(expected);
});

// Only full hours are counted: 90 minutes read '1 hour', while 30 minutes contain none and read
// '30 mins'. `isKnown` doesn't matter for a whole day.
it.each<[string, Changes, boolean, string]>([
  ['a whole day', {}, true, 'Whole day, 24 hours'],
  ['a time slot still loading', { wholeday: false }, false, '24 hours'],
  [
    'half an hour',
    { wholeday: false, start_time: '09:00', end_time: '09:30' },
    true,
    '9:00am - 9:30am, 30 mins',
  ],
  [
    'over an hour',
    { wholeday: false, start_time: '09:00', end_time: '10:30' },
    true,
    '9:00am - 10:30am, 1 hour',
  ],
  [
    'a working day',
    { wholeday: false, start_time: '09:00', end_time: '18:00' },
    true,
    '9:00am - 6:00pm, 9 hours',
  ],
])('the header shows %s', (_, changes, isKnown, expected) => {
  const { title, subtitle } = timeslotHead(fresh(changes), isKnown);
  expect([title, subtitle.replaceAll(' &nbsp;|&nbsp; ', ', ')]).toEqual(['Monday, 01 June 2026', expected]);
});

// The creator is '1' throughout, and is chosen if shown, even in second place. Otherwise the first
// trainer shown is. The unknown id '9' leaves nobody shown, so the first of all trainers is taken.
// An empty list counts as showing everyone.
it.each([
  [['3'], '3', '3 1 2'],
  [['3', '2'], '3', '3 2 1'],
  [['2', '1'], '1', '2 1 3'],
  [['9'], '1', '1 2 3'],
  [[], '1', '1 2 3'],
])('while the calendar shows %j, a new time slot is for trainer %s', (shownIds, expected, order) => {
  const trainers = ['1', '2', '3'].map((id) => new TrainerModel({ id }));
  expect(defaultTrainerId(trainers, shownIds, '1')).toBe(expected);
  expect(
    sortedByCalendar(trainers, shownIds)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(order);
});

it.each<[string, Overlap, RegExp | '']>([
  ['nothing', { error: 'No' }, ''],
  [
    'other time slots',
    { cross_bloks: 'Lunch' },
    /^This overlaps.*:<br\/><b>Lunch<\/b><br\/>Would you like to proceed anyway\?$/,
  ],
  [
    'bookings',
    { cross_events: 'Yoga<br/>Spin' },
    /^There are bookings .*<br\/>These .*:<ul><li>Yoga<\/li><li>Spin<\/li><\/ul><br\/>Would .*anyway\?$/,
  ],
])('asks before overlapping %s', (_, overlap, question) => {
  // `toMatch('')` would accept any text, so an empty expectation is replaced by a pattern that
  // only matches an empty string.
  expect(overlapQuestion(overlap)).toMatch(question || /^$/);
});
