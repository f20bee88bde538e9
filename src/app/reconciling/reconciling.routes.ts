import type { Area } from '@core/page/area';

export const pages = {
  'event-reconcile': { loadComponent: () => import('./reconcile.page') },
} satisfies Area['pages'];
