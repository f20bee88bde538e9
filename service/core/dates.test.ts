/*
 * Checks that local times survive being written, read back and converted between zones, and that
 * malformed input is rejected. One test changes the time zone of the whole process and has to
 * restore it for the tests after it.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { addSeconds } from '../../src/app/core/records/clock.ts';
import { dateOf, dayOf, momentIn, shownIn, timeIn, timeOf } from './dates.ts';

it('reads the days and times that it writes, and nothing else', () => {
  const moment = new Date(2028, 1, 29, 7, 5, 9);
  assert.equal(timeOf(moment), '2028-02-29 07:05:09');
  assert.deepEqual(dateOf(timeOf(moment)), moment);
  assert.deepEqual(dateOf(dayOf(moment)), new Date(2028, 1, 29));
  // `Date` would roll some of these over: 29 February 2026 into 1 March, and 0 January into 31
  // December.
  const invalid = [
    '',
    'today',
    '2026-02-29',
    '2026-13-01',
    '2026-01-00',
    '2026-01-01 24:00:00',
    '2026-01-01 09:30',
  ];
  for (const text of invalid) assert.ok(Number.isNaN(dateOf(text).getTime()), text);
  assert.throws(() => dayOf(dateOf('today')), RangeError);
});

it('converts to the time of other zones, even when clocks change', () => {
  const { TZ } = process.env;
  // Berlin's clocks go back between the first two moments, so both are 02:30 there. In the last
  // row, Macquarie's clocks change hours later: a single correction uses +10 and gives 11:00Z, and
  // only the second finds +11 and 10:00Z.
  for (const [machine, business, moment, shown] of [
    ['Europe/Berlin', 'Australia/Eucla', '2026-10-25T00:30:00Z', '2026-10-25 09:15:00'],
    ['Europe/Berlin', 'Australia/Eucla', '2026-10-25T01:30:00Z', '2026-10-25 10:15:00'],
    ['Etc/UTC', 'Antarctica/Macquarie', '2026-04-04T10:00:00Z', '2026-04-04 21:00:00'],
  ] as const) {
    process.env['TZ'] = machine;
    assert.equal(shownIn(business, Date.parse(moment) / 1000), shown);
    assert.deepEqual(momentIn(business, shown), new Date(moment));
  }
  // Assigning undefined would store the text "undefined".
  if (TZ === undefined) delete process.env['TZ'];
  else process.env['TZ'] = TZ;
});

it('an event ends at the right local time, even when clocks change', () => {
  // 90 minutes are added to the clock time shown, even if that day skips or repeats an hour.
  for (const day of ['2026-03-29', '2026-10-25', '2026-04-05'])
    assert.equal(addSeconds(`${day} 01:30:00`, 5400), `${day} 03:00:00`);
  assert.equal(addSeconds('2026-12-31 23:30:00', 3600), '2027-01-01 00:30:00');
});

it('times are read in every format that requests use', () => {
  const cases = {
    '09:30 AM': '09:30:00',
    '12:05 am': '00:05:00',
    '6:00 pm': '18:00:00',
    '18:45': '18:45:00',
  };
  for (const [text, time] of Object.entries(cases)) assert.equal(timeIn(text), time);
  // With am or pm, hours run from 1 to 12, so 13 and 0 fail.
  for (const text of ['', '24:00', '13:00 pm', '0:10 am', '9:75', null]) assert.equal(timeIn(text), null);
});
