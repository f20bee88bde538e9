/*
 * Builds the demo's timetable from `ROWS` and moves it along with the clock. `addCalendar` fills
 * six weeks back, this week and three ahead, and stores how far it got and which events are still
 * open. The `daily` job starts from that record, adds the weeks that are due since then, and
 * reconciles open events once they are old enough. Both use `addWeek`, which chooses clients and
 * either adds an event or completes one that a series has made. `addOwnBookings` needs events that
 * exist already, so it has to run after `addCalendar`.
 */
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { addDays, weekdayOf } from '../../src/app/core/records/plain-days.ts';
import { secondsAt, timeSlots } from '../availability/time-slot-record.ts';
import type { TimeSlot } from '../availability/time-slot-record.ts';
import { LATER, payToBook, bookingPaymentFor } from '../booking-payments/pay-to-book.ts';
import { categoryOf } from '../booking-payments/settle.ts';
import { changeBooking } from '../bookings/change-bookings.ts';
import { reminders } from '../calendar/dashboard.ts';
import { classTemplates, sessionTemplates } from '../catalogue/templates.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { titleOf, events, isReconciled, newBooking, newEvent, priceOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { eventSeries, newPlan } from '../events/event-series.ts';
import type { Plan } from '../events/event-series.ts';
import { addCharge, newPayment, payments } from '../finances/ledger.ts';
import { finishEvent } from '../reconciling/reconcile-spots.ts';
import { activeClients, trainersOf } from './people.ts';
import type { DemoTrainer } from './people.ts';

/** A weekly event: weekdays from 0 (Monday), time, trainer and template. Sundays are free. */
interface Row {
  readonly days: readonly number[];
  readonly time: string;
  readonly trainer: DemoTrainer;
  /**
   * The position among the class templates if `isClass` is set, and otherwise among the session
   * templates. Reordering the catalogue changes what a row shows.
   */
  readonly template: number;
  readonly isClass?: true;
  readonly name?: string;
  /** The number of clients. By default, it changes from week to week. */
  readonly booked?: number;
  /**
   * The number of clients on the waiting list, used only for events that are still to come.
   */
  readonly waiting?: number;
  /** Repeats as one series that ends after this many weeks, or never (0). */
  readonly weeks?: number;
  /** The index of a client who comes every week. */
  readonly regular?: number;
}

/**
 * The order matters. Earlier rows choose their clients first, so on Tuesday at 18:00 the class is
 * filled before the owner's session gets someone who is free. A row's index also decides whether a
 * recent event is partly reconciled.
 */
const ROWS: readonly Row[] = [
  { days: [0, 2, 4], time: '06:15', trainer: 'few', template: 1, isClass: true },
  { days: [1, 3], time: '07:30', trainer: 'all', template: 0, isClass: true },
  { days: [1], time: '18:00', trainer: 'all', template: 0, isClass: true, booked: 12, waiting: 3, weeks: 0 },
  { days: [0, 3], time: '18:00', trainer: 'owner', template: 2, isClass: true },
  {
    days: [2],
    time: '12:15',
    trainer: 'owner',
    template: 2,
    isClass: true,
    name: 'Strength and Mobility for Busy Beginners',
  },
  { days: [5], time: '08:00', trainer: 'none', template: 3, isClass: true },
  { days: [0], time: '09:05', trainer: 'owner', template: 1, regular: 0, weeks: 12 },
  { days: [1], time: '09:05', trainer: 'owner', template: 1, regular: 1 },
  { days: [2, 3, 4], time: '09:05', trainer: 'owner', template: 1 },
  { days: [0, 2, 4], time: '10:30', trainer: 'all', template: 0 },
  { days: [1, 3], time: '12:15', trainer: 'few', template: 1, booked: 3 },
  { days: [1, 2, 4], time: '16:00', trainer: 'owner', template: 0 },
  { days: [0, 3], time: '17:15', trainer: 'all', template: 1 },
  { days: [1], time: '18:00', trainer: 'owner', template: 0 },
  { days: [5], time: '10:00', trainer: 'owner', template: 2 },
];

const WEEKS_BACK = 6;
const WEEKS_AHEAD = 3;

/** The last week that was added to the calendar, and the events that aren't reconciled yet. */
interface Progress {
  readonly monday: string;
  /**
   * Ids of events. `daily` takes them out once their date has passed the settling day, even if the
   * event was cancelled or no longer exists.
   */
  readonly open: readonly string[];
}

const progress = (context: Context) => context.collection<Progress>('demo_calendar');

const mondayOf = (context: Context) => {
  const today = dayOf(context.now);
  // Monday counts as 1, so on a Wednesday (3) this goes back two days.
  return addDays(today, 1 - weekdayOf(today));
};

/**
 * Fills the calendar for some weeks back and ahead. Past events are reconciled and charged, except for the last few
 * days.
 */
export function addCalendar(context: Context): void {
  const monday = mondayOf(context);
  const clients = activeClients(context);
  addHours(context, monday);
  // Ten weeks, from 42 days before this Monday to 21 days after it. The oldest comes first,
  // because each week moves the end of a running series forward.
  const open = Array.from({ length: WEEKS_BACK + 1 + WEEKS_AHEAD }, (_, week) =>
    addWeek(context, clients, addDays(monday, (week - WEEKS_BACK) * 7), true),
  ).flat();
  // The id of this record also serves as a boundary: `daily` books only clients with a lower id.
  // It must therefore be added after the demo's clients.
  progress(context).add({ monday: addDays(monday, WEEKS_AHEAD * 7), open });
  const notes = [
    [0, 'Order resistance bands', 1],
    [1, 'Call the council about the park permit', 0],
    [4, 'Plan the January timetable', 0],
    [12, 'Renew first aid certificate', 0],
  ] as const;
  for (const [days, description, is_starred] of notes)
    reminders(context).add({
      date: addDays(dayOf(context.now), days),
      description,
      is_starred,
      client_id: null,
    });
}

/** Some clients have booked the next classes themselves, with a credit or a stored card. */
export function addOwnBookings(context: Context): void {
  // Dates are compared as text. `end` has no time, so an event on that day sorts after it and is
  // left out: on 9 March, classes up to and including 14 March qualify.
  const [today, end] = [timeOf(context.now), addDays(dayOf(context.now), 6)];
  const next = events(context).where(
    ({ is_class, date, cancelled }) => Boolean(is_class && !cancelled) && date > today && date < end,
  );
  for (const { id } of next.slice(0, 5))
    for (const { id: bookingId, client_id } of events(context).get(id).bookings.slice(0, 2)) {
      // Read again for each booking, so that the second change starts from the event as the first
      // one left it.
      const event = events(context).get(id);
      const byCard = context.clients.get(client_id).force_clientpay_type ? 'pay_with_card' : '';
      const payment = bookingPaymentFor(context, client_id, event);
      // A credit goes first. Without one, the client pays later, with the card as the mode if
      // `force_clientpay_type` is set.
      const chosen = payment?.credit ? payment : { ...LATER, mode: byCard };
      changeBooking(context, event, bookingId, (booking) => payToBook(context, event, booking, chosen));
    }
}

/** Keeps the calendar full, even if the demo is opened again after weeks. */
export const demoCalendar: Area = {
  codes: {},
  daily: (context) => {
    const [lastProgress] = progress(context).all();
    // Without a record from `addCalendar` there is no demo calendar to extend.
    if (!lastProgress) return;
    const monday = mondayOf(context);
    // Leave out clients that the user has added. Their ids are higher than those of the demo data.
    const clients = activeClients(context).filter(({ id }) => Number(id) < Number(lastProgress.id));
    const open = [...lastProgress.open];
    let last = lastProgress.monday;
    // Catches up one week at a time. After two weeks away it adds two weeks, and a second run in
    // the same week adds none.
    while (last < addDays(monday, WEEKS_AHEAD * 7)) {
      last = addDays(last, 7);
      extendHours(context, last);
      open.push(...addWeek(context, clients, last, false));
    }
    // An event that can't be found gets an empty date, which sorts before any other. It thus
    // counts as due and leaves the list, while `settleLate` does nothing for it.
    const isDue = (id: string) => (events(context).find(id)?.date ?? '') < settledUntil(monday);
    for (const id of open.filter(isDue)) settleLate(context, events(context).find(id));
    progress(context).change(lastProgress.id, { monday: last, open: open.filter((id) => !isDue(id)) });
  },
};

/** Events before last Thursday are reconciled. */
const settledUntil = (monday: string) => addDays(monday, -4);

function settleLate(context: Context, event: Stored<Event> | undefined): void {
  if (!event || isReconciled(event) || event.cancelled) return;
  // Collected before `finishEvent` runs, since afterwards the spots that were charged earlier
  // can't be told from the new ones.
  const settled = new Set(event.bookings.filter((spot) => spot.is_reconciled).map(({ id }) => id));
  const { bookings } = finishEvent(context, event, () => null);
  // Adds a payment only for spots that cost something, weren't paid when booked and weren't
  // reconciled before. Otherwise a client would pay twice.
  for (const { id, client_id, charged: amount, booked_paid } of bookings)
    if (amount && !booked_paid && !settled.has(id))
      payments(context).add(newPayment({ client_id, date: event.date, amount }));
}

/** Returns the ids of the events that aren't reconciled. */
function addWeek(
  context: Context,
  clients: readonly Stored<Client>[],
  monday: string,
  isFirstTime: boolean,
): string[] {
  // A running number of the week: the milliseconds since 1970 divided by those of seven days.
  // Monday 9 March 2026 gives 2931.57, rounded to 2932, and the next Monday gives 2933. The same
  // week gets the same number whenever it is added.
  const number = Math.round(Date.parse(monday) / 604_800_000);
  const choose = clientChooser(clients, number * 17);
  addTimeSlot(context, 'all', addDays(monday, 2), ['12:00', '13:00'], {
    block_description: 'Lunch with the team',
  });
  addTimeSlot(context, 'owner', addDays(monday, 3), ['14:00', '15:30'], { block_description: 'Bookkeeping' });
  return ROWS.flatMap((row, index) => {
    const plan = planOf(context, row);
    if (!plan) return [];
    return row.days.flatMap((day) => {
      const date = `${addDays(monday, day)} ${row.time}:00`;
      // A class without a limit (-1) is filled as if it had 14 spots.
      const spots = plan.class_max_number === -1 ? 14 : plan.class_max_number;
      // Wednesdays are full, and other days leave 2 to 7 spots free. In week 2932, Monday leaves 2
      // + 2932 % 6 = 6, so a class of 12 gets 6 clients; Friday leaves 2 and gets 10.
      const fewer = day === 2 ? 0 : 2 + ((number + day * 2) % 6);
      const booked = choose(date, row, row.booked ?? (plan.is_class ? Math.max(3, spots - fewer) : 1));
      // Compared with `undefined` because 0 is a series too, one without an end.
      const isSeries = row.weeks !== undefined;
      const series = isSeries && isFirstTime ? seriesFor(context, row, plan, date, booked) : null;
      // Chosen after `booked`, so nobody is both booked and waiting. The empty row makes it take
      // the next clients in turn, even for a series.
      const waiting_list = date > timeOf(context.now) ? choose(date, {}, row.waiting ?? 0) : [];
      // A running series has already added this event.
      const [existing] = isSeries && !isFirstTime ? events(context).where(isAt(date, plan)) : [];
      // An event made by the series keeps its bookings and only gets a waiting list. If there is
      // none, for instance because the series has ended, a single event without a series is added.
      const event = existing
        ? events(context).change(existing.id, { waiting_list })
        : addEvent(context, { ...plan, date, series, waiting_list }, booked, index, isFirstTime);
      return isReconciled(event) ? [] : [event.id];
    });
  });
}

/**
 * The trainer is compared too, since two trainers can have events at the same time.
 */
const isAt = (date: string, plan: Plan) => (event: Event) =>
  event.date === date && event.series !== null && event.trainer_id === plan.trainer_id;

/** Chooses clients who are free at a time. A series gets the same clients every week. */
function clientChooser(clients: readonly Stored<Client>[], start: number) {
  // Clients who are taken, by exact start time. Events that overlap but start at different times
  // aren't compared, so rows that overlap need the same `time`.
  const taken = new Map<string, Set<string>>();
  let turn = start;
  return (date: string, { regular, weeks }: Pick<Row, 'regular' | 'weeks'>, count: number): string[] => {
    const busy = taken.get(date) ?? new Set();
    taken.set(date, busy);
    // A series without a regular client starts at index 2, after the two regulars of `ROWS`. Other
    // rows continue where the last one stopped.
    const from = regular ?? (weeks === undefined ? turn : 2);
    // Goes once around the whole list: with 40 clients and a start at 38, the order is 38, 39, 0,
    // 1 and so on. Fewer clients than asked for are returned if not enough are free.
    const free = clients
      .map((_, index) => clients[(from + index) % clients.length]?.id ?? '')
      .filter((id) => !busy.has(id));
    const chosen = free.slice(0, count);
    // Only rows that rotate move the turn on. A fixed start must stay the same from week to week.
    if (regular === undefined && weeks === undefined) turn += count;
    for (const id of chosen) busy.add(id);
    return chosen;
  };
}

function planOf(context: Context, row: Row): Plan | null {
  const template = (row.isClass ? classTemplates(context) : sessionTemplates(context)).all()[row.template];
  if (!template) return null;
  const { id, duration, location_id, category_id } = template;
  const shared = { duration, trainer_id: trainersOf(context)[row.trainer], location_id, category_id };
  // Only session templates have a `cost`, which tells the two kinds apart.
  if ('cost' in template) return newPlan({ ...shared, session_type_id: id, cost: template.cost });
  return newPlan({
    ...shared,
    is_class: 1,
    description: row.name ?? template.name,
    big_description: row.name ? 'Slow, steady and on the mat.\nBring a towel.' : '',
    class_type_id: id,
    class_rate: template.rate,
    class_max_number: template.max_number,
    class_enable_booking: 1,
    class_cancellation_policy: template.cancellation_policy,
    class_cancellation_policy_type: template.cancellation_policy_type,
  });
}

/** Adds the row's series with its first event, or extends it by one event. */
function seriesFor(
  context: Context,
  { weeks, time }: Row,
  plan: Plan,
  date: string,
  clients: readonly string[],
): string {
  const day = date.slice(0, 10);
  // Time and session type identify a series here, so two series rows that share both would become
  // one.
  const [existing] = eventSeries(context).where(
    (series) => series.time === `${time}:00` && series.plan.session_type_id === plan.session_type_id,
  );
  // Weeks are added from old to new, so `made_until` ends on the last event that exists.
  if (existing) return eventSeries(context).change(existing.id, { made_until: day }).id;
  return eventSeries(context).add({
    repeat_type: RepeatTypes.WEEKLY_TYPE,
    frequency: 1,
    repeat_on: String(weekdayOf(day)),
    repeat_end: weeks ? addDays(dayOf(context.now), weeks * 7) : null,
    start: day,
    time: `${time}:00`,
    plan,
    clients,
    made_until: day,
  }).id;
}

function addEvent(
  context: Context,
  values: Plan & Pick<Event, 'date' | 'series' | 'waiting_list'>,
  clients: readonly string[],
  index: number,
  isFirstTime: boolean,
): Stored<Event> {
  const { date } = values;
  const monday = mondayOf(context);
  // `monday` is that of the current week, not of the event.
  const isOver = date < settledUntil(monday);
  // Charges of the first weeks are paid by `addPayments`, and later ones by `settleLate`.
  const isSettled = isOver && isFirstTime;
  // Some of the more recent events are partly reconciled.
  const isBegun = !isOver && date < addDays(monday, -3) && index % 2 === 0;
  // This week's Friday session at 16:00 is cancelled, so that the calendar shows one.
  const cancelled = date.startsWith(addDays(monday, 4)) && date.endsWith('16:00:00') ? 1 : 0;
  const event = newEvent({ ...values, cancelled, reconcile_status: isSettled ? '2' : '1' });
  const amount = priceOf(event);
  const charge = {
    date,
    amount,
    description: titleOf(context, event),
    category_id: categoryOf(context, event),
  };
  const bookings = clients.map((client_id, at) => {
    const booking = newBooking(context, client_id);
    // A finished event charges all clients, and one that is partly reconciled only the first two.
    if (!isSettled && !(isBegun && at < 2)) return booking;
    // The charge refers to the booking by id, and the booking to the charge, so the booking has to
    // be made first.
    const charge_id = addCharge(context, { ...charge, client_id, item_id: booking.id });
    return { ...booking, charged: amount, charge_id, is_reconciled: 1, attendance: 'attended' } as const;
  });
  return events(context).add({ ...event, bookings });
}

/** Adds a time slot, which is blocked by default. */
function addTimeSlot(
  context: Context,
  trainer: DemoTrainer,
  date: string,
  [from, to]: readonly [from: string, to: string],
  values: Partial<TimeSlot>,
): void {
  const trainers = trainersOf(context);
  // `values` comes last, so a caller can override any default, as `addHours` does with
  // `is_blocked`.
  timeSlots(context).add({
    date,
    is_blocked: 1,
    wholeday: 0,
    seconds_from: secondsAt(from),
    seconds_to: secondsAt(to),
    block_description: '',
    trainer_id: trainers[trainer],
    created_by: trainers.owner,
    series: null,
    recurrence: null,
    ...values,
  });
}

/** One trainer has working hours, which are set this many weeks further ahead than the events. */
const PLANNED = 12;

function addHours(context: Context, monday: string): void {
  const recurrence = {
    type: RepeatTypes.WEEKLY_NUM_TYPE,
    frequency: 1,
    days: ['1', '2', '3', '4', '5'],
    until: null,
    from: null,
    to: null,
  };
  // One id shared by all these slots, which makes them a single series.
  const series = context.service.store.nextId();
  // Weeks -6 to 14, counted from this one, on Monday to Friday as in `recurrence.days`.
  for (let week = -WEEKS_BACK; week < WEEKS_AHEAD + PLANNED; week++)
    for (const day of [0, 1, 2, 3, 4])
      addTimeSlot(context, 'all', addDays(monday, week * 7 + day), ['07:00', '20:00'], {
        is_blocked: 0,
        series,
        recurrence,
      });
}

/** Repeats the working hours of the last week, including any changes by the user. */
function extendHours(context: Context, monday: string): void {
  const { all } = trainersOf(context);
  // The first week without working hours. It moves along with `monday`, so this has to run once
  // for each added week, without gaps.
  const end = addDays(monday, (PLANNED - 1) * 7);
  // Only open, recurring slots of the week before `end` are copied. If the user has removed them
  // all, there is nothing to repeat and later weeks stay empty too.
  const last = timeSlots(context).where(
    ({ trainer_id, is_blocked, recurrence, date }) =>
      trainer_id === all && !is_blocked && recurrence !== null && addDays(end, -7) <= date && date < end,
  );
  for (const slot of last) timeSlots(context).add({ ...slot, date: addDays(slot.date, 7) });
}
