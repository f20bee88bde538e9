/*
 * Checks the values that a new event starts with (time, length, price, trainer and category), what
 * a class template changes, and the text of the header. The functions are called directly with
 * plain data, without rendering a page. The clock is the one piece of shared state, so tests that
 * depend on the time set it themselves.
 */
import { TrainerModel } from '@core/people/trainer.model';
import { setClock } from '@core/records/clock';
import { ClassTemplateModel } from '@app/catalogue/templates/class-template.model';
import { EventCategoryModel } from '@app/events/event-category.model';
import { EMPTY_FORM } from './event-form';
import { eventHead } from './event-head';
import { useTemplate } from './event-template';
import { type NewEvent, defaultTrainerId, getTrainersForSelection, newForm, withDefaults } from './new-event';

// Without an argument the fixed time is removed, so it can't leak into the next test.
afterEach(() => setClock());

/**
 * Durations are in seconds, so a session lasts 60 minutes and a class 45.
 */
const USER = { default_cost: 80, default_session_duration: 3600, default_class_duration: 2700 };

// At 23:20 the next hour is (23 + 1) % 24 = 0. The date moves on only if it is today, which is why
// 12 June stays 12 June while 10 June becomes 11 June.
it.each<[string, clock: string, NewEvent, start: string]>([
  ['at the next full hour', '14:20', {}, '2026-06-10 15:00'],
  ['at the same hour on another day', '14:20', { date: '2026-06-12' }, '2026-06-12 15:00'],
  ['tomorrow after 11 PM', '23:20', {}, '2026-06-11 00:00'],
  ['on the selected day after 11 PM', '23:20', { date: '2026-06-12' }, '2026-06-12 00:00'],
  ['at the tapped hour', '23:20', { date: '2026-06-12 09:30', isHourSegment: true }, '2026-06-12 09:30'],
  [
    'at the requested time',
    '14:20',
    {
      sessionApproved: {
        request_id: '9',
        client_id: '4',
        request_date: '2026-06-15 07:15:00',
        request_duration: 45,
        request_trainer_id: '2',
      },
    },
    '2026-06-15 07:15',
  ],
])('a new session starts %s', (_, clock, state, start) => {
  setClock(`2026-06-10 ${clock}`);
  const { date, time, durationM, cost } = newForm(state, USER);
  expect(`${date} ${time}`).toBe(start);
  // The request has its own length but no price, so the user's default of 80 applies in all cases.
  expect([durationM, cost]).toEqual([state.sessionApproved ? 45 : 60, 80]);
});

// A cost of 0 must not be replaced by the default of 80. The empty trainer and category ids must
// end up as null, not as empty strings.
it("a requested session has the client's choices, even if it is free", () => {
  const sessionApproved = {
    request_id: '9',
    client_id: '4',
    request_date: '2026-06-15 07:15:00',
    request_duration: 30,
    // The trainer has been removed.
    request_trainer_id: '',
    request_service: 'First look',
    request_session_type_id: '5',
    request_location_id: '7',
    request_category_id: '',
    request_cost: 0,
  };
  const form = { session_type_id: '5', location_id: '7', category_id: null, trainer_id: null, cost: 0 };
  expect(newForm({ sessionApproved }, USER)).toMatchObject({ ...form, big_description: 'First look' });
});

describe('the default trainer for', () => {
  // Trainer 1 is the owner, and id 0 stands for no assigned trainer.
  const trainers = ['0', '1', '2'].map((id) => new TrainerModel({ id, is_owner: id === '1' }));
  const owner = { ownId: null, canEditAll: true, canEditOwn: true };
  const staff = (canEditAll: boolean, canEditOwn: boolean) => ({ ownId: '2', canEditAll, canEditOwn });

  // The last two columns are the expected default and the ids offered, one digit each. One shown
  // calendar decides the default, while two leave it to the user's own id or the owner. Staff with
  // only the right to others' events are offered everyone but themselves, and with neither right
  // the list isn't narrowed.
  it.each([
    ['the owner', owner, [], '1', '012'],
    ['the owner with one calendar shown', owner, ['2'], '2', '012'],
    ['the owner with two calendars shown', owner, ['1', '2'], '1', '012'],
    ['staff who can edit all events, with one calendar shown', staff(true, true), ['0'], '0', '012'],
    ['staff who can edit all events, with two calendars shown', staff(true, true), ['1', '2'], '2', '012'],
    ['staff who can edit their own events', staff(false, true), [], '2', '2'],
    ['staff who can edit events of others', staff(true, false), [], '0', '01'],
    ["staff who can't edit events", staff(false, false), [], '0', '012'],
  ])('%s', (_, rights, shown, first, offered) => {
    expect(defaultTrainerId(trainers, rights, shown)).toBe(first);
    // Spreading the string gives one id per character: "012" becomes 0, 1 and 2.
    expect(getTrainersForSelection(trainers, rights).map(({ id }) => id)).toEqual([...offered]);
  });
});

describe('the default category', () => {
  const categories = [
    new EventCategoryModel({ id: '1', is_class: 1 }),
    new EventCategoryModel({ id: '2', is_class: 0 }),
  ];
  const rights = { ownId: null, canEditAll: true, canEditOwn: true };

  it('is filled in once the categories have loaded', () => {
    const lists = { trainers: [], categories, locations: [] };
    const chosen = withDefaults({ ...EMPTY_FORM, trainer_id: '7' }, lists, rights, []);
    // Category 1 is for classes, so a session gets 2. The empty location list gives null, and the
    // chosen trainer is kept.
    expect(chosen).toMatchObject({ category_id: '2', location_id: null, trainer_id: '7' });
  });

  it('replaces a deleted category, but no other', () => {
    const choose = (category_id: string, offered = categories) => {
      const lists = { trainers: [], categories: offered, locations: [] };
      return withDefaults({ ...EMPTY_FORM, category_id }, lists, rights, []).category_id;
    };
    // Category 3 is kept while it is in the list. Once it is missing, the first session category,
    // 2, replaces it.
    expect([choose('3', [...categories, new EventCategoryModel({ id: '3' })]), choose('3')]).toEqual([
      '3',
      '2',
    ]);
    // The categories may not have loaded yet.
    expect(choose('3', [])).toBe('3');
  });

  it('comes from the template, like other fields', () => {
    // The rate is a string and booking is "on", so this also covers their conversion to 18.5 and
    // true. No category is given, so the first one for classes is expected.
    const template = new ClassTemplateModel({
      id: '5',
      name: 'Yoga',
      duration: 2700,
      rate: '18.50',
      max_number: -1,
      enable_booking: 'on',
      restrict_booking_opts: 'payment_only',
    });
    const places = { categories, locations: [] };
    const used = useTemplate({ ...EMPTY_FORM, is_class: true }, template, places);
    const from = {
      class_type_id: '5',
      description: 'Yoga',
      durationM: 45,
      class_rate: 18.5,
      category_id: '1',
    };
    expect(used).toMatchObject({ ...from, class_max_number: -1, class_enable_booking: true });
    // Compares the whole form, so any value left over from the first template would fail. The
    // booking restriction is the exception: a template without one keeps the form's.
    expect(useTemplate(used, new ClassTemplateModel(ClassTemplateModel.DEFAULT_TEMPLATE), places)).toEqual({
      ...EMPTY_FORM,
      is_class: true,
      category_id: '1',
      restrict_booking_opts: 'payment_only',
      isClassTemplateChanges: true,
    });
  });
});

// Covers an end past midnight, where 23:30 plus 60 minutes is 12:30am, a length of 0, which shows
// no end, and a missing time, which leaves only the length.
it.each([
  ['09:00', 90, '9:00am - 10:30am &nbsp;|&nbsp; 90 mins'],
  ['23:30', 60, '11:30pm - 12:30am &nbsp;|&nbsp; 60 mins'],
  ['12:05', 0, '12:05pm &nbsp;|&nbsp; 0 mins'],
  ['', 60, '60 mins'],
])('the header shows the start %s and %i minutes', (time, durationM, subtitle) => {
  const head = eventHead({ ...EMPTY_FORM, date: '2024-03-04', time, durationM });
  expect(head).toEqual({ title: 'Monday, 04 March 2024', subtitle });
});
