/*
 * Maps the paths of the settings area to their pages, which load through dynamic imports when the
 * router needs them. Pages wrapped in withLeaveQuestion also get the mayLeave guard, which the
 * router consults before it leaves them. Trainer management is split into child routes: the list,
 * and one details page that serves both adding and editing.
 */
import type { Route } from '@angular/router';
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

/** A page that asks before leaving with unsaved changes. */
const withLeaveQuestion = (loadComponent: Route['loadComponent']) => ({
  loadComponent,
  canDeactivate: [mayLeave],
});

/**
 * `satisfies` checks the entries against the area's type but keeps the exact keys in the type of
 * `pages`, which an annotation would widen.
 */
export const pages = {
  'setting-menu': { loadComponent: () => import('./setting-menu/setting-menu.page') },
  'setting-account': withLeaveQuestion(() => import('./setting-account/setting-account.page')),
  'setting-personal': withLeaveQuestion(() => import('./setting-personal/setting-personal.page')),
  'setting-family-account': { loadComponent: () => import('./setting-family-account/family-account.page') },
  'setting-client-area': withLeaveQuestion(() => import('./setting-client-area/setting-client-area.page')),
  'setting-push-notifications': withLeaveQuestion(
    () => import('./setting-push-notification/setting-push-notification.page'),
  ),
  'setting-personal-settings': withLeaveQuestion(() => import('./personal-settings/personal-settings.page')),
  'change-password': { loadComponent: () => import('./change-password/change-password.page') },
  'personal-info': withLeaveQuestion(() => import('./personal-info/personal-info.page')),
  'communication-preferences': withLeaveQuestion(
    () => import('./communication-preferences/communication-preferences.page'),
  ),
  'setting-invoice-receipts-tax': withLeaveQuestion(
    () => import('./setting-invoice-receipts-tax/setting-invoice-receipts-tax.page'),
  ),
  'setting-miscellaneous': withLeaveQuestion(
    () => import('./setting-miscellaneous/setting-miscellaneous.page'),
  ),
  'setting-notifications': withLeaveQuestion(
    () => import('./setting-notifications/setting-notifications.page'),
  ),
  'trainer-management': {
    children: [
      {
        path: '',
        pathMatch: 'full',
        // The full match keeps this empty path from also matching as a prefix of the two paths
        // below. Of those, 'create' has to stay ahead of ':id', since the router takes the first
        // match and would otherwise open the page with 'create' as an id.
        loadComponent: () => import('./trainer-management/trainer-management.page'),
      },
      { path: 'create', ...withLeaveQuestion(() => import('./trainer-management/trainer-details.page')) },
      { path: ':id', ...withLeaveQuestion(() => import('./trainer-management/trainer-details.page')) },
    ],
  },
  'setting-business-contact': {
    loadComponent: () => import('./setting-business-contact/setting-business-contact.page'),
  },
} satisfies Area['pages'];
