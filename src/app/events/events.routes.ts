/*
 * Loads the check-in page on demand and has mayLeave decide on leaving it.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  'event-check-in': { loadComponent: () => import('./check-in/check-in.page'), canDeactivate: [mayLeave] },
} satisfies Area['pages'];
