/*
 * Maps the expenses tab to its page, which is imported on demand.
 */
import type { Area } from '@core/page/area';

export const pages = {} satisfies Area['pages'];

export const tabs = {
  'finances/expenses': { loadComponent: () => import('./page/expenses.page') },
} satisfies Area['tabs'];
