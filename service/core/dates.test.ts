import assert from 'node:assert/strict';
import { it } from 'node:test';
import { dateOf, dayOf, timeOf } from './dates.ts';

it('reads days and times as it writes them, and takes nothing else for one', () => {
  const moment = new Date(2028, 1, 29, 7, 5, 9);
  assert.equal(timeOf(moment), '2028-02-29 07:05:09');
  assert.deepEqual(dateOf(timeOf(moment)), moment);
  assert.deepEqual(dateOf(dayOf(moment)), new Date(2028, 1, 29));
  const wrong = [
    '',
    'today',
    '2026-02-29',
    '2026-13-01',
    '2026-01-00',
    '2026-01-01 24:00:00',
    '2026-01-01 09:30',
  ];
  for (const text of wrong) assert.ok(Number.isNaN(dateOf(text).getTime()), text);
  assert.throws(() => dayOf(dateOf('today')), RangeError);
});
