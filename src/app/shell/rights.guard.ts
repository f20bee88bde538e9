import { Injectable, inject } from '@angular/core';
import { Router, type UrlTree } from '@angular/router';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BusinessService } from '@core/people/business.service';
import { StorageService } from '@core/session/storage.service';
import { NavParamsService } from '@core/utilities/nav-params.service';

type Rule = (guard: RightsGuard) => boolean;

const business: Rule = (guard) => guard.isBusiness();
const allowed =
  (permission: string): Rule =>
  (guard) =>
    guard.isBusiness() && guard.isAllowed(permission);

/** Who may open which page. The first entry whose path begins the page's path decides; other pages are open to all. */
const RULES: readonly (readonly [path: string, rule: Rule])[] = [
  ['tabs/calendar', business],
  ['tabs/clients', allowed(TrainerConstants.CLIENTS_PERMISSION)],
  ['clients-', allowed(TrainerConstants.CLIENTS_PERMISSION)],
  ['tabs/services', allowed(TrainerConstants.SERVICES_PERMISSION)],
  ['tabs/finances', allowed(TrainerConstants.FINANCES_PERMISSION)],
  // A service is sold from a client's page too, by those who may do that.
  [
    'services-',
    (guard) =>
      guard.isBusiness() &&
      (guard.isAllowed(TrainerConstants.SERVICES_PERMISSION) ||
        (guard.isForClient() && guard.isAllowed(TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION))),
  ],
];

/** A right hides a link and guards its route: an address that somebody types gets no further than the link. */
@Injectable({ providedIn: 'root' })
export class RightsGuard {
  readonly #business = inject(BusinessService);
  readonly #storage = inject(StorageService);
  readonly #navParams = inject(NavParamsService);
  readonly #router = inject(Router);

  canOpen(path: string): boolean | UrlTree {
    const rule = RULES.find(([start]) => path.startsWith(start))?.[1];
    return !rule || rule(this) || this.#router.parseUrl('/tabs/dashboard');
  }

  isBusiness(): boolean {
    return !this.#storage.isClientApp();
  }

  isAllowed(permission: string): boolean {
    return this.#business.trainerAllowed(permission);
  }

  isForClient(): boolean {
    return Boolean(this.#navParams.state?.['client']);
  }
}
