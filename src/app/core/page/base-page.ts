import { DestroyRef, Directive, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type ActivatedRouteSnapshot, NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';
import { onReturn } from './on-return';

/** Base of pages: `ngOnEnter` runs each time a navigation lands on the page, the first time included. */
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

  /** For the constructor of a page about the day: in the morning the app still shows what was there at night. */
  protected enterOnReturn(): void {
    onReturn(() => {
      if (this.isOnTop()) void this.ngOnEnter();
    });
  }

  /** Whether the user is here. Ask before a reply leads to another page. */
  protected isOnTop(): boolean {
    if (this.destroyed.destroyed) return false;
    let route: ActivatedRouteSnapshot | null = this.router.routerState.snapshot.root;
    while (route && route.component !== this.constructor) route = route.firstChild;
    return route !== null;
  }
}
