import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'setting-payment-integration': {
    loadComponent: () => import('./setting-payment-integration/setting-payment-integration.page'),
  },
};
