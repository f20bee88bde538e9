/*
 * Maps paths to pages and tabs that are imported on demand; `satisfies` checks the shape but keeps
 * the exact keys.
 */
import type { Area } from '@core/page/area';

export const pages = {
  'nutrition-planner': { loadComponent: () => import('./planner/nutrition-planner.page') },
  'client-nutrition-planner': { loadComponent: () => import('./client/client-nutrition-planner.page') },
} satisfies Area['pages'];

export const tabs = {
  'clients-training/nutritions': { loadComponent: () => import('./client/clients-nutritions.page') },
} satisfies Area['tabs'];
