/*
 * Runs the same scenarios against events, workouts, nutrition plans and blocked time slots of one
 * running service. An adapter for each kind turns a Pattern into requests and returns a Repeating,
 * so that the scenarios can list, change, move and remove days without knowing the kind. They then
 * compare the days that the service lists with short strings such as "07 Old, 09 New". The tests
 * share the service, the clock in now and the counter in count, so they must run one after
 * another, with count raised before a new series and the clock put back to START.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { between, newClass, read, save, unchangedEvent } from './testing/events.ts';
import { openService } from './testing/service.ts';
import type { Visitor } from './testing/service.ts';

/*
 * Events, clients' workouts and nutrition plans, and available times all repeat in the same way. Each case is played with
 * every kind.
 */

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
const START = new Date(2026, 2, 10, 8);
/**
 * The service reads its time through a closure over this variable, so an assignment moves its
 * clock. A test that does this has to restore START, or the tests after it would run at the wrong
 * date.
 */
let now = START;
before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

interface Pattern {
  readonly type: 'weekly' | 'fortnightly' | 'yearly';
  /** From "1" for Monday. */
  readonly days: readonly string[];
  readonly from: string;
  readonly end?: string;
}

interface Day {
  /**
   * Enough to change or move a day. Workouts are removed by date instead, so a Day that is passed
   * on needs its current date too.
   */
  readonly id: string;
  readonly date: string;
  readonly text: string;
}

/** Names the later days without the change. */
interface Note {
  readonly kept_note?: string;
}

/** One thing that repeats. `text` is its title or description. */
interface Repeating {
  readonly list: () => Promise<readonly Day[]>;
  /**
   * With isForLater the change covers this day and the later ones, otherwise this day alone.
   */
  readonly change: (day: Day, text: string, isForLater: boolean) => Promise<Note>;
  readonly remove: (day: Day, isForLater: boolean) => Promise<unknown>;
  /**
   * Time slots don't have it, so callers use ?. and have to expect an unmoved day there.
   */
  readonly move?: (day: Day, date: string) => Promise<unknown>;
  /** Gives the same plan to the same client again. */
  readonly assign?: (
    pattern: Pattern,
    fields?: object,
  ) => Promise<{ readonly changed_for?: readonly unknown[] }>;
}

/**
 * Raised before a series is created, so that its price, client or start time is its own. Time
 * slots use 10 + count as minutes, which allows values up to 49. The tests reach 48: 6 series for
 * each of the two kinds of plans that are assigned again, then 9 for each of the four kinds.
 */
let count = 0;

async function repeatingEvent({ type, days, from, end }: Pattern): Promise<Repeating> {
  // No other event costs as much.
  const class_rate = 1000 + count;
  const repeat = { repeat_type: type, repeat_days: days, repeat_end: end, repeat_unlimited: end ? 0 : 1 };
  await save(owner, newClass({ date: from, description: 'Old', class_rate, ...repeat }));
  // Starts from the event as it is stored and overrides the given values. The rate is sent again
  // because list finds the series by it.
  const change = async ({ id }: Day, values: object) =>
    owner.set('event', unchangedEvent(await read(owner, id), { class_rate, ...values }));
  return {
    // The range ends long after the last day that a test expects, so a series that runs on for too
    // long shows up.
    list: async () =>
      (await between(owner, '2026-07-01', '2030-01-01'))
        .filter((event) => event.class_rate === class_rate)
        .map(({ id, date, description }) => ({ id, date: date.slice(0, 10), text: description })),
    change: (day, description, isForLater) =>
      change(day, { description, ...(isForLater && { editmode: 'all' }) }),
    remove: ({ id }, isForLater) =>
      isForLater ? owner.set('delete_event_and_future_classes', { eid: id }) : owner.remove('event', id),
    // Without editmode, the new date applies to this day alone. Its text is sent along so that it
    // stays the same.
    move: (day, date) => change(day, { date, description: day.text }),
  };
}

/**
 * The fields that workouts and nutrition plans share. The start date is not among them because
 * each request has its own name for it.
 */
const assignment = ({ type, days, end }: Pattern) => ({
  'is-recurring': 1,
  repeatype: type,
  repeat_days: days,
  end_date: end,
  repeat_unlimited: end ? undefined : 1,
});
const newClient = async (): Promise<string> =>
  (await owner.set('client', { first: 'Ada', last: `Test ${count}`, status: 'active' })).new_id;

async function repeatingWorkout(pattern: Pattern): Promise<Repeating> {
  // With a client of its own, the series is all that the client has, and list needs no filter.
  const client_id = await newClient();
  const exercises = { 1: [{ name: 'Squat' }] };
  const { workout_id } = await owner.set('qz_workout', { qz_workout_name: 'Old', exercises });
  // A second call gives the same workout to the same client again. The extra fields come last, so
  // a test can add to the request or override a part of it.
  const assign = (next: Pattern, fields: object = {}) =>
    owner.set('workout_recurring', {
      client_ids: [client_id],
      workout_id,
      workout_start_date: next.from,
      ...assignment(next),
      ...fields,
    });
  await assign(pattern);
  return {
    assign,
    list: async () => {
      const rows: { assign_id: string; assigned_date: string; name: string }[] = await owner.get(
        'client_workouts',
        { client_id },
      );
      return rows.map((row) => ({ id: row.assign_id, date: row.assigned_date, text: row.name }));
    },
    change: ({ id }, text, isForLater) =>
      owner.set('qz_workout', {
        assigned_id: id,
        is_recurring: isForLater ? 1 : 0,
        qzworkout: { qz_workout_name: text, exercises },
      }),
    // Finds the day by client, workout and date, not by its id. After a move, the new date has to
    // be passed.
    remove: ({ date }, isForLater) =>
      owner.set('delete_training_item', {
        client_id,
        workout_id,
        assigned_date: date,
        is_recurring_deletion: isForLater ? '1' : '0',
      }),
    move: ({ id }, date) =>
      owner.set('shift_training_item', { is_workout_item: true, recurring_item_id: id, shift_date: date }),
  };
}

async function repeatingNutrition(pattern: Pattern): Promise<Repeating> {
  const client_id = await newClient();
  const { nutrition_id } = await owner.set('nutrition_plan', { name: 'Old', meal: [] });
  const assign = (next: Pattern, fields: object = {}) =>
    owner.set('nutrition_recurring', {
      client_id,
      nutrition_id,
      nutrition_start_date: next.from,
      ...assignment(next),
      ...fields,
    });
  await assign(pattern);
  // Each row has two ids: id belongs to the plan, nutrition_assign_id to the day. A Day holds only
  // the second, so change looks up the first before it saves.
  const rows = (): Promise<
    { id: string; nutrition_assign_id: string; assigned_date: string; name: string }[]
  > => owner.get('client_nutrition_plans', { client_id, offset: 0, limit: 1000 });
  return {
    assign,
    list: async () =>
      (await rows()).map((row) => ({
        id: row.nutrition_assign_id,
        date: row.assigned_date,
        text: row.name,
      })),
    change: async (day, name, isForLater) => {
      const plan = (await rows()).find((row) => row.nutrition_assign_id === day.id);
      const fields = { id: plan?.id, cid: client_id, name, nutrition_assign_id: day.id };
      return owner.set('nutrition_plan', { ...fields, is_recurring: isForLater ? 1 : 0 });
    },
    remove: ({ id, date }, isForLater) =>
      owner.set('delete_training_item', {
        client_id,
        nutrition_id,
        nutrition_assign_id: id,
        assigned_date: date,
        is_recurring_deletion: isForLater ? '1' : '0',
      }),
    move: ({ id }, date) =>
      owner.set('shift_training_item', { is_nutrition_item: true, recurring_item_id: id, shift_date: date }),
  };
}

/**
 * Values for repeatype_rec and frequency. Fortnightly is the weekly value with a frequency of 2.
 */
const TYPES = { weekly: ['7', 1], fortnightly: ['7', 2], yearly: ['365', 1] } as const;

async function repeatingTimeSlot({ type, days, from, end }: Pattern): Promise<Repeating> {
  const [{ id: trainer }] = await owner.get('trainers');
  // The start time is the mark by which list finds this series, so it has to be written just as
  // the service returns it in format_from. With a count of 40 it is 8:50 am, as 40 % 11 is 7. The
  // hour stays between 1 and 11, which puts the start before 11:59 am.
  const time = `${(count % 11) + 1}:${10 + count} am`;
  // Creates and changes slots with the same mode. A change differs by id_area, which names the
  // existing slot.
  const save = (fields: object) =>
    owner.set('calendar_timeslot', {
      mode: 'edit',
      type: 'blocked',
      slot_trainer_id: trainer,
      trainer_id: trainer,
      force_add: 1,
      time_from: time,
      time_to: '11:59 am',
      ...fields,
    });
  const [repeatype_rec, frequency] = TYPES[type];
  await save({
    'selected-date-value': from,
    block_description: 'Old',
    is_recurring_options: 'on',
    repeatype_rec,
    frequency,
    RepeatDays: days,
    until_date: end,
  });
  return {
    list: async () => {
      // July 2026 to December 2029. The 2nd is used because toISOString converts to UTC: east of
      // Greenwich, midnight on 1 July is still 30 June there, and the month would be wrong.
      const months = Array.from({ length: 42 }, (_, month) => new Date(2026, 6 + month, 2));
      const found = [];
      for (const month of months) {
        const load_month = `${month.toISOString().slice(0, 7)}-01`;
        const { blocked } = await owner.get('calendar_blocked_frames', { load_month });
        found.push(...blocked.filter((slot: { format_from: string }) => slot.format_from === time));
      }
      return found.map(({ id, date, block_description }) => ({ id, date, text: block_description }));
    },
    // The note is inside result here, so it is unwrapped to look like the reply of the other
    // kinds.
    change: async ({ id }, block_description, isForLater) =>
      (await save({ id_area: id, block_description, ...(isForLater && { is_recurring_options: 'on' }) }))
        .result,
    remove: ({ id }, isForLater) =>
      owner.set('calendar_timeslot', { mode: 'delete', id, recurr: isForLater ? 1 : 0 }),
  };
}

const KINDS = {
  events: repeatingEvent,
  workouts: repeatingWorkout,
  'nutrition plans': repeatingNutrition,
  'time slots': repeatingTimeSlot,
};

/**
 * Tuesdays and Thursdays, which gives six days: 7, 9, 14, 16, 21 and 23 July.
 */
const weekly: Pattern = { type: 'weekly', days: ['2', '4'], from: '2026-07-07', end: '2026-07-23' };
const endless: Pattern = { ...weekly, end: undefined };
/**
 * Gets the days as they were listed before it acts. They aren't refreshed, so after a change or
 * move they still hold the old text and date.
 */
type Act = (it: Repeating, days: readonly Day[]) => Promise<unknown>;

const nothing: Act = () => Promise.resolve();

/**
 * The wanted text has the day of the month and the text of each day, in the order of the list. In
 * the fortnightly case, 8 July is a Wednesday, so the first Monday is 13 July, followed by 27 July
 * and 10 August. Counted from the week of 8 July, it would be 20 July and 3 August instead.
 */
const CASES: readonly (readonly [name: string, pattern: Pattern, act: Act, wanted: string])[] = [
  [
    'keep a change to a single day if an earlier one is changed with all later ones',
    weekly,
    async ({ change }, [, second, third]) => {
      await change(third as Day, 'Own', false);
      await change(second as Day, 'New', true);
    },
    '07 Old, 09 New, 14 Own, 16 New, 21 New, 23 New',
  ],
  [
    'apply a later change even to a day that was changed alone',
    weekly,
    async ({ change, list }, [, , third]) => {
      await change(third as Day, 'Own', false);
      // This change starts on the very day that was changed alone, so it replaces "Own". In the
      // case above it starts on 9 July and leaves 14 July as it is.
      await change((await list())[2] as Day, 'New', true);
    },
    '07 Old, 09 Old, 14 New, 16 New, 21 New, 23 New',
  ],
  [
    'lose a single day',
    weekly,
    ({ remove }, [, , third]) => remove(third as Day, false),
    '07 Old, 09 Old, 16 Old, 21 Old, 23 Old',
  ],
  [
    'end when a day is removed with the later ones',
    weekly,
    ({ remove }, [, , third]) => remove(third as Day, true),
    '07 Old, 09 Old',
  ],
  [
    'begin on the first chosen day, and count the weeks from there',
    { type: 'fortnightly', days: ['1'], from: '2026-07-08', end: '2026-08-12' },
    nothing,
    '13 Old, 27 Old, 10 Old',
  ],
];

for (const [kind, repeat] of Object.entries({
  workouts: repeatingWorkout,
  'nutrition plans': repeatingNutrition,
}))
  describe(`${kind} that were assigned again`, () => {
    const days = async ({ list }: Repeating) => (await list()).map(({ date }) => date.slice(8)).join(' ');
    // Prepares a series with 9 July removed and 14 July moved to the 15th, then assigns the plan
    // again with the given differences. The result is a function, so that count rises when the
    // test runs and not when it is defined.
    const again = (pattern: Partial<Pattern>, act: Act) => async () => {
      count++;
      const repeating = await repeat(weekly);
      const [, second, third] = await repeating.list();
      await repeating.remove(second as Day, false);
      await repeating.move?.(third as Day, '2026-07-15');
      await repeating.assign?.({ ...weekly, ...pattern });
      await act(repeating, await repeating.list());
      return days(repeating);
    };

    it('keep days that were removed or moved alone, and get the new ones', async () => {
      assert.equal(await again({ end: '2026-07-30' }, nothing)(), '07 15 16 21 23 28 30');
      // Thursdays and Fridays until 23 July are 9, 10, 16, 17 and 23. The 9th stays removed, 16
      // and 23 aren't doubled, and the new 10 and 17 follow the older days in the list.
      assert.equal(await again({ days: ['4', '5'] }, nothing)(), '07 15 16 21 23 10 17');
    });

    it('keep the days of the other assignment when one ends', async () => {
      // The second assignment has the Tuesdays 7, 14, 21 and 28. Ending the first one from the
      // moved day on takes away the Thursdays 16 and 23, while 15, 21 and 28 stay because the
      // second one still has them.
      const endFirst = again({ days: ['2'], end: '2026-07-28' }, ({ remove }, [, second]) =>
        remove(second as Day, true),
      );
      assert.equal(await endFirst(), '07 15 21 28');
    });

    it('get all days again after a moved one was removed with the later ones', async () => {
      // The removal also ends the exception for the moved day, so 14 July returns on its own date.
      // The 9th was removed alone and stays away.
      const restart = again({}, async ({ remove, assign }, [, moved]) => {
        await remove(moved as Day, true);
        await assign?.(weekly);
      });
      assert.equal(await restart(), '07 14 16 21 23');
    });

    it('keep their past days when an earlier one is removed with the later ones', async () => {
      count++;
      const repeating = await repeat(weekly);
      const [first] = await repeating.list();
      // At this time 7, 9 and 14 July are past. The chosen 7th goes, 9 and 14 stay, and the days
      // from the 16th on are removed.
      now = new Date(2026, 6, 15, 8);
      await repeating.remove(first as Day, true);
      const left = await days(repeating);
      // Restored before the assertion, so that a wrong result doesn't leave the clock in July for
      // the next tests.
      now = START;
      assert.equal(left, '09 14');
    });

    it("offer the client's version for all days, not that of a single one", async () => {
      count++;
      const from = '2026-03-10';
      const { list, change, remove, assign } = await repeat({ ...weekly, from, end: '2026-03-26' });
      // Asks by assigning the plan to another month. The reply has changed_for if there is a
      // version to offer. Each question uses its own month, so their days don't overlap.
      const isOffered = async (month: string) => {
        const pattern = { ...weekly, from: `${month}-01`, end: `${month}-28` };
        return Boolean((await assign?.(pattern, { with_changes: 'ask' }))?.changed_for);
      };
      const [first, second, third] = await list();
      await change(third as Day, 'Own', false);
      await remove(third as Day, false);
      assert.equal(await isOffered('2026-09'), false);
      await change(second as Day, 'Lasting', true);
      // Even with the days from the first one on removed, the lasting change has to be offered.
      await remove(first as Day, true);
      assert.equal(await isOffered('2026-10'), true);
    });
  });

for (const [kind, repeat] of Object.entries(KINDS))
  describe(`repeating ${kind}`, () => {
    // Returns the list function instead of the days, so that a test can move the clock before it
    // reads them.
    const play = async (pattern: Pattern, act: Act) => {
      count++;
      const repeating = await repeat(pattern);
      await act(repeating, await repeating.list());
      return repeating.list;
    };
    const shown = (days: readonly Day[]) =>
      days.map(({ date, text }) => `${date.slice(8)} ${text}`).join(', ');

    for (const [name, pattern, act, wanted] of CASES)
      it(name, async () => assert.equal(shown(await (await play(pattern, act))()), wanted));

    it('name later days without the change, even if the same change is saved twice', async () => {
      const notes: (string | undefined)[] = [];
      await play(weekly, async ({ change }, [, second, third]) => {
        await change(third as Day, 'Own', false);
        for (const day of [second, second]) notes.push((await change(day as Day, 'New', true)).kept_note);
      });
      assert.deepEqual(notes, Array(2).fill('On these days, some details stay as they were: Tue 14 Jul.'));
    });

    it('continue without an end, but without days that were removed or moved alone', async () => {
      // Time slots can't be moved, so their fifth day stays on Tuesday 21 July.
      const moved = kind === 'time slots' ? '2026-07-21' : '2026-07-22';
      const list = await play(endless, async ({ remove, move }, [, , third, , fifth]) => {
        await remove(third as Day, false);
        await move?.(fifth as Day, moved);
      });
      const ended = await play(endless, async ({ remove, move }, [, second, third]) => {
        await remove(third as Day, true);
        // The Day still holds 9 July after the move, but workouts are removed by date, so the copy
        // carries the new one. 5 August lies after the end set by the first removal, and removing
        // it must not bring back other days.
        const last = { ...(second as Day), date: '2026-08-05' };
        await move?.(last, last.date);
        await remove(last, true);
      });
      const yearly = await play({ type: 'yearly', days: [], from: '2026-12-25' }, nothing);
      try {
        now = new Date(2028, 2, 10, 8);
        const dates = (await list()).map(({ date }) => date);
        assert.deepEqual(dates.slice(0, 5), ['2026-07-07', '2026-07-09', '2026-07-16', moved, '2026-07-23']);
        // The clock is at 10 March 2028, and the series reaches almost a year ahead: the next day
        // would be Tuesday 13 March 2029. By the same measure, the yearly one includes December
        // 2028 but not 2029.
        assert.equal(dates.at(-1), '2029-03-08');
        assert.equal(shown(await ended()), '07 Old');
        assert.deepEqual(
          (await yearly()).map(({ date }) => date.slice(0, 4)),
          ['2026', '2027', '2028'],
        );
      } finally {
        now = START;
      }
    });
  });
