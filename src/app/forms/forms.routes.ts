import type { Area } from '@core/page/area';

export const pages: Area['pages'] = {
  'clients-document-photos': { loadComponent: () => import('./documents/clients-document-photos.page') },
  'setting-shared-documents': { loadComponent: () => import('./documents/setting-shared-documents.page') },
  'shared-documents': { loadComponent: () => import('./documents/client-document-photos.page') },
  'clients-form': { loadComponent: () => import('./client-form/clients-form.page') },
  'my-client-form': { loadComponent: () => import('./client-form/my-client-form.page') },
};
