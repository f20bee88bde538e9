import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import { onReturn } from '@core/page/on-return';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';

const MINUTE = 60_000;

/**
 * The day that it is, "yyyy-MM-dd": also for who comes back to the app the next morning, and on a tablet that never sleeps.
 * Make it in a field.
 */
export function currentDay(): Signal<string> {
  const day = signal(toDay(now()));
  const look = () => day.set(toDay(now()));
  onReturn(look);
  const clock = setInterval(look, MINUTE);
  inject(DestroyRef).onDestroy(() => clearInterval(clock));
  return day.asReadonly();
}
