/*
 * Declares the routes of the workout area in two tables, standalone pages and tabs. Each page
 * comes from a dynamic import, which keeps its code out of the bundle that holds these tables.
 * `satisfies` checks the tables against `Area` but keeps their exact keys in the type.
 */
import type { Area } from '@core/page/area';

/**
 * The routes built here share one page class and differ only in the title in their route data.
 */
const others = (title: string) => ({
  loadComponent: () => import('./training-menu/others.page'),
  data: { title },
});

export const pages = {
  'client-workout-planner': { loadComponent: () => import('./my-workouts/client-workout-planner.page') },
  'others-nutritions': others('Nutritions'),
  'others-workouts': others('Workouts'),
  'others-shared': others('Shared'),
  'workout-planner': {
    children: [
      { path: '', pathMatch: 'full', loadComponent: () => import('./planners/workout-planner.page') },
      {
        path: 'workouts-by-categories/:id',
        loadComponent: () => import('./planners/workout-plan-listing.page'),
      },
    ],
  },
} satisfies Area['pages'];

export const tabs = {
  'clients-training/assigned-programs': {
    loadComponent: () => import('./programs/assigned-programs/assigned-programs.page'),
  },
  'clients-training/workouts': { loadComponent: () => import('./client-workouts/clients-workouts.page') },
  more: { loadComponent: () => import('./training-menu/others-menu.page') },
} satisfies Area['tabs'];
