/*
 * Moves a simulated clock through hours in which local time repeats or a day begins, and compares
 * the work that `passTime` ran with what was due. The service reads the time from `now`, which
 * each test advances in steps of five minutes. A single area notes when its `daily` and
 * `runScheduled` are called for one business.
 */
import assert from 'node:assert/strict';
import { after, it } from 'node:test';
import { firstOwner } from '../testing/business.ts';
import { openService } from '../testing/service.ts';
import type { Service } from './context.ts';
import { dateOf, dayOf } from './dates.ts';
import { passTime } from './pass-time.ts';

/**
 * The service reads this through a closure, so assigning to it is enough to move its clock.
 */
let now = new Date();
let service: Service | undefined;
const running = await openService({
  now: () => now,
  fill: (filled) => {
    service = filled;
  },
});
after(() => running.close());

const MINUTE = 60_000;

for (const [event, { zones, from, hours, due, days }] of Object.entries({
  // At 3:00, the clocks went back to 2:00.
  'the clocks go back': {
    zones: ['Australia/Sydney'],
    from: '2026-04-04T13:30:00Z',
    hours: 5,
    due: '2026-04-05 02:30:00',
    days: ['2026-04-05 00:30'],
  },
  'the business moves west': {
    zones: ['Australia/Sydney', 'Australia/Perth'],
    from: '2026-07-01T00:00:00Z',
    hours: 6,
    due: '2026-07-01 12:30:00',
    days: ['2026-07-01 10:00'],
  },
  'midnight is at half past the hour in UTC': {
    zones: ['Asia/Kolkata'],
    from: '2026-03-10T18:00:00Z',
    hours: 2,
    due: '2026-03-11 00:10:00',
    days: ['2026-03-10 23:30', '2026-03-11 00:00'],
  },
}))
  it(`does scheduled work once and on time when ${event}`, () => {
    assert.ok(service);
    const business = firstOwner(service).business.id;
    const [begunDays, sent]: [string[], string[]] = [[], []];
    const runDueWork = passTime(service, [
      {
        codes: {},
        // The first run counts as the start of a day, so each list of expected days begins with
        // the local time of `from`.
        daily: (context) => {
          if (context.business.id === business)
            begunDays.push(`${dayOf(context.now)} ${context.now.toTimeString().slice(0, 5)}`);
        },
        runScheduled: (context, since) => {
          const time = dateOf(due);
          // Leaving out `since` but including `now` means that consecutive runs neither overlap
          // nor leave a gap.
          if (context.business.id === business && since < time && time <= context.now) sent.push(due);
        },
      },
    ]);
    for (let minute = 0; minute < hours * 60; minute += 5) {
      now = new Date(Date.parse(from) + minute * MINUTE);
      // Divides the hours evenly among the zones: with two zones in six hours, minute 175 gives
      // 0.97 and so the first, minute 180 gives 1 and so the second.
      const timezone = zones[Math.floor((minute / 60 / hours) * zones.length)];
      service.accounts.businesses.change(business, { timezone });
      runDueWork();
    }
    // In the first two cases, the clock passes the due time twice, such as 12:30 in Sydney and two
    // hours later in Perth, yet it may be sent only once.
    assert.deepEqual([begunDays, sent], [days, [due]]);
  });
