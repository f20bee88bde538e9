import { Injectable, inject } from '@angular/core';
import { NavigationCancel, NavigationCancellationCode, Router, type UrlTree } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthenticationService } from '@core/session/authentication.service';

/** Lets a navigation through while a session is stored; else to the remembered accounts, or to the login page. */
@Injectable({ providedIn: 'root' })
export class LoginGuard {
  readonly #authentication = inject(AuthenticationService);
  readonly #nav = inject(NavController);
  readonly #router = inject(Router);

  constructor() {
    // The framework forgets the direction at each redirect, and would keep the page before beneath the login page.
    this.#router.events.subscribe((event) => {
      if (!(event instanceof NavigationCancel) || event.code !== NavigationCancellationCode.Redirect) return;
      if (!this.#authentication.isUserLogined()) this.#nav.setDirection('root');
    });
  }

  canActivate(): true | UrlTree {
    if (this.#authentication.isUserLogined()) return true;
    return this.#router.parseUrl(
      this.#authentication.isRememberUser() ? '/authentication-remembers' : '/authentication-login',
    );
  }
}
