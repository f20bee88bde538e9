import { inject } from '@angular/core';
import { Router, type UrlTree } from '@angular/router';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BusinessService } from '@core/people/business.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { type HideSwitch, isHidden } from '@core/session/is-hidden';
import { StorageService } from '@core/session/storage.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { LoginGuard } from './login.guard';

/** Whom a page is for: lets them in, and tells all others where to go. It is asked before anything of the page loads. */
export type People = () => true | UrlTree | Promise<true | UrlTree>;

const isBusiness = (): boolean => !inject(StorageService).isClientApp();
const isAllowed = (permission: string): boolean => inject(BusinessService).trainerAllowed(permission);
const isForClient = (): boolean => Boolean(inject(NavParamsService).state?.['client']);

/** Those of the signed-in users who pass the test. */
function members(isWelcome: () => boolean, elsewhere = '/tabs/dashboard'): () => true | UrlTree {
  return () => {
    const answer = anybody();
    return answer !== true || isWelcome() ? answer : inject(Router).parseUrl(elsewhere);
  };
}

/** Clients, and those whom a link brings before they have signed in as one. */
export const clientsToBe: People = () => {
  const isTrainer = inject(AuthenticationService).isUserLogined() && isBusiness();
  return isTrainer ? inject(Router).parseUrl('/tabs/dashboard') : true;
};

/** For signing in and up. Somebody who has done so can't mean these pages by the browser's back. */
export const visitors: People = () => {
  const router = inject(Router);
  const isBack = router.currentNavigation()?.trigger === 'popstate';
  return isBack && inject(AuthenticationService).isUserLogined() ? router.parseUrl('/tabs/dashboard') : true;
};

/** Anybody who is signed in. */
export const anybody = (): true | UrlTree => inject(LoginGuard).canActivate();

/** Where the app begins. Visitors don't come to the login page by way of one that is closed to them. */
export const start = (): string | UrlTree => {
  const answer = anybody();
  return answer === true ? '/tabs/dashboard' : answer;
};

export const clients = members(() => !isBusiness());

/** Clients, unless their business hides this from them. */
export const clientsUnlessHidden =
  (hidden: HideSwitch): People =>
  async () => {
    const [answer, router] = [clients(), inject(Router)];
    return answer === true && (await isHidden(hidden)) ? router.parseUrl('/tabs/dashboard') : answer;
  };

/** The same for pages about money, which the members of a family leave to its main account. */
export const payersUnlessHidden =
  (hidden: HideSwitch): People =>
  () => {
    const isMember = Boolean(inject(StorageService).getUser().parent_family_account_id);
    return !isBusiness() && isMember
      ? inject(Router).parseUrl('/tabs/dashboard')
      : clientsUnlessHidden(hidden)();
  };

/** Clients, and those of the business who may write to them. */
export const messengers = members(() => !isBusiness() || isAllowed(TrainerConstants.MESSAGING_PERMISSION));

/** The owner and all staff. */
export const business = members(isBusiness);

/** The owner, and the staff who have the right. */
const staffWith = (permission: string, elsewhere?: string): People =>
  members(() => isBusiness() && isAllowed(permission), elsewhere);

export const clientStaff = staffWith(TrainerConstants.CLIENTS_PERMISSION);
export const serviceStaff = staffWith(TrainerConstants.SERVICES_PERMISSION);
export const financeStaff = staffWith(TrainerConstants.FINANCES_PERMISSION);
export const settingsStaff = staffWith(TrainerConstants.SETTINGS_PERMISSION, '/setting-menu');

/** A service is sold from a client's page too, by those who may do that. */
export const sellers = members(
  () =>
    isBusiness() &&
    (isAllowed(TrainerConstants.SERVICES_PERMISSION) ||
      (isForClient() && isAllowed(TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION))),
);
