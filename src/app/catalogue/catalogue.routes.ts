import type { Area } from '@core/shell/area';

export const pages: Area['pages'] = {
  'services-categories': {
    path: '',
    loadComponent: () => import('./services-categories/services-categories.page'),
  },
  'services-product-list': {
    path: '',
    loadComponent: () => import('./services-product-list/services-product-list.page'),
  },
  'services-product-actives': {
    path: '',
    loadComponent: () => import('./services-product-actives/services-product-actives.page'),
  },
};

export const tabs: Area['tabs'] = {
  services: { path: '', loadComponent: () => import('./services-menu/services-menu.page') },
};
