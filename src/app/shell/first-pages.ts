import { Injectable } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { EMPTY, type Observable, catchError, switchMap, timer } from 'rxjs';

/** The login page is drawn, and people look for their password. */
const PAUSE = 1000;

/** Fetches the pages that follow a sign-in (`data: { isFirst: true }`) before it, so that nobody waits for them then. */
@Injectable({ providedIn: 'root' })
export class FirstPages implements PreloadingStrategy {
  preload({ data }: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (!data?.['isFirst']) return EMPTY;
    // Whoever needs a page that couldn't be fetched asks for it again.
    return timer(PAUSE).pipe(
      switchMap(load),
      catchError(() => EMPTY),
    );
  }
}
