import { Injectable } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { EMPTY, type Observable, catchError, switchMap, timer } from 'rxjs';

/** Gives the login page time to appear first. */
const PAUSE = 1000;

/** Loads the pages that follow a sign-in (`data: { isFirst: true }`) in advance. */
@Injectable({ providedIn: 'root' })
export class FirstPages implements PreloadingStrategy {
  preload({ data }: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (!data?.['isFirst']) return EMPTY;
    // If this fails, the page is loaded when it is opened.
    return timer(PAUSE).pipe(
      switchMap(load),
      catchError(() => EMPTY),
    );
  }
}
