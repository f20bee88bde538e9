import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'nutrition-planner': { loadComponent: () => import('./planner/nutrition-planner.page') },
};
