import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {};

export const tabs: Area['tabs'] = {
  'finances/expenses': { loadComponent: () => import('./page/expenses.page') },
};
