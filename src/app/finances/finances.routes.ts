/*
 * Maps the finance paths to the components they load, separately for pages and for tabs. Each
 * component is imported on demand, so it isn't part of the initial bundle.
 */
import type { Area } from '@core/page/area';

/**
 * The child paths must equal the lowercased labels in `financeEntries`, as the menu builds its
 * links from those.
 */
export const pages = {
  finances: {
    children: [
      { path: '', pathMatch: 'full', loadComponent: () => import('./finances/finances.page') },
      { path: 'balances', loadComponent: () => import('./balances/balances.page') },
      {
        path: 'transactions',
        loadComponent: () => import('./transaction-list/finance-transactions.page'),
      },
      { path: 'payments', loadComponent: () => import('./payments/payments.page') },
      { path: 'invoices' },
      { path: 'expenses' },
    ],
  },
} satisfies Area['pages'];

export const tabs = {
  finances: { loadComponent: () => import('./finances-menu/finances-menu.page') },
  'clients-payments/transactions': {
    loadComponent: () => import('./transaction-list/clients-transactions.page'),
  },
} satisfies Area['tabs'];
