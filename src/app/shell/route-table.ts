import { inject } from '@angular/core';
import type { Route, Routes } from '@angular/router';
import type { Area } from '@core/page/area';
import { LoginGuard } from './login.guard';
import { RightsGuard } from './rights.guard';

type LoadArea = () => Promise<Area>;

const accounts: LoadArea = () => import('@app/accounts/accounts.routes');
const assessments: LoadArea = () => import('@app/assessments/assessments.routes');
const bookings: LoadArea = () => import('@app/bookings/bookings.routes');
const calendar: LoadArea = () => import('@app/calendar/calendar.routes');
const catalogue: LoadArea = () => import('@app/catalogue/catalogue.routes');
const clients: LoadArea = () => import('@app/clients/clients.routes');
const eventEditor: LoadArea = () => import('@app/event-editor/event-editor.routes');
const events: LoadArea = () => import('@app/events/events.routes');
const finances: LoadArea = () => import('@app/finances/finances.routes');
const forms: LoadArea = () => import('@app/forms/forms.routes');
const gateways: LoadArea = () => import('@app/gateways/gateways.routes');
const messaging: LoadArea = () => import('@app/messaging/messaging.routes');
const nutrition: LoadArea = () => import('@app/nutrition/nutrition.routes');
const packages: LoadArea = () => import('@app/packages/packages.routes');
const settings: LoadArea = () => import('@app/settings/settings.routes');
const shop: LoadArea = () => import('@app/shop/shop.routes');
const workouts: LoadArea = () => import('@app/workouts/workouts.routes');

/** Paths that open without a session. */
const OPEN = new Set([
  'authentication-login',
  'authentication-register',
  'authentication-password-reset',
  'authentication-password-reset-area',
  'authentication-remembers',
  'authentication-\u0008additional-trainers',
  'authentication-extra-trainers',
  'authentication-multi-accounts',
  'authentication-family-accounts',
  'authentication-diffirent-accounts',
  'authentication-trainer-business',
  'trainer-info-confirm',
  'client-signup',
  'client-finances-paynow',
]);

function canActivate(path: string): Route['canActivate'] {
  return [() => inject(LoginGuard).canActivate(), () => inject(RightsGuard).canOpen(path)];
}

/** A way to the page of an area, which is loaded on first use. */
function load(area: LoadArea, find: (area: Area) => Route | undefined): Route['loadChildren'] {
  return async () => {
    const route = find(await area());
    return [route ?? { path: '**', loadComponent: () => import('./coming-page/coming.page') }];
  };
}

function pages(area: LoadArea, ...paths: string[]): Routes {
  return paths.map((path) => ({
    path,
    canActivate: OPEN.has(path) ? [] : canActivate(path),
    loadChildren: load(area, (found) => found.pages[path]),
  }));
}

function tab(key: string, area: LoadArea): Route {
  return {
    path: key,
    canActivate: canActivate(`tabs/${key}`),
    loadChildren: load(area, (found) => found.tabs?.[key]),
  };
}

const tabs: Routes = [
  {
    path: 'tabs',
    loadComponent: () => import('./tabs/tabs.page'),
    children: [
      tab('dashboard', calendar),
      tab('calendar', calendar),
      tab('bookings', bookings),
      tab('clients', clients),
      tab('services', catalogue),
      tab('finances', finances),
      tab('more', workouts),
      tab('payments', shop),
      tab('stores', shop),
      { path: '', pathMatch: 'full', redirectTo: '/tabs/dashboard' },
    ],
  },
  { path: '', pathMatch: 'full', redirectTo: '/tabs/dashboard' },
];

/**
 * Every path of the app, in the order in which they are tried. Notifications, links and redirects after a login name
 * them, odd letters included.
 */
export const routes: Routes = [
  ...pages(
    accounts,
    'authentication-login',
    'authentication-register',
    'authentication-password-reset',
    'authentication-password-reset-area',
    'authentication-remembers',
    'authentication-\u0008additional-trainers',
    'authentication-extra-trainers',
    'authentication-introduction',
    'authentication-extra-accounts',
    'authentication-multi-accounts',
    'authentication-family-accounts',
    'authentication-diffirent-accounts',
    'authentication-trainer-business',
    'trainer-info-confirm',
    'client-signup',
  ),
  ...pages(calendar, 'dashboard-reminder'),
  ...pages(bookings, 'booking-session'),
  ...pages(eventEditor, 'event'),
  ...pages(events, 'event-check-in', 'event-reconcile'),
  ...pages(bookings, 'event-class-booking', 'event-classes-booking', 'event-info'),
  ...pages(
    clients,
    'clients-list',
    'clients-setting',
    'clients-details',
    'clients-info',
    'clients-summary',
    'clients-notes',
    'clients-events',
  ),
  ...pages(messaging, 'clients-messaging'),
  ...pages(clients, 'clients-family-account', 'clients-payments', 'clients-services', 'clients-training'),
  ...pages(forms, 'clients-document-photos', 'clients-form'),
  ...pages(catalogue, 'services-categories'),
  ...pages(
    packages,
    'services-membership-list',
    'services-membership-actives',
    'services-membership',
    'services-package-list',
    'services-package-actives',
    'services-package',
  ),
  ...pages(
    catalogue,
    'services-product-list',
    'services-product-actives',
    'services-product',
    'services-session-template-list',
    'services-class-template-list',
    'services-event-template',
  ),
  ...pages(
    settings,
    'setting-menu',
    'setting-personal',
    'change-password',
    'personal-info',
    'communication-preferences',
  ),
  ...pages(forms, 'my-client-form'),
  ...pages(settings, 'setting-account', 'setting-push-notifications'),
  ...pages(gateways, 'setting-payment-integration'),
  ...pages(
    settings,
    'setting-invoice-receipts-tax',
    'setting-notifications',
    'setting-miscellaneous',
    'trainer-management',
  ),
  ...pages(forms, 'setting-shared-documents'),
  ...pages(settings, 'setting-client-area'),
  ...pages(shop, 'setting-payment-methods'),
  ...pages(settings, 'setting-family-account', 'setting-personal-settings', 'setting-business-contact'),
  ...pages(
    shop,
    'stores-categories',
    'stores-product-list',
    'stores-product-details',
    'stores-package-list',
    'stores-package-details',
    'stores-membership-list',
    'stores-membership-details',
    'stores-booking-menu',
  ),
  ...pages(assessments, 'my-assessments', 'my-assessment'),
  ...pages(workouts, 'client-workout-planner'),
  ...pages(nutrition, 'client-nutrition-planner'),
  ...pages(forms, 'shared-documents'),
  ...pages(
    shop,
    'client-finances-my-purchases',
    'client-finances-transactions',
    'client-finances-invoices',
    'client-finances-paynow',
    'client-finances-recurring-payments',
  ),
  ...pages(workouts, 'others-nutritions', 'others-workouts', 'others-shared'),
  ...pages(messaging, 'messaging'),
  { path: '', pathMatch: 'full', redirectTo: 'tabs' },
  { path: '', canActivate: [() => inject(LoginGuard).canActivate()], children: tabs },
  ...pages(assessments, 'client-assessments', 'assessment'),
  ...pages(workouts, 'workout-planner'),
  ...pages(nutrition, 'nutrition-planner'),
  ...pages(finances, 'finances'),
];
