/*
 * Maps page names to components that are imported on demand; leaving `clients-messaging` has to
 * pass `mayLeave`.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  messaging: { loadComponent: () => import('./messaging/messaging.page') },
  'clients-messaging': {
    loadComponent: () => import('./client-messaging/clients-messaging.page'),
    canDeactivate: [mayLeave],
  },
} satisfies Area['pages'];
