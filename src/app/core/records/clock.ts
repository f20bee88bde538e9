// Keep this file free of imports: it loads before everything else, and `days.ts` needs a whole library.
let readClock: () => number = Date.now;

/** The time zone of the business, or "" to use the device's. */
let zone = '';
let isOfClient = false;
let offset = { quarter: NaN, by: 0 };

/** Clocks only change on the quarter hour. */
const QUARTER = 15 * 60 * 1000;

/**
 * The current time of the business in milliseconds. Formatted as local time, it shows the day and hour at the
 * business, wherever the device is. Dates and times stored by the business work the same way.
 */
export function now(): number {
  const time = readClock();
  const quarter = Math.floor(time / QUARTER);
  if (quarter !== offset.quarter) offset = { quarter, by: offsetAt(quarter * QUARTER) };
  return time + offset.by;
}

/** The device's real time, for times that come with a time zone. */
export const phoneNow = (): number => readClock();

/**
 * The time by which workouts and meals have their day. Clients may live far from the business, so theirs follow their phone. A trainer
 * on holiday still works for clients at home.
 */
export const trainingNow = (): number => (isOfClient ? readClock() : now());

export const phoneZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

/**
 * Sets the time zone of the business, and whether this is a client's device. Without a zone, or if the device doesn't know
 * it, the device's own is used.
 */
export function setZone(name?: string, isClient = false): void {
  const isKnown = (timeZone: string) => {
    try {
      return Boolean(Intl.DateTimeFormat('en', { timeZone }));
    } catch {
      return false;
    }
  };
  zone = name && isKnown(name) ? name : '';
  isOfClient = isClient;
  offset = { quarter: NaN, by: 0 };
}

/** How far the clocks of the business are ahead of the device's, in milliseconds. */
const offsetAt = (time: number): number => (!zone || zone === phoneZone() ? 0 : zoneAhead(zone, time));

const clocks = new Map<string, Intl.DateTimeFormat>();

/** The same for any time zone. */
export function zoneAhead(timeZone: string, time: number): number {
  const clock =
    clocks.get(timeZone) ??
    Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  clocks.set(timeZone, clock);
  return toTime(clock.format(time)) - Math.floor(time / 1000) * 1000;
}

/** Converts a time as shown by the clocks of the business into the real time. */
export const momentOf = (shown: number): number => shown - offsetAt(shown - offsetAt(shown));

/**
 * A time in the future counts as expired too: it was saved while the device's clock was fast, so its age is
 * unknown.
 */
export function isExpriedTime(stamp?: number | null, period?: number | null): boolean {
  const since = now() - (stamp || 0);
  // Some times are stored a moment ahead, to make them unique.
  return since < -1000 || since > (period || 0);
}

/** Converts a date, or a local time from the service such as "2026-03-05 09:30:00", into milliseconds. */
export function toTime(value: Date | string): number {
  return (typeof value === 'string' ? new Date(value.replace(' ', 'T')) : value).getTime();
}

/**
 * Adds seconds to a time such as "2026-03-05 09:30:00". Clock changes are ignored, both the business's and
 * the device's.
 */
export const addSeconds = (time: string, seconds: number): string =>
  new Date(Date.parse(`${time.replace(' ', 'T')}Z`) + seconds * 1000)
    .toISOString()
    .slice(0, 19)
    .replace('T', ' ');

/** The earliest time zone is 14 hours ahead of UTC. In seconds. */
const FIRST_MIDNIGHT = 14 * 3600;

/**
 * Returns the day that started at a given time in seconds. The time may be midnight in any time zone from Hawaii
 * to New Zealand, as the service and the device can be most of a day apart.
 */
export const dayOfMidnight = (seconds: number): string =>
  String(new Date((seconds + FIRST_MIDNIGHT - 1) * 1000).toJSON()).slice(0, 10);

/**
 * For tests: stops the clock at a date or a local time such as "2026-03-05 09:30". Without one, it runs
 * again.
 */
export function setClock(time?: Date | string): void {
  if (!time) {
    readClock = Date.now;
    return;
  }
  const stopped = toTime(time);
  readClock = () => stopped;
}
