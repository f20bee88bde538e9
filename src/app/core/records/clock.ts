// Everything starts with this file: it does without the library that `days.ts` needs.
let readClock: () => number = Date.now;

/** The current time in milliseconds. */
export function now(): number {
  return readClock();
}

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
