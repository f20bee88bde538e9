import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'event-check-in': { loadComponent: () => import('./check-in/check-in.page') },
};
