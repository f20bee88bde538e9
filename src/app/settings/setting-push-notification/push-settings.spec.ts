/*
 * Runs stored settings through readPushSettings and then toPushRequest, checking both the minutes
 * held for the form and the object sent. The stored values mix text, numbers, a zero and missing
 * keys, and the stored object is the message of a failed case.
 */
import { readPushSettings, toPushRequest } from './push-settings';

it('reads and sends the reminder time only if reminders are on', () => {
  const cases: [stored: object, minutes: number | null, sent: object][] = [
    [
      { allow_push_notify: '1', time_before_event: '30' },
      30,
      { allow_push_notify: true, time_before_event: 30 },
    ],
    [{ allow_push_notify: 'on' }, 10, { allow_push_notify: true, time_before_event: 10 }],
    [{ allow_push_notify: 1, time_before_event: 0 }, 10, { allow_push_notify: true, time_before_event: 10 }],
    [{ allow_push_notify: '0', time_before_event: '30' }, 10, { allow_push_notify: false }],
    [{}, 10, { allow_push_notify: false }],
  ];
  for (const [stored, minutes, sent] of cases) {
    const push = readPushSettings(stored);
    expect([push.time_before_event, toPushRequest(push)], JSON.stringify(stored)).toEqual([minutes, sent]);
  }
});
