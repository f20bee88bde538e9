/*
 * Maps the paths of the shop's pages and tabs to the components that show them. Each entry imports
 * its page on demand, so a page's code is fetched when its route is first opened.
 */
import type { Area } from '@core/page/area';

/**
 * `satisfies` checks the entries against `Area` but keeps the exact keys in the type, which an
 * annotation could widen. Other code navigates by these paths as plain strings, so renaming a key
 * can break links without a type error.
 */
export const pages = {
  'client-finances-paynow': { loadComponent: () => import('./pay-now/client-paynow.page') },
  'client-finances-my-purchases': { loadComponent: () => import('./my-purchases/my-purchases.page') },
  'client-finances-transactions': { loadComponent: () => import('./past-payments/past-payments.page') },
  'client-finances-invoices': { loadComponent: () => import('./client-invoices/client-invoices.page') },
  'client-finances-recurring-payments': {
    // The import names no class, so the router takes the module's default export. A page without
    // one can't be loaded this way.
    loadComponent: () => import('./recurring-payments/recurring-payments.page'),
  },
  'setting-payment-methods': {
    loadComponent: () => import('./payment-methods/setting-payment-methods.page'),
  },
  'stores-booking-menu': { loadComponent: () => import('./menu/stores-booking-menu.page') },
  'stores-categories': { loadComponent: () => import('./categories/store-categories.page') },
  'stores-package-list': { loadComponent: () => import('./list/store-package-list.page') },
  'stores-membership-list': { loadComponent: () => import('./list/store-membership-list.page') },
  'stores-product-list': { loadComponent: () => import('./list/store-product-list.page') },
  'stores-package-details': { loadComponent: () => import('./item/package-detail.page') },
  'stores-membership-details': { loadComponent: () => import('./item/membership-detail.page') },
  'stores-product-details': { loadComponent: () => import('./item/product-detail.page') },
} satisfies Area['pages'];

/**
 * Kept apart from `pages` because `Area` types tabs separately. The payment method page returns to
 * `tabs/payments` by name.
 */
export const tabs = {
  payments: { loadComponent: () => import('./client-payments/client-payments.page') },
  stores: { loadComponent: () => import('./menu/stores-menu.page') },
} satisfies Area['tabs'];
