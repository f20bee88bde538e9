import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'setting-menu': { loadComponent: () => import('./setting-menu/setting-menu.page') },
  'setting-client-area': { loadComponent: () => import('./setting-client-area/setting-client-area.page') },
  'setting-business-contact': {
    loadComponent: () => import('./setting-business-contact/setting-business-contact.page'),
  },
};
