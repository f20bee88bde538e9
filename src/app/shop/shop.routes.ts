import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'stores-booking-menu': { loadComponent: () => import('./menu/stores-booking-menu.page') },
  'stores-categories': { loadComponent: () => import('./categories/store-categories.page') },
  'stores-package-list': { loadComponent: () => import('./list/store-package-list.page') },
  'stores-membership-list': { loadComponent: () => import('./list/store-membership-list.page') },
  'stores-product-list': { loadComponent: () => import('./list/store-product-list.page') },
  'stores-package-details': { loadComponent: () => import('./item/package-detail.page') },
  'stores-membership-details': { loadComponent: () => import('./item/membership-detail.page') },
  'stores-product-details': { loadComponent: () => import('./item/product-detail.page') },
};

export const tabs: Area['tabs'] = {
  stores: { loadComponent: () => import('./menu/stores-menu.page') },
};
