import { signal } from '@angular/core';
import { onReturn } from '@core/page/on-return';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';

/**
 * Tells the day that it is, "yyyy-MM-dd". What is computed with it is computed again for who comes back to the app the next
 * morning. Make it in a field.
 */
export function currentDay(): () => string {
  const returns = signal(0);
  onReturn(() => returns.update((times) => times + 1));
  return () => {
    returns();
    return toDay(now());
  };
}
