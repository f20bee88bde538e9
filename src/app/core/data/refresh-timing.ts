import { AppConstants } from '@core/constants/app.constants';
import { isExpriedTime } from '@core/records/clock';

/** How long the last load of each slice or signal took, in milliseconds. */
const loadTimes = new WeakMap<object, number>();

/**
 * The shortest pause between two loads, as a multiple of how long the last one took. Loading then takes at
 * most 5% of the time.
 */
const PAUSE_FACTOR = 20;

/** Measures how long a load takes. `kept` is the slice or signal that stores the result. */
export async function timed<T>(kept: object, reading: Promise<T>): Promise<T> {
  const start = performance.now();
  try {
    return await reading;
  } finally {
    loadTimes.set(kept, performance.now() - start);
  }
}

/**
 * Whether to reload data in the background when the user returns to it, as others may have changed it. Not if
 * it was loaded a moment ago (a longer moment if loading is slow), and not while offline.
 */
export function shouldRefresh(kept: object, readAt: number): boolean {
  const pause = Math.max(AppConstants.TIME_REFRESH_15SECONDS, PAUSE_FACTOR * (loadTimes.get(kept) ?? 0));
  return navigator.onLine && isExpriedTime(readAt, pause);
}
