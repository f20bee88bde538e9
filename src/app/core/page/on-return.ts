import { DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, fromEvent } from 'rxjs';

/** Runs each time that the user comes back to the app, perhaps after hours: no navigation tells of that. */
export function onReturn(run: () => void): void {
  const document = inject(DOCUMENT);
  fromEvent(document, 'visibilitychange')
    .pipe(
      filter(() => !document.hidden),
      takeUntilDestroyed(),
    )
    .subscribe(run);
}
