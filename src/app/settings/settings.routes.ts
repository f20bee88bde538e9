import type { Route } from '@angular/router';
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

/** A page on which something may be changed and not saved yet. */
const asking = (loadComponent: Route['loadComponent']) => ({ loadComponent, canDeactivate: [mayLeave] });

export const pages = {
  'setting-menu': { loadComponent: () => import('./setting-menu/setting-menu.page') },
  'setting-account': asking(() => import('./setting-account/setting-account.page')),
  'setting-personal': asking(() => import('./setting-personal/setting-personal.page')),
  'setting-family-account': { loadComponent: () => import('./setting-family-account/family-account.page') },
  'setting-client-area': asking(() => import('./setting-client-area/setting-client-area.page')),
  'setting-push-notifications': asking(
    () => import('./setting-push-notification/setting-push-notification.page'),
  ),
  'setting-personal-settings': asking(() => import('./personal-settings/personal-settings.page')),
  'change-password': { loadComponent: () => import('./change-password/change-password.page') },
  'personal-info': asking(() => import('./personal-info/personal-info.page')),
  'communication-preferences': asking(
    () => import('./communication-preferences/communication-preferences.page'),
  ),
  'setting-invoice-receipts-tax': asking(
    () => import('./setting-invoice-receipts-tax/setting-invoice-receipts-tax.page'),
  ),
  'setting-miscellaneous': asking(() => import('./setting-miscellaneous/setting-miscellaneous.page')),
  'setting-notifications': asking(() => import('./setting-notifications/setting-notifications.page')),
  'trainer-management': {
    children: [
      {
        path: '',
        pathMatch: 'full',
        loadComponent: () => import('./trainer-management/trainer-management.page'),
      },
      { path: 'create', ...asking(() => import('./trainer-management/trainer-details.page')) },
      { path: ':id', ...asking(() => import('./trainer-management/trainer-details.page')) },
    ],
  },
  'setting-business-contact': {
    loadComponent: () => import('./setting-business-contact/setting-business-contact.page'),
  },
} satisfies Area['pages'];
