/*
 * Maps the paths of the catalogue to its pages and its tab. The imports are dynamic, so the code
 * of a page is fetched only when its route is first needed. `satisfies` checks the entries against
 * Area but keeps the exact path names in the type.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

/**
 * There is no `.then` after the imports, so every page must be the default export of its module.
 */
export const pages = {
  'services-categories': {
    loadComponent: () => import('./services-categories/services-categories.page'),
  },
  'services-product-list': {
    loadComponent: () => import('./services-product-list/services-product-list.page'),
  },
  'services-product': {
    // The guard `mayLeave` is asked before this page is left and can stop the navigation.
    loadComponent: () => import('./services-product/services-product.page'),
    canDeactivate: [mayLeave],
  },
  'services-product-actives': {
    loadComponent: () => import('./services-product-actives/services-product-actives.page'),
  },
  'services-session-template-list': {
    loadComponent: () => import('./services-session-template-list/services-session-template-list.page'),
  },
  'services-class-template-list': {
    loadComponent: () => import('./services-class-template-list/services-class-template-list.page'),
  },
  'services-event-template': {
    loadComponent: () => import('./services-event-template/services-event-template.page'),
    canDeactivate: [mayLeave],
  },
} satisfies Area['pages'];

export const tabs = {
  services: { loadComponent: () => import('./services-menu/services-menu.page') },
} satisfies Area['tabs'];
