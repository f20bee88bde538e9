import { DestroyRef, Directive, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type ActivatedRouteSnapshot, NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';
import { isPageCovered } from '@core/feedback/overlays';
import { onReturn } from './on-return';

/**
 * The base class of all pages. `ngOnEnter` runs whenever the user navigates to the page, including the first
 * time.
 */
@Directive()
export abstract class BasePage {
  protected readonly router = inject(Router);
  protected readonly destroyed = inject(DestroyRef);

  constructor() {
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(() => {
        if (this.isOnTop()) this.ngOnEnter();
      });
  }

  abstract ngOnEnter(): void | Promise<void>;

  /**
   * Call this in the constructor of a page that depends on the day, as the app may be reopened the next
   * morning.
   */
  protected enterOnReturn(): void {
    onReturn(() => {
      if (this.isOnTop()) void this.ngOnEnter();
    });
  }

  /**
   * Calls `load` when the user returns to the app, as others may have changed what the page shows. Not while a modal or
   * dialog is open, as that was opened with the previous data.
   */
  protected reloadOnReturn(load: () => unknown): void {
    onReturn(() => {
      if (navigator.onLine && this.isOnTop() && !isPageCovered()) load();
    });
  }

  /** Whether the user is still on this page. Check this before a response opens another page. */
  protected isOnTop(): boolean {
    if (this.destroyed.destroyed) return false;
    let route: ActivatedRouteSnapshot | null = this.router.routerState.snapshot.root;
    while (route && route.component !== this.constructor) route = route.firstChild;
    return route !== null;
  }
}
