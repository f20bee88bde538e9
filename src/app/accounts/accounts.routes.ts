/*
 * Maps the addresses of the sign-in, sign-up and password reset pages to their components. The
 * login page is imported statically, and the others are loaded by a dynamic import when the router
 * first needs them. A static import of one of those pages elsewhere in the first download would
 * undo that split.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';
import AuthenticationLoginPage from './authentication-login/authentication-login.page';

/**
 * The satisfies clause below checks the entries against Area, but keeps the exact addresses in the
 * type of this constant.
 */
export const pages = {
  // Included in the first download, as loading the visitor's first page separately would double the wait.
  'authentication-login': { component: AuthenticationLoginPage },
  'authentication-remembers': {
    // The import isn't followed by a selection of the class, because the router takes the default
    // export. Page classes must therefore stay default exports.
    loadComponent: () => import('./authentication-remembers/authentication-remembers.page'),
  },
  // The address contains a control character.
  'authentication-\u0008additional-trainers': {
    // Only the address has the control character; the file path doesn't.
    loadComponent: () => import('./account-choosers/authentication-additional-trainers.page'),
  },
  'authentication-extra-trainers': {
    loadComponent: () => import('./account-choosers/authentication-extra-trainers.page'),
  },
  'authentication-multi-accounts': {
    loadComponent: () => import('./account-choosers/authentication-multi-accounts.page'),
  },
  'authentication-family-accounts': {
    loadComponent: () => import('./account-choosers/authentication-family-accounts.page'),
  },
  'authentication-diffirent-accounts': {
    loadComponent: () => import('./account-choosers/authentication-diffirent-accounts.page'),
  },
  'authentication-extra-accounts': {
    loadComponent: () => import('./account-choosers/authentication-extra-accounts.page'),
  },
  'authentication-register': {
    loadComponent: () => import('./authentication-register/authentication-register.page'),
  },
  'authentication-password-reset': {
    loadComponent: () => import('./authentication-password-reset/authentication-password-reset.page'),
  },
  'authentication-password-reset-area': {
    loadComponent: () =>
      import('./authentication-password-reset-area/authentication-password-reset-area.page'),
  },
  'trainer-info-confirm': {
    loadComponent: () => import('./trainer-info-confirm/trainer-info-confirm.page'),
  },
  'authentication-trainer-business': {
    loadComponent: () => import('./authentication-trainer-business/authentication-trainer-business.page'),
  },
  'authentication-introduction': {
    loadComponent: () => import('./authentication-introduction/authentication-introduction.page'),
  },
  'client-signup': {
    // The router asks mayLeave before it leaves this page.
    loadComponent: () => import('./client-signup/client-signup.page'),
    canDeactivate: [mayLeave],
  },
} satisfies Area['pages'];
