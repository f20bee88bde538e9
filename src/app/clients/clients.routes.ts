import type { Area } from '@core/page/area';

const comingTab = () => import('./clients-services/coming-tab.page');

export const pages: Area['pages'] = {
  'clients-list': { loadComponent: () => import('./clients-list/clients-list.page') },
  'clients-setting': { loadComponent: () => import('./clients-setting/clients-setting.page') },
  'clients-services': {
    loadComponent: () => import('./clients-services/clients-services.page'),
    children: [
      { path: 'packages', loadComponent: comingTab },
      { path: 'memberships', loadComponent: comingTab },
      { path: 'products', loadComponent: () => import('./clients-products/clients-products.page') },
      { path: '**', redirectTo: 'packages' },
    ],
  },
};

export const tabs: Area['tabs'] = {
  clients: { loadComponent: () => import('./clients-menu/clients-menu.page') },
};
