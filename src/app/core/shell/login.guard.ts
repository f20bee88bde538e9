import { Injectable, inject } from '@angular/core';
import { Router, type UrlTree } from '@angular/router';
import { AuthenticationService } from '@core/session/authentication.service';

/** Lets a navigation through while a session is stored; else to the remembered accounts, or to the login page. */
@Injectable({ providedIn: 'root' })
export class LoginGuard {
  readonly #authentication = inject(AuthenticationService);
  readonly #router = inject(Router);

  canActivate(): boolean | UrlTree {
    if (this.#authentication.isUserLogined()) return true;
    return this.#router.parseUrl(
      this.#authentication.isRememberUser() ? '/authentication-remembers' : '/authentication-login',
    );
  }
}
