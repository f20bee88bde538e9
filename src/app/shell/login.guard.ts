import { Injectable, inject } from '@angular/core';
import { NavigationCancel, NavigationCancellationCode, Router, type UrlTree } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthenticationService } from '@core/session/authentication.service';

/** Opens a page if a session is stored. Otherwise redirects to the remembered accounts or the login page. */
@Injectable({ providedIn: 'root' })
export class LoginGuard {
  readonly #authentication = inject(AuthenticationService);
  readonly #nav = inject(NavController);
  readonly #router = inject(Router);

  constructor() {
    // Ionic forgets the direction on each redirect, and would keep the previous page below the login page.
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
