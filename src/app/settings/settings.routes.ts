import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  'setting-menu': { loadComponent: () => import('./setting-menu/setting-menu.page') },
  'setting-account': { loadComponent: () => import('./setting-account/setting-account.page') },
  'setting-personal': { loadComponent: () => import('./setting-personal/setting-personal.page') },
  'setting-family-account': { loadComponent: () => import('./setting-family-account/family-account.page') },
  'setting-client-area': {
    loadComponent: () => import('./setting-client-area/setting-client-area.page'),
    canDeactivate: [mayLeave],
  },
  'setting-push-notifications': {
    loadComponent: () => import('./setting-push-notification/setting-push-notification.page'),
  },
  'setting-personal-settings': { loadComponent: () => import('./personal-settings/personal-settings.page') },
  'change-password': { loadComponent: () => import('./change-password/change-password.page') },
  'personal-info': { loadComponent: () => import('./personal-info/personal-info.page') },
  'communication-preferences': {
    loadComponent: () => import('./communication-preferences/communication-preferences.page'),
  },
  'setting-invoice-receipts-tax': {
    loadComponent: () => import('./setting-invoice-receipts-tax/setting-invoice-receipts-tax.page'),
  },
  'setting-miscellaneous': {
    loadComponent: () => import('./setting-miscellaneous/setting-miscellaneous.page'),
  },
  'setting-notifications': {
    loadComponent: () => import('./setting-notifications/setting-notifications.page'),
  },
  'trainer-management': {
    children: [
      {
        path: '',
        pathMatch: 'full',
        loadComponent: () => import('./trainer-management/trainer-management.page'),
      },
      { path: 'create', loadComponent: () => import('./trainer-management/trainer-details.page') },
      { path: ':id', loadComponent: () => import('./trainer-management/trainer-details.page') },
    ],
  },
  'setting-business-contact': {
    loadComponent: () => import('./setting-business-contact/setting-business-contact.page'),
  },
} satisfies Area['pages'];
