import { type Routes } from '@angular/router';
import { routes } from '@app/shell/route-table';

(routes as Routes).unshift(
  { path: 'journey', loadComponent: () => import('./journey.page') },
  { path: 'assigning', loadComponent: () => import('./assigning.page') },
  { path: 'training', loadComponent: () => import('./training.page') },
  { path: 'nutrition', loadComponent: () => import('./client-nutrition.page') },
);
