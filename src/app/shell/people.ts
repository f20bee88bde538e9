import { inject } from '@angular/core';
import { Router, type UrlTree } from '@angular/router';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BusinessService } from '@core/people/business.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { type HideSwitch, isHidden } from '@core/session/is-hidden';
import { StorageService } from '@core/session/storage.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { LoginGuard } from './login.guard';

/** Decides who can open a page, and redirects everyone else. Runs before any part of the page loads. */
export type PageGuard = () => true | UrlTree | Promise<true | UrlTree>;

const isBusiness = (): boolean => !inject(StorageService).isClientApp();
const isAllowed = (permission: string): boolean => inject(BusinessService).trainerAllowed(permission);
const isForClient = (): boolean => Boolean(inject(NavParamsService).state?.['client']);

/** Allows the signed-in users who pass the test. */
function members(hasAccess: () => boolean, redirect = '/tabs/dashboard'): () => true | UrlTree {
  return () => {
    const answer = signedInUsers();
    return answer !== true || hasAccess() ? answer : inject(Router).parseUrl(redirect);
  };
}

/** Clients, and visitors who open a link before signing in as a client. */
export const clientsAndVisitors: PageGuard = () => {
  const isTrainer = inject(AuthenticationService).isUserLogined() && isBusiness();
  return isTrainer ? inject(Router).parseUrl('/tabs/dashboard') : true;
};

/** Visitors, for the pages to sign in and sign up. Signed-in users can't go back to these pages. */
export const visitors: PageGuard = () => {
  const router = inject(Router);
  const isBack = router.currentNavigation()?.trigger === 'popstate';
  return isBack && inject(AuthenticationService).isUserLogined() ? router.parseUrl('/tabs/dashboard') : true;
};

/** All signed-in users. */
export const signedInUsers = (): true | UrlTree => inject(LoginGuard).canActivate();

/** The first page. Visitors go directly to the login page, without trying a closed page first. */
export const start = (): string | UrlTree => {
  const answer = signedInUsers();
  return answer === true ? '/tabs/dashboard' : answer;
};

export const clients = members(() => !isBusiness());

/** Clients, unless their business hides this page. */
export const clientsUnlessHidden =
  (hidden: HideSwitch): PageGuard =>
  async () => {
    const [answer, router] = [clients(), inject(Router)];
    return answer === true && (await isHidden(hidden)) ? router.parseUrl('/tabs/dashboard') : answer;
  };

/** Like `clientsUnlessHidden`, but for pages about money. In a family, only the master account can open these. */
export const payersUnlessHidden =
  (hidden: HideSwitch): PageGuard =>
  () => {
    const isMember = Boolean(inject(StorageService).getUser().parent_family_account_id);
    return !isBusiness() && isMember
      ? inject(Router).parseUrl('/tabs/dashboard')
      : clientsUnlessHidden(hidden)();
  };

/** Clients, and staff who can send them messages. */
export const messagingUsers = members(
  () => !isBusiness() || isAllowed(TrainerConstants.MESSAGING_PERMISSION),
);

/** The owner and all staff. */
export const business = members(isBusiness);

/** The owner, and staff with this permission. */
const staffWith = (permission: string, redirect?: string): PageGuard =>
  members(() => isBusiness() && isAllowed(permission), redirect);

export const clientStaff = staffWith(TrainerConstants.CLIENTS_PERMISSION);
export const serviceStaff = staffWith(TrainerConstants.SERVICES_PERMISSION);
export const financeStaff = staffWith(TrainerConstants.FINANCES_PERMISSION);
export const settingsStaff = staffWith(TrainerConstants.SETTINGS_PERMISSION, '/setting-menu');

/**
 * Staff with the permission for services. From a client's page, the permission for the client's packages and memberships
 * is enough.
 */
export const sellers = members(
  () =>
    isBusiness() &&
    (isAllowed(TrainerConstants.SERVICES_PERMISSION) ||
      (isForClient() && isAllowed(TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION))),
);
