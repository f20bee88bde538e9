import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'nutrition-planner': { loadComponent: () => import('./planner/nutrition-planner.page') },
  'client-nutrition-planner': { loadComponent: () => import('./client/client-nutrition-planner.page') },
};

export const tabs: Area['tabs'] = {
  'clients-training/nutritions': { loadComponent: () => import('./client/clients-nutritions.page') },
};
