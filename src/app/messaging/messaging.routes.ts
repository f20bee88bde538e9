import type { Area } from '@core/page/area';

export const pages = {
  messaging: { loadComponent: () => import('./messaging/messaging.page') },
  'clients-messaging': { loadComponent: () => import('./client-messaging/clients-messaging.page') },
} satisfies Area['pages'];
