import { AppConstants } from '@core/constants/app.constants';
import { isExpriedTime } from '@core/records/clock';

/** How long the last read of something took. */
const lasted = new WeakMap<object, number>();

/** The share of the time that a page which is visited again and again may spend reading. */
const SHARE = 20;

/** Notes how long a read takes, by the slice or signal that keeps what it brings. */
export async function timed<T>(kept: object, reading: Promise<T>): Promise<T> {
  const start = performance.now();
  try {
    return await reading;
  } finally {
    lasted.set(kept, performance.now() - start);
  }
}

/**
 * Whether to read something quietly again that the user returns to: others may have changed it. Not while it has just been
 * read, which on a slow line and of a long list lasts longer, and not without a network.
 */
export function shouldRefresh(kept: object, readAt: number): boolean {
  const pause = Math.max(AppConstants.TIME_REFRESH_15SECONDS, SHARE * (lasted.get(kept) ?? 0));
  return navigator.onLine && isExpriedTime(readAt, pause);
}
