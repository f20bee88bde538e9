import type { Area } from '@core/shell/area';

export const pages: Area['pages'] = {
  'authentication-login': {
    path: '',
    loadComponent: () => import('./authentication-login/authentication-login.page'),
  },
};
