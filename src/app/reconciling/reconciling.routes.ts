/*
 * Maps the reconcile page to a lazily loaded route guarded by `mayLeave`.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  'event-reconcile': { loadComponent: () => import('./reconcile.page'), canDeactivate: [mayLeave] },
} satisfies Area['pages'];
