/*
 * Puts a lazily loaded `journey` route ahead of the app's others.
 */
import { type Routes } from '@angular/router';
import { routes } from '@app/shell/route-table';

(routes as Routes).unshift({ path: 'journey', loadComponent: () => import('./journey.page') });
