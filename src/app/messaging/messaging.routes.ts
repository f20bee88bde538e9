import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  messaging: { loadComponent: () => import('./messaging/messaging.page') },
  'clients-messaging': { loadComponent: () => import('./client-messaging/clients-messaging.page') },
};
