import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'clients-form': { loadComponent: () => import('./client-form/clients-form.page') },
  'my-client-form': { loadComponent: () => import('./client-form/my-client-form.page') },
};
