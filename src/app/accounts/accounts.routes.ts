import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'authentication-login': {
    path: '',
    loadComponent: () => import('./authentication-login/authentication-login.page'),
  },
  'authentication-remembers': {
    path: '',
    loadComponent: () => import('./authentication-remembers/authentication-remembers.page'),
  },
  'authentication-\u0008additional-trainers': {
    path: '',
    loadComponent: () => import('./account-choosers/authentication-additional-trainers.page'),
  },
  'authentication-extra-trainers': {
    path: '',
    loadComponent: () => import('./account-choosers/authentication-extra-trainers.page'),
  },
  'authentication-multi-accounts': {
    path: '',
    loadComponent: () => import('./account-choosers/authentication-multi-accounts.page'),
  },
  'authentication-family-accounts': {
    path: '',
    loadComponent: () => import('./account-choosers/authentication-family-accounts.page'),
  },
  'authentication-diffirent-accounts': {
    path: '',
    loadComponent: () => import('./account-choosers/authentication-diffirent-accounts.page'),
  },
  'authentication-extra-accounts': {
    path: '',
    loadComponent: () => import('./account-choosers/authentication-extra-accounts.page'),
  },
  'authentication-register': {
    path: '',
    loadComponent: () => import('./authentication-register/authentication-register.page'),
  },
  'authentication-password-reset': {
    path: '',
    loadComponent: () => import('./authentication-password-reset/authentication-password-reset.page'),
  },
  'authentication-password-reset-area': {
    path: '',
    loadComponent: () =>
      import('./authentication-password-reset-area/authentication-password-reset-area.page'),
  },
  'trainer-info-confirm': {
    path: '',
    loadComponent: () => import('./trainer-info-confirm/trainer-info-confirm.page'),
  },
  'authentication-trainer-business': {
    path: '',
    loadComponent: () => import('./authentication-trainer-business/authentication-trainer-business.page'),
  },
  'authentication-introduction': {
    path: '',
    loadComponent: () => import('./authentication-introduction/authentication-introduction.page'),
  },
  'client-signup': {
    path: '',
    loadComponent: () => import('./client-signup/client-signup.page'),
  },
};
