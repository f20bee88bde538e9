import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {};

export const tabs: Area['tabs'] = {
  'finances/invoices': { loadComponent: () => import('./list/finance-invoices.page') },
  'clients-payments/invoices': { loadComponent: () => import('./list/clients-invoices.page') },
};
