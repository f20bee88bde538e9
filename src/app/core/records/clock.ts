// Everything starts with this file: it does without the library that `days.ts` needs.
let readClock: () => number = Date.now;

/** The time zone of the business; "" while nobody knows of one but the phone's. */
let zone = '';
let ahead = { quarter: NaN, by: 0 };

/** No clock changes but at a full quarter of an hour. */
const QUARTER = 15 * 60 * 1000;

/**
 * The current time in milliseconds, as the clocks of the business show it: read as the phone's own time it has their day
 * and hour, wherever the phone is. So has all that the business writes down.
 */
export function now(): number {
  const time = readClock();
  const quarter = Math.floor(time / QUARTER);
  if (quarter !== ahead.quarter) ahead = { quarter, by: aheadAt(quarter * QUARTER) };
  return time + ahead.by;
}

/** For what came with its time zone, and shows by the phone's. */
export const phoneNow = (): number => readClock();

export const phoneZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

/** From now on the clocks of this time zone count. Without one, or with one that this phone doesn't know, its own do. */
export function setZone(name?: string): void {
  const isKnown = (timeZone: string) => {
    try {
      return Boolean(Intl.DateTimeFormat('en', { timeZone }));
    } catch {
      return false;
    }
  };
  zone = name && isKnown(name) ? name : '';
  ahead = { quarter: NaN, by: 0 };
}

/** By how much the clocks of the business are ahead of the phone's. */
const aheadAt = (time: number): number => (!zone || zone === phoneZone() ? 0 : zoneAhead(zone, time));

const clocks = new Map<string, Intl.DateTimeFormat>();

/** The same for the clocks of another time zone than this device's own. */
export function zoneAhead(timeZone: string, time: number): number {
  const clock =
    clocks.get(timeZone) ??
    Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  clocks.set(timeZone, clock);
  return toTime(clock.format(time)) - Math.floor(time / 1000) * 1000;
}

/** The moment at which the clocks of the business show this time. */
export const momentOf = (shown: number): number => shown - aheadAt(shown - aheadAt(shown));

/** A time that is still to come was taken while the phone's clock was ahead: nobody knows how old it is. */
export function isExpriedTime(stamp?: number | null, period?: number | null): boolean {
  const since = now() - (stamp || 0);
  // Some stamps lie a moment ahead, to tell them from others.
  return since < -1000 || since > (period || 0);
}

/** A date, or a local date and time as the service writes it ("2026-03-05 09:30:00"), in milliseconds. */
export function toTime(value: Date | string): number {
  return (typeof value === 'string' ? new Date(value.replace(' ', 'T')) : value).getTime();
}

/**
 * What is so many seconds after "2026-03-05 09:30:00", by the clock on the wall: no change of the clocks comes between,
 * neither the business's nor the phone's.
 */
export const addSeconds = (time: string, seconds: number): string =>
  new Date(Date.parse(`${time.replace(' ', 'T')}Z`) + seconds * 1000)
    .toISOString()
    .slice(0, 19)
    .replace('T', ' ');

/** How far ahead of UTC a day begins first, in seconds. */
const FIRST_MIDNIGHT = 14 * 3600;

/**
 * The day that began at a time in seconds, wherever that was: the service's midnight and the phone's can be most of a day
 * apart.
 */
export const dayOfMidnight = (seconds: number): string =>
  String(new Date((seconds + FIRST_MIDNIGHT - 1) * 1000).toJSON()).slice(0, 10);

/** Stops the clock at a time, for tests: a date or a local text such as "2026-03-05 09:30". Without one it runs again. */
export function setClock(time?: Date | string): void {
  if (!time) {
    readClock = Date.now;
    return;
  }
  const stopped = toTime(time);
  readClock = () => stopped;
}
