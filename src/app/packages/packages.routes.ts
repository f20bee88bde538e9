/*
 * Maps paths to pages that are loaded on demand, separately for whole pages and for the tabs of a
 * client's services. `satisfies` checks both maps against `Area` and still keeps their exact keys
 * in the types.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  'services-membership-list': {
    // There is no `.then` to pick a class, so each page module has to export its component as the
    // default.
    loadComponent: () => import('./services-membership-list/services-membership-list.page'),
  },
  'services-membership': {
    // Leaving this page runs the `mayLeave` guard first, as for `services-package`. The other
    // pages have no guard.
    loadComponent: () => import('./services-membership/services-membership.page'),
    canDeactivate: [mayLeave],
  },
  'services-membership-actives': {
    loadComponent: () => import('./services-membership-actives/services-membership-actives.page'),
  },
  'services-package-list': {
    loadComponent: () => import('./services-package-list/services-package-list.page'),
  },
  'services-package': {
    loadComponent: () => import('./services-package/services-package.page'),
    canDeactivate: [mayLeave],
  },
  'services-package-actives': {
    loadComponent: () => import('./services-package-actives/services-package-actives.page'),
  },
} satisfies Area['pages'];

export const tabs = {
  'clients-services/memberships': {
    loadComponent: () => import('./clients-memberships/clients-memberships.page'),
  },
  'clients-services/packages': { loadComponent: () => import('./clients-packages/clients-packages.page') },
} satisfies Area['tabs'];
