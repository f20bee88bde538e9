import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'setting-menu': { path: '', loadComponent: () => import('./setting-menu/setting-menu.page') },
  'setting-business-contact': {
    path: '',
    loadComponent: () => import('./setting-business-contact/setting-business-contact.page'),
  },
};
