import { DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, fromEvent, merge, throttleTime } from 'rxjs';

/** Several events come when a tab is opened again. */
const AT_ONCE = 100;

/**
 * Runs each time that the user comes back to the app, perhaps after hours, or from another window beside it, and when there
 * is a connection again: no navigation tells of that.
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
