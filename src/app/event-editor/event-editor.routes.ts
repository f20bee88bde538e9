import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  event: { loadComponent: () => import('./event/event.page') },
};
