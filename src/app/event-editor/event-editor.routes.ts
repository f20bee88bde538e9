/*
 * Loads the event page on demand, and asks mayLeave before leaving it.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  event: { loadComponent: () => import('./event/event.page'), canDeactivate: [mayLeave] },
} satisfies Area['pages'];
