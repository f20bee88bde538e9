import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'setting-menu': { loadComponent: () => import('./setting-menu/setting-menu.page') },
  'setting-business-contact': {
    loadComponent: () => import('./setting-business-contact/setting-business-contact.page'),
  },
};
