/*
 * Checks what `busyTimes` finds for one trainer around one day. The `before` hook fills a new
 * service once, and the rows of the table only read from it, so they don't depend on each other's
 * order. They do share the same records: one added for a new row can show up in the others. Each
 * row compares the names found, joined in the order in which they are returned.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { addSeconds } from '../../src/app/core/records/clock.ts';
import type { Context, Service } from '../core/context.ts';
import { events, newBooking, newEvent } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { messages } from '../messaging/message-record.ts';
import { firstOwner } from '../testing/business.ts';
import { openService } from '../testing/service.ts';
import { busyTimes } from './busy-times.ts';
import type { BusyTime } from './busy-times.ts';
import { secondsAt, timeSlots } from './time-slot-record.ts';

const DAY = '2027-03-28';
const trainer_id = 'lena';
let context: Context;
let close: () => Promise<void>;

const addEvent = (time: string, description: string, changes: Partial<Event> = {}) =>
  events(context).add(
    newEvent({ date: `${DAY} ${time}:00`, duration: 3600, trainer_id, description, ...changes }),
  );

function request(time: string, client_id: string, status: string): void {
  const asked = { date: `${DAY} ${time}:00`, duration: 3600, trainer_id, status };
  const message = { client_id, subject: '', text: '', date: '', is_read: 1, request: asked } as const;
  messages(context).add({ ...message, from: 'client', type: 'message' });
}

function addTimeSlot(from: string, to: string, block_description: string, is_blocked: 0 | 1 = 1): void {
  const times = { seconds_from: secondsAt(from), seconds_to: secondsAt(to), wholeday: 0 } as const;
  const slot = { date: DAY, block_description, is_blocked, trainer_id, created_by: null, ...times };
  timeSlots(context).add({ ...slot, series: null, recurrence: null });
}

before(async () => {
  let service: Service | undefined;
  const opened = await openService({
    now: () => new Date(2027, 2, 1, 8),
    fill: (filled) => (service = filled),
  });
  close = opened.close;
  assert.ok(service);
  context = firstOwner(service);
  const [ana = '', ben = ''] = context.clients.all().map(({ id }) => id);

  addEvent('10:00', 'Yoga');
  // These three are all at 12:00 and must stay out of the row from 11:00 to 14:00: one is
  // cancelled, one belongs to another trainer and one has none.
  addEvent('12:00', 'Cancelled', { cancelled: 1 });
  addEvent('12:00', "Another trainer's", { trainer_id: 'tom' });
  addEvent('12:00', "Nobody's", { trainer_id: null });
  addEvent('23:30', 'Late');
  request('14:00', ana, '1');
  // Not approved, or the row from 14:59 would name it too.
  request('15:00', ana, '');
  request('16:00', ben, '1');
  // The approved request of the same client runs from 16:00 to 17:00 and overlaps this event,
  // which ends at 17:15, so only the event is found.
  addEvent('16:15', 'Booked from the calendar', { bookings: [newBooking(context, ben)] });
  addTimeSlot('08:00', '20:00', 'Hours', 0);
  addTimeSlot('18:00', '19:00', 'Dinner');
  addTimeSlot('20:00', '24:00', 'Evening');
});
after(() => close());

const nameOf = ({ event, request, unavailable }: BusyTime) =>
  event?.description ?? unavailable?.block_description ?? `request for ${request?.date.slice(11, 16)}`;

describe('a trainer has', () => {
  // A period ends just before its second time: Yoga at 10:00 is found until 10:01, but not until
  // 10:00.
  const cases: readonly [from: string, to: string, expected: string][] = [
    ['09:00', '10:00', ''],
    ['09:00', '10:01', 'Yoga'],
    ['10:15', '10:30', 'Yoga'],
    ['11:00', '14:00', ''],
    ['14:59', '16:00', 'request for 14:00'],
    ['16:00', '17:30', 'Booked from the calendar'],
    ['17:30', '18:30', 'Dinner'],
    ['19:00', '20:00', ''],
    ['23:00', '24:00', 'Late, Evening'],
    ['24:00', '24:30', 'Late'],
    ['24:30', '25:00', ''],
  ];
  // Hours from 24 on fall on the next day: "24:30" is 88200 seconds, so 2027-03-29 00:30:00. Late
  // ends exactly then.
  const at = (time: string) => addSeconds(`${DAY} 00:00:00`, secondsAt(time));
  for (const [from, to, expected] of cases)
    it(`${expected || 'nothing'} from ${from} to ${to}`, () => {
      const found = busyTimes(context, trainer_id, { from: at(from), to: at(to) });
      assert.equal(found.map(nameOf).join(', '), expected);
    });
});
