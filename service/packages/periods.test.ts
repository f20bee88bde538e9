/*
 * Checks the arithmetic for spans, prices, payment states, pauses, credits and instalments by
 * calling the functions directly. Each day is a fixed "yyyy-MM-dd" string, and today is passed in
 * where it matters, so results don't change with the calendar. Several tests loop over rows that
 * pair input with an expected result, often joined into one string so that a failure shows the
 * whole outcome. Two of the credit tests share a helper that varies how long credits are kept,
 * which periods give none, and which days used one.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import {
  creditPeriods,
  instalmentsOf,
  isPausedOn,
  owedFor,
  rolloverSpans,
  spansBefore,
  spansOf,
  stateOf,
} from './periods.ts';

const {
  DAY_NUM_TYPE: day,
  WEEKLY_NUM_TYPE: week,
  WEEK4_NUM_TYPE: fourWeeks,
  MONTHLY_NUM_TYPE: month,
  MONTH6_NUM_TYPE: halfYear,
  YEARLY_NUM_TYPE: year,
} = RepeatTypes;

describe('payment periods', () => {
  it('last days or calendar months, and end when the next one begins', () => {
    for (const [start, period, days] of [
      ['2026-12-30', day, '2026-12-30 2026-12-31 2027-01-01'],
      ['2026-03-25', week, '2026-03-25 2026-04-01 2026-04-08'],
      ['2026-10-20', fourWeeks, '2026-10-20 2026-11-17 2026-12-15'],
      ['2026-01-31', month, '2026-01-31 2026-02-28 2026-03-31'],
      ['2026-08-31', halfYear, '2026-08-31 2027-02-28 2027-08-31'],
      ['2028-02-29', year, '2028-02-29 2029-02-28 2030-02-28'],
    ] as const) {
      // Two spans need three days, each counted from the start and not from the day before.
      // January 31 therefore gives February 28 and then March 31, where chained steps would stay
      // on the 28th.
      const [first, second] = spansOf(start, period, 2);
      assert.equal([first?.from, first?.to, second?.to].join(' '), days);
      assert.equal(second?.from, first?.to);
    }
  });

  it('of a rollover include those that have begun and twelve more', () => {
    // March 16 starts the third week, so three have begun and twelve follow. A day earlier it is
    // two, and before the start none. `spansBefore` excludes its end day, so the same March 16
    // gives two there.
    assert.equal(rolloverSpans('2026-03-02', week, '2026-03-16').length, 15);
    assert.equal(rolloverSpans('2026-03-02', week, '2026-03-15').length, 14);
    assert.equal(rolloverSpans('2026-03-02', week, '2026-02-01').length, 12);
    assert.equal(spansBefore('2026-03-02', week, '2026-03-16').length, 2);
  });

  it('cost their price, a fee if skipped for one, and nothing during a pause', () => {
    // For a skipped period, a fee replaces the price whatever `skip_charge` says. Without a fee,
    // the price stays owed unless `skip_charge` is set.
    const period = { amount: 24, deleted: 0, skip_charge: 0, susp_fee: 0, is_paused: 0 } as const;
    for (const [changes, owed] of [
      [{}, 24],
      [{ is_paused: 1 }, 0],
      [{ deleted: 1 }, 24],
      [{ deleted: 1, skip_charge: 1 }, 0],
      [{ deleted: 1, skip_charge: 1, susp_fee: 5 }, 5],
      [{ deleted: 1, susp_fee: 5 }, 5],
    ] as const)
      assert.equal(owedFor({ ...period, ...changes }), owed, JSON.stringify(changes));
  });

  it('are completed if paid, or if they ended without a failed payment', () => {
    const period = { from: '2026-03-02', to: '2026-03-09' };
    // `to` is the first day after the period, so an unpaid one completes on March 9 itself. A
    // pending or failed payment keeps it open long after that.
    for (const [payment, today, words] of [
      [null, '2026-03-08', ''],
      [null, '2026-03-09', 'completed'],
      ['paid', '2026-03-02', 'paid completed'],
      ['pending', '2026-03-20', 'pending'],
      ['failed', '2026-03-20', 'failed'],
    ] as const) {
      const state = Object.entries(stateOf(period, payment, today));
      assert.equal(state.flatMap(([word, is]) => (is ? word : [])).join(' '), words);
    }
  });

  it('are paused from the first day of the pause until the day it ends', () => {
    const days = ['2026-03-01', '2026-03-02', '2026-03-15', '2026-03-16'];
    // Gives one digit per day, so "0110" means paused on March 2 and 15, but no longer on the
    // 16th.
    const paused = (pause_date_from: string | null, pause_date_to: string | null) =>
      days.map((on) => Number(isPausedOn({ pause_date_from, pause_date_to }, on))).join('');
    assert.equal(paused('2026-03-02', '2026-03-16'), '0110');
    assert.equal(paused('2026-03-02', null), '0111');
    assert.equal(paused(null, null), '0000');
  });
});

describe('credits', () => {
  const used = ['2026-01-10', '2026-02-03', '2026-02-04', '2026-02-05', '2026-04-02'];
  const left = (
    kept: (end: string) => string,
    isWithout: (day: string) => boolean = () => false,
    uses = used,
  ) =>
    creditPeriods(
      {
        start: '2026-01-01',
        period: month,
        keptUntil: kept,
        // Five periods begin before May 2. With today on March 20, those of April and May are
        // still ahead and start without carried credits.
        givenIn: ({ from }) => (isWithout(from) ? 0 : 3),
      },
      uses,
      '2026-03-20',
      '2026-05-02',
    ).map(({ available, left }) => `${left}/${available}`);

  it('are added each period, and carried over while the membership keeps them', () => {
    assert.deepEqual(
      left((end) => end),
      ['2/3', '0/3', '3/3', '2/3', '3/3'],
    );
    // Credits left over from the running period aren't known until it ends.
    assert.deepEqual(
      left(() => '9999'),
      ['2/3', '2/5', '5/5', '2/3', '3/3'],
    );
    // The oldest credits are used first, and January's expire after February.
    assert.deepEqual(
      left(
        (end) => spansOf(end, month, 1)[0]?.to ?? '',
        () => false,
        ['2026-02-03'],
      ),
      ['3/3', '5/6', '6/6', '3/3', '3/3'],
    );
  });

  it('that were carried over are gone from the day on which they expire', () => {
    // January's credits last until March 28, a month after their period ends, which is inside the
    // second period. It has 3 + 3 credits on the 27th and 3 on the 28th, however many later
    // periods are listed.
    const terms = { start: '2026-01-31', period: month, givenIn: () => 3 };
    const keptUntil = (end: string) => spansOf(end, month, 1)[0]?.to ?? '';
    for (const [day, credits] of [
      ['2026-03-27', 6],
      ['2026-03-28', 3],
    ] as const)
      for (const end of ['2026-03-31', '2026-06-01'])
        assert.equal(
          creditPeriods({ ...terms, keptUntil }, [], '2026-03-27', end, day)[1]?.left,
          credits,
          end,
        );
  });

  it('are not given for skipped or paused periods', () => {
    // The three uses in February find no credit to take, so the count stays at 0 and doesn't go
    // negative.
    assert.deepEqual(
      left(
        (end) => end,
        (from) => from === '2026-02-01',
      ),
      ['2/3', '0/0', '3/3', '2/3', '3/3'],
    );
  });
});

describe('packages', () => {
  it('can be paid in instalments that add up to the price', () => {
    // The cent that doesn't divide evenly goes to the last instalment: 33.33 + 33.33 + 33.34 =
    // 100.
    assert.deepEqual(instalmentsOf(100, 3, month, '2026-01-31'), [
      { date: '2026-01-31', amount: 33.33 },
      { date: '2026-02-28', amount: 33.33 },
      { date: '2026-03-31', amount: 33.34 },
    ]);
  });
});
