import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'event-reconcile': { loadComponent: () => import('./reconcile.page') },
};
