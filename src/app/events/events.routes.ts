import type { Area } from '@core/page/area';

export const pages = {
  'event-check-in': { loadComponent: () => import('./check-in/check-in.page') },
} satisfies Area['pages'];
