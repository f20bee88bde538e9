/*
 * Maps each client payment path to a page that is imported only when its route is opened. `pages`
 * is empty, so the paths are all registered as tabs, and `satisfies` checks both objects against
 * `Area` while keeping their exact keys.
 */
import type { Area } from '@core/page/area';

export const pages = {} satisfies Area['pages'];

export const tabs = {
  'clients-payments/payment-integration': {
    loadComponent: () => import('./choice/clients-payment-integration.page'),
  },
  'clients-payments/stripe': { loadComponent: () => import('./stripe/clients-stripe.page') },
  'clients-payments/debitsuccess': {
    loadComponent: () => import('./debitsuccess/clients-debitsuccess.page'),
  },
  'clients-payments/ezidebit': { loadComponent: () => import('./ezidebit/clients-ezidebit.page') },
  'clients-payments/gocardless': { loadComponent: () => import('./gocardless/clients-gocardless.page') },
  'clients-payments/paysmart': { loadComponent: () => import('./paysmart/clients-paysmart.page') },
  'clients-payments/stripe-gocardless': {
    // `ClientGatewayPage` navigates to this path as a plain string, so a renamed key must be
    // changed there too.
    loadComponent: () => import('./choice/clients-stripe-gocardless.page'),
  },
} satisfies Area['tabs'];
