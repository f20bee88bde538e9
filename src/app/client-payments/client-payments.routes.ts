import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {};

export const tabs: Area['tabs'] = {
  'clients-payments/stripe': { loadComponent: () => import('./stripe/clients-stripe.page') },
};
