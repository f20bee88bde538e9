/*
 * Maps the paths of the clients area to pages, whose code is loaded when first needed. Pages with
 * tabs have child routes, and those made with `tab` hold just a path and its conditions. The
 * router takes the first child that matches, so the `**` entries must stay last. A tab whose
 * `canMatch` returns false is passed over, and its URL falls through to that last entry.
 */
import { inject } from '@angular/core';
import { type Route, Router } from '@angular/router';
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';
import { canSeeFinances, canSeePaymentMethod } from './client-rights';

/** A tab whose page belongs to another area, which registers itself for this path. */
const tab = (path: string, ...canMatch: (() => boolean)[]): Route => ({ path, canMatch });

/**
 * Each of these becomes a tab of `clients-payments` that needs `canSeePaymentMethod`.
 */
const GATEWAYS = [
  'payment-integration',
  'stripe',
  'debitsuccess',
  'ezidebit',
  'paysmart',
  'gocardless',
  'stripe-gocardless',
];

export const pages = {
  'clients-list': { loadComponent: () => import('./clients-list/clients-list.page') },
  'clients-details': {
    // `mayLeave` is asked before the user leaves this page and can keep them on it.
    loadComponent: () => import('./clients-details/clients-details.page'),
    canDeactivate: [mayLeave],
  },
  'clients-info': { loadComponent: () => import('./clients-info/clients-info.page') },
  'clients-setting': { loadComponent: () => import('./clients-setting/clients-setting.page') },
  'clients-summary': { loadComponent: () => import('./clients-summary/clients-summary.page') },
  'clients-notes': { loadComponent: () => import('./clients-notes/clients-notes.page') },
  'clients-events': { loadComponent: () => import('./clients-events/clients-events.page') },
  'clients-family-account': {
    loadComponent: () => import('./clients-family-account/clients-family-account.page'),
  },
  'clients-services': {
    loadComponent: () => import('./clients-services/clients-services.page'),
    children: [
      tab('packages'),
      tab('memberships'),
      { path: 'products', loadComponent: () => import('./clients-products/clients-products.page') },
      { path: '**', redirectTo: 'packages' },
    ],
  },
  'clients-payments': {
    // Either right opens the page. With neither, the guard returns a URL, which the router follows
    // as a redirect. The tabs check their own right again, so a user who may only see payment
    // methods can't open `transactions`.
    loadComponent: () => import('./clients-payments/clients-payments.page'),
    canActivate: [
      () => canSeeFinances() || canSeePaymentMethod() || inject(Router).parseUrl('/clients-setting'),
    ],
    children: [
      tab('transactions', canSeeFinances),
      tab('invoices', canSeeFinances),
      ...GATEWAYS.map((path) => tab(path, canSeePaymentMethod)),
      // The page redirects from here to the first tab that the user can see.
      { path: '**', children: [] },
    ],
  },
  'clients-training': {
    loadComponent: () => import('./clients-training/clients-training.page'),
    children: [
      tab('workouts'),
      tab('assigned-programs'),
      tab('nutritions'),
      tab('assessments'),
      { path: '**', redirectTo: 'workouts' },
    ],
  },
} satisfies Area['pages'];

export const tabs = {
  clients: { loadComponent: () => import('./clients-menu/clients-menu.page') },
} satisfies Area['tabs'];
