/*
 * Checks that an end is calculated in wall-clock time, even at 02:30, which Los Angeles skips that
 * night.
 */
import { EventModel } from './event.model';

it('ends at the right local time, even when clocks change', () => {
  vi.stubEnv('TZ', 'America/Los_Angeles');
  const event = new EventModel({ date: '2026-03-08 01:30:00', duration: 3600 });
  expect(event.end).toBe('2026-03-08 02:30:00');
  vi.unstubAllEnvs();
});
