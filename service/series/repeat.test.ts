/*
 * Checks which days a schedule yields and how far ahead a series is planned. Each case runs a
 * request's fields through `repeatIn` and the result through `seriesDays`, then compares the days
 * as one short string. The cases are computed while the suite is being set up, so an error thrown
 * there isn't tied to a single test.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { lastPlannedDay, repeatIn, seriesDays } from './repeat.ts';

/**
 * `end` serves both as the series' last day and as the limit of the search. The year is cut off,
 * so 2026-02-27 reads 02-27, and in the leap day case five years appear as month and day only.
 */
const days = (repeat_type: string, start: string, end: string, more: object = {}): string =>
  seriesDays(repeatIn({ repeat_type, repeat_end: end, ...more }, start), start, end)
    .map((day) => day.slice(5))
    .join(' ');

describe('the days of a series', () => {
  const cases: [string, string, string][] = [
    ['every day', days('daily', '2026-02-27', '2026-03-02'), '02-27 02-28 03-01 03-02'],
    ['every third day', days('daily', '2026-02-27', '2026-03-06', { frequency: 3 }), '02-27 03-02 03-05'],
    ['every week', days('weekly', '2026-03-24', '2026-04-07'), '03-24 03-31 04-07'],
    [
      'Monday and Thursday from a Thursday on',
      days('weekly', '2026-03-26', '2026-04-06', { repeat_on: '1,4' }),
      '03-26 03-30 04-02 04-06',
    ],
    [
      'every other week, counted in whole weeks',
      days('weekly', '2026-03-26', '2026-04-10', { repeat_days: [1, 4], frequency: 2 }),
      '03-26 04-06 04-09',
    ],
    [
      'a fortnight whatever the frequency says',
      days('fortnightly', '2026-03-24', '2026-04-21', { frequency: 2 }),
      '03-24 04-07 04-21',
    ],
    [
      "the given day, even if it isn't one of the weekdays",
      days('weekly', '2026-03-24', '2026-04-01', { repeat_on: '1' }),
      '03-24 03-30',
    ],
    [
      'the 31st, in short months the last day',
      days('monthly', '2026-01-31', '2026-04-30', { repeat_on: '31' }),
      '01-31 02-28 03-31 04-30',
    ],
    [
      'another day of the month than the first one has',
      days('monthly', '2026-01-20', '2026-03-20', { repeat_on: '5' }),
      '01-20 02-05 03-05',
    ],
    [
      'never again, if the next year is too far ahead',
      days('yearly', '2026-03-24', '2030-12-31', { frequency: 10_000 }),
      '03-24',
    ],
    ['up to the last possible day', days('daily', '9999-12-30', '9999-12-31'), '12-30 12-31'],
    ['a leap day', days('yearly', '2024-02-29', '2028-12-31'), '02-29 02-28 02-28 02-28 02-29'],
  ];
  // In the case of every other week, 03-26 is a Thursday. The following week is skipped, so 03-30
  // and 04-02 are missing and 04-06 comes next.
  for (const [name, found, wanted] of cases) it(name, () => assert.equal(found, wanted));

  it('reach a year ahead of today, or of a later start', () => {
    // Months count from 0, so this is 10 March. A start on 1 March has passed, so the year counts
    // from today; one on 1 June is later and counts itself. An earlier end of the series wins over
    // both.
    const now = new Date(2026, 2, 10, 8);
    assert.equal(lastPlannedDay({ repeat_end: null }, '2026-03-01', now), '2027-03-10');
    assert.equal(lastPlannedDay({ repeat_end: null }, '2026-06-01', now), '2027-06-01');
    assert.equal(lastPlannedDay({ repeat_end: '2026-04-01' }, '2026-03-01', now), '2026-04-01');
  });
});
