import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import { onReturn } from '@core/page/on-return';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';

const MINUTE = 60_000;

/**
 * Returns the current day, "yyyy-MM-dd". It is updated at midnight and when the user returns to the app. Call this in
 * a field initialiser.
 */
export function currentDay(): Signal<string> {
  const day = signal(toDay(now()));
  const update = () => day.set(toDay(now()));
  onReturn(update);
  const clock = setInterval(update, MINUTE);
  inject(DestroyRef).onDestroy(() => clearInterval(clock));
  return day.asReadonly();
}
