/*
 * Checks until when a booking can be cancelled, and how that is worded before and after booking.
 * Most cases start from one fixed time, 9:00 on Thursday 5 March 2026, and place the event some
 * hours after it, so that each deadline can be worked out by hand.
 */
import { cancelNotice, cancelWindow } from './cancel-window';

/**
 * Months count from 0, so 2 is March.
 */
const now = new Date(2026, 2, 5, 9);
const lesson = (hoursAhead: number, amount: number, unit: string | null) => ({
  is_class: true,
  start: new Date(now.getTime() + hoursAhead * 3_600_000),
  class_cancellation_policy: amount,
  class_cancellation_policy_type: unit,
});

// A deadline that is exactly now still counts as open, as in the second row. In the last row the
// unit is missing and minutes are assumed: the class is 60 minutes away, less than 90.
it.each([
  [23, 24, 'hours', "Sorry, you can't cancel this class due to the 24 hour(s) cancellation policy"],
  [24, 24, 'hours', ''],
  [47, 2, 'days', "Sorry, you can't cancel this class due to the 2 day(s) cancellation policy"],
  [1, 0, 'hours', ''],
  [1, 90, null, "Sorry, you can't cancel this class due to the 90 minute(s) cancellation policy"],
])('explains, %i hours before the start, a policy of %i %s', (ahead, amount, unit, text) => {
  expect(cancelWindow(lesson(ahead, amount, unit), now)).toEqual({ isClosed: Boolean(text), text });
});

it('keeps the time that a client had when booking, unless the new policy is better', () => {
  // The class starts at 12:00 and the client was promised 2 hours, so 10:00. A policy of 24 hours
  // doesn't shorten that, while one of 1 hour extends it to 11:00.
  const booked = (amount: number) => ({ ...lesson(3, amount, 'hours'), agreed_cancellation: 2 * 3600 });
  expect(cancelWindow(booked(24), now).isClosed).toBe(false);
  expect(cancelNotice(booked(24), now)).toBe('You can cancel until Thursday 5 March, 10:00\u00a0AM.');
  expect(cancelNotice(booked(1), now)).toBe('You can cancel until Thursday 5 March, 11:00\u00a0AM.');
  expect(cancelWindow(booked(24), new Date(2026, 2, 5, 11)).text).toBe(
    'Sorry, you could only cancel this class until Thursday 5 March, 10:00\u00a0AM',
  );
});

it.each([
  [24, 24, 'You can cancel until Thursday 5 March, 9:00\u00a0AM.'],
  [23, 24, "Once booked, this class can't be cancelled."],
  [1, 0, ''],
])('explains, before booking a class in %i hours, a policy of %i hours', (ahead, amount, text) => {
  expect(cancelNotice(lesson(ahead, amount, 'hours'), now)).toBe(text);
});

it('tells waiting clients that the deadline also applies to late spots', () => {
  expect(cancelNotice(lesson(26, 24, 'hours'), now, { isWaiting: true })).toBe(
    "You can't cancel after Thursday 5 March, 11:00\u00a0AM, even if you get the spot later.",
  );
});

it('has one deadline for all sessions', () => {
  // The session starts at 10:00, so 1.5 hours put the deadline at 8:30, which has passed. Without
  // hours, it can be cancelled until the start.
  const session = { ...lesson(1, 0, null), is_class: false };
  expect(cancelWindow(session, now, 1.5).text).toBe(
    "Sorry, you can't cancel this session due to the 1.5 hour(s) cancellation policy",
  );
  expect(cancelWindow(session, now).isClosed).toBe(false);
  expect([cancelNotice(session, now, { sessionHours: 1.5 }), cancelNotice(session, now)]).toEqual([
    "Once booked, this session can't be cancelled.",
    '',
  ]);
});

it.each([
  ['2027-03-28', 'Saturday 27 March'],
  ['2027-10-31', 'Saturday 30 October'],
])('ends at the same time of day even if the clocks change before the class, as on %s', (day, before) => {
  vi.stubEnv('TZ', 'Europe/London');
  // Parsed after the time zone is set, so 10:00 is London time. The deadline is 10:00 on the day
  // before, although 23 hours lie between them in March and 25 in October.
  const start = new Date(`${day}T10:00`);
  const event = { ...lesson(0, 24, 'hours'), start };
  expect(cancelNotice(event, start.getTime() - 48 * 3_600_000)).toBe(
    `You can cancel until ${before}, 10:00\u00a0AM.`,
  );
  vi.unstubAllEnvs();
});
