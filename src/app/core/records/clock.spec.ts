/*
 * Checks when a stored time counts as expired and how the phone's time is shifted to the zone of
 * the business, with hooks that restore the clock and zone because both are module state.
 */
import { isExpriedTime, momentOf, now, setClock, setZone, toTime } from './clock';
import { toDateTime } from './days';

describe('isExpriedTime', () => {
  afterEach(() => setClock());

  it.each([
    ['2026-03-05 09:30', false],
    ['2026-03-05 09:15', false],
    ['2026-03-05 08:30', true],
    ['2026-03-06 09:30', true],
  ])('at 09:30, with a limit of half an hour, %s has expired: %s', (stamp, isOver) => {
    setClock('2026-03-05 09:30');
    expect(isExpriedTime(toTime(stamp), 30 * 60 * 1000)).toBe(isOver);
  });
});

describe('now', () => {
  afterEach(() => {
    setClock();
    setZone();
    vi.unstubAllEnvs();
  });

  it.each([
    ['Pacific/Kiritimati', 'UTC', '2026-03-10 21:30:00'],
    ['Pacific/Pago_Pago', 'Asia/Kolkata', '2026-03-11 03:00:00'],
    ['Australia/Sydney', 'Australia/Perth', '2026-03-11 05:30:00'],
    ['Australia/Sydney', '', '2026-03-11 08:30:00'],
    ['Australia/Sydney', 'Nowhere/Land', '2026-03-11 08:30:00'],
  ])('shows, on a phone in %s, the time of a business in "%s"', (phone, business, shown) => {
    vi.stubEnv('TZ', phone);
    const moment = Date.parse('2026-03-10T21:30:00Z');
    // A Date fixes the real moment, while a text would be read in the stubbed zone and differ by
    // phone.
    setClock(new Date(moment));
    setZone(business);
    // On Kiritimati, 14 hours ahead of UTC, `now` subtracts 14 hours so that local formatting
    // gives 21:30, and `momentOf` adds them back.
    expect([toDateTime(), momentOf(now())]).toEqual([shown, moment]);
  });
});
