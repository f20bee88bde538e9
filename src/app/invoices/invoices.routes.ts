/*
 * Maps two tab paths to invoice list pages that load on demand, and adds no pages.
 */
import type { Area } from '@core/page/area';

export const pages = {} satisfies Area['pages'];

export const tabs = {
  'finances/invoices': { loadComponent: () => import('./list/finance-invoices.page') },
  'clients-payments/invoices': { loadComponent: () => import('./list/clients-invoices.page') },
} satisfies Area['tabs'];
