import { format, parseISO } from 'date-fns';

let readClock: () => number = Date.now;

/** The current time in milliseconds. */
export function now(): number {
  return readClock();
}

/** The current day where the phone is, as "yyyy-MM-dd". */
export function today(): string {
  return format(now(), 'yyyy-MM-dd');
}

/** Stops the clock at a time, for tests: a date or a local text such as "2026-03-05 09:30". Without one it runs again. */
export function setClock(time?: Date | string): void {
  if (!time) {
    readClock = Date.now;
    return;
  }
  const stopped = (typeof time === 'string' ? parseISO(time) : time).getTime();
  readClock = () => stopped;
}
