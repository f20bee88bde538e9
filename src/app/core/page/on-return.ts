import { DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, fromEvent, merge, throttleTime } from 'rxjs';

/** Reopening a tab fires several events within this time, in milliseconds. */
const AT_ONCE = 100;

/**
 * Runs a function whenever the user returns to the app or window, or the connection is back. None of these
 * cause a navigation, so pages wouldn't notice otherwise.
 */
export function onReturn(run: () => void): void {
  const document = inject(DOCUMENT);
  merge(fromEvent(document, 'visibilitychange'), fromEvent(window, 'focus'), fromEvent(window, 'online'))
    .pipe(
      filter(() => !document.hidden),
      throttleTime(AT_ONCE),
      takeUntilDestroyed(),
    )
    .subscribe(run);
}
