/*
 * Joins the routes that each area exports into the one table for the router, and attaches a guard
 * to each page and tab on the way. An area describes how a page loads, while its path and its
 * guard are set here. `pages` builds the top-level routes and calls `childrenOf` to fill in tabs
 * from other areas, and `tab` builds the routes below `tabs`. The guards are only passed on while
 * the table is built. They run later, when the router matches a path, as they need its injection
 * context.
 */
import type { Route, Routes } from '@angular/router';
import type { Area } from '@core/page/area';
import * as accounts from '@app/accounts/accounts.routes';
import * as assessments from '@app/assessments/assessments.routes';
import * as bookings from '@app/bookings/bookings.routes';
import * as calendar from '@app/calendar/calendar.routes';
import * as catalogue from '@app/catalogue/catalogue.routes';
import * as clientPayments from '@app/client-payments/client-payments.routes';
import * as clients from '@app/clients/clients.routes';
import * as eventEditor from '@app/event-editor/event-editor.routes';
import * as events from '@app/events/events.routes';
import * as expenses from '@app/expenses/expenses.routes';
import * as finances from '@app/finances/finances.routes';
import * as forms from '@app/forms/forms.routes';
import * as gateways from '@app/gateways/gateways.routes';
import * as invoices from '@app/invoices/invoices.routes';
import * as messaging from '@app/messaging/messaging.routes';
import * as nutrition from '@app/nutrition/nutrition.routes';
import * as packages from '@app/packages/packages.routes';
import * as reconciling from '@app/reconciling/reconciling.routes';
import * as settings from '@app/settings/settings.routes';
import * as shop from '@app/shop/shop.routes';
import * as workouts from '@app/workouts/workouts.routes';
import * as people from './people';

/** Areas with tabs in the pages of other areas. */
const guests: readonly Area[] = [
  assessments,
  catalogue,
  clientPayments,
  expenses,
  finances,
  gateways,
  invoices,
  nutrition,
  packages,
  shop,
  workouts,
];

/** The tabs of a page, some of which belong to other areas. All of them require the permissions of the page. */
function childrenOf(path: string, { children }: Route): Pick<Route, 'children'> {
  // Without this, a page without children would get an empty list instead of no list.
  if (!children) return {};
  // The key is the path of the page, a slash and the path of the child: a child `notes` of
  // `clients-info` would be looked up as `clients-info/notes`. The first area in `guests` with
  // that key wins. An area that isn't in `guests` is not searched, so its tabs would stay unfilled
  // without an error.
  const tabOf = (child: Route) => guests.map(({ tabs }) => tabs?.[`${path}/${child.path}`]).find(Boolean);
  // The guest's route is spread last, so its properties replace those of the child. If no area has
  // the key, `undefined` is spread, which adds nothing, and the child stays as its own area
  // defined it. The copies leave the exported routes of the areas unchanged.
  return { children: children.map((child) => ({ ...child, ...tabOf(child) })) };
}

/**
 * Turns the named pages of one area into routes that share a guard. `Path` is inferred from the
 * area alone because of `NoInfer`, so a misspelled path, or one that belongs to another area,
 * fails to compile instead of adding an empty route.
 */
function pages<Path extends string>(
  guard: people.PageGuard,
  area: { readonly pages: Readonly<Record<Path, Route>> },
  ...paths: readonly NoInfer<Path>[]
): Routes {
  // A guard either lets the user in or redirects, and a redirect ends the matching. A second entry
  // for the same path with another guard therefore gives no second chance to a user whom the first
  // one turns away.
  return paths.map((path) => {
    const page = area.pages[path];
    // The order matters: the merged children replace those of the page, and `path` and `canMatch`
    // come last so that an area can't override them. For example, `event` from `eventEditor`
    // becomes its own route plus the path `event` and the guard `people.business`. The children
    // get no guard here, as the router only reaches them after the page has matched.
    return { ...page, ...childrenOf(path, page), path, canMatch: [guard] };
  });
}

/**
 * Builds one route below `tabs`. The record `tabs` of an area holds two kinds of keys: a plain one
 * such as `dashboard`, which is used here, and one with a slash, which `childrenOf` looks up.
 * Unlike `pages`, this doesn't fill in children from other areas.
 */
function tab<Key extends string>(
  guard: people.PageGuard,
  area: { readonly tabs: Readonly<Record<Key, Route>> },
  key: NoInfer<Key>,
): Route {
  // As in `pages`, the path and the guard come last. This guard runs after the one of the parent
  // route `tabs`, so both have to pass.
  return { ...area.tabs[key], path: key, canMatch: [guard] };
}

/**
 * All paths of the app, and who can open them. Keep the paths as they are, including odd characters: notifications,
 * links and redirects after a login use them.
 */
export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: people.start },
  {
    path: 'tabs',
    canMatch: [people.signedInUsers],
    data: { isFirst: true },
    // `TabsPage` is the default export of its file, which the router unwraps itself. A named
    // export would need a `then` here.
    loadComponent: () => import('./tabs/tabs.page'),
    children: [
      tab(people.signedInUsers, calendar, 'dashboard'),
      tab(people.business, calendar, 'calendar'),
      tab(people.clientStaff, clients, 'clients'),
      tab(people.serviceStaff, catalogue, 'services'),
      tab(people.financeStaff, finances, 'finances'),
      tab(people.clients, bookings, 'bookings'),
      tab(people.clients, workouts, 'more'),
      tab(people.payersUnlessHidden('hide_payments'), shop, 'payments'),
      tab(people.payersUnlessHidden('hide_store'), shop, 'stores'),
      { path: '', pathMatch: 'full', redirectTo: '/tabs/dashboard' },
    ],
  },

  ...pages(
    people.visitors,
    accounts,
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
  ),
  ...pages(people.clientsAndVisitors, shop, 'client-finances-paynow'),

  ...pages(people.signedInUsers, accounts, 'authentication-introduction', 'authentication-extra-accounts'),
  ...pages(people.messagingUsers, messaging, 'messaging'),
  ...pages(people.signedInUsers, settings, 'setting-menu', 'change-password', 'setting-push-notifications'),

  ...pages(people.business, calendar, 'dashboard-reminder'),
  ...pages(people.business, eventEditor, 'event'),
  ...pages(people.business, events, 'event-check-in'),
  ...pages(people.business, reconciling, 'event-reconcile'),
  ...pages(people.business, nutrition, 'nutrition-planner'),
  ...pages(people.business, settings, 'setting-personal'),
  ...pages(people.business, workouts, 'workout-planner'),

  ...pages(people.clientStaff, assessments, 'client-assessments', 'assessment'),
  ...pages(
    people.clientStaff,
    clients,
    'clients-list',
    'clients-setting',
    'clients-details',
    'clients-info',
    'clients-summary',
    'clients-notes',
    'clients-events',
    'clients-family-account',
    'clients-payments',
    'clients-services',
    'clients-training',
  ),
  ...pages(people.clientStaff, forms, 'clients-document-photos', 'clients-form'),
  ...pages(people.clientStaff, messaging, 'clients-messaging'),

  ...pages(
    people.serviceStaff,
    catalogue,
    'services-session-template-list',
    'services-class-template-list',
    'services-event-template',
  ),
  ...pages(
    people.sellers,
    catalogue,
    'services-categories',
    'services-product-list',
    'services-product-actives',
    'services-product',
  ),
  ...pages(
    people.sellers,
    packages,
    'services-membership-list',
    'services-membership-actives',
    'services-membership',
    'services-package-list',
    'services-package-actives',
    'services-package',
  ),

  ...pages(people.financeStaff, finances, 'finances'),

  ...pages(people.settingsStaff, forms, 'setting-shared-documents'),
  ...pages(people.settingsStaff, gateways, 'setting-payment-integration'),
  ...pages(
    people.settingsStaff,
    settings,
    'setting-account',
    'setting-client-area',
    'setting-invoice-receipts-tax',
    'setting-notifications',
    'setting-miscellaneous',
    'trainer-management',
  ),

  ...pages(people.clientsUnlessHidden('hide_assessments'), assessments, 'my-assessments', 'my-assessment'),
  ...pages(
    people.clients,
    bookings,
    'booking-session',
    'event-class-booking',
    'event-classes-booking',
    'event-info',
  ),
  ...pages(people.clients, forms, 'my-client-form'),
  ...pages(people.clientsUnlessHidden('hide_shared'), forms, 'shared-documents'),
  ...pages(people.clientsUnlessHidden('hide_nutrition'), nutrition, 'client-nutrition-planner'),
  ...pages(
    people.clients,
    settings,
    'setting-personal-settings',
    'personal-info',
    'communication-preferences',
    'setting-family-account',
    'setting-business-contact',
  ),
  ...pages(
    people.clients,
    shop,
    'setting-payment-methods',
    'stores-categories',
    'stores-product-list',
    'stores-product-details',
    'stores-package-list',
    'stores-package-details',
    'stores-membership-list',
    'stores-membership-details',
    'stores-booking-menu',
    // Not in the `hide_payments` group below, as it also opens after a purchase in the store.
    'client-finances-my-purchases',
  ),
  ...pages(
    people.payersUnlessHidden('hide_payments'),
    shop,
    'client-finances-transactions',
    'client-finances-invoices',
    'client-finances-recurring-payments',
  ),
  ...pages(people.clientsUnlessHidden('hide_workout'), workouts, 'client-workout-planner'),
  ...pages(people.clients, workouts, 'others-nutritions', 'others-workouts', 'others-shared'),
];
