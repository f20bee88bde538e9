import type { Area } from '@core/page/area';

const others = (title: string) => ({
  loadComponent: () => import('./training-menu/others.page'),
  data: { title },
});

export const pages: Area['pages'] = {
  'others-nutritions': others('Nutritions'),
  'others-workouts': others('Workouts'),
  'others-shared': others('Shared'),
  'workout-planner': { loadComponent: () => import('./planners/workout-planner.page') },
};

export const tabs: Area['tabs'] = {
  more: { loadComponent: () => import('./training-menu/others-menu.page') },
};
