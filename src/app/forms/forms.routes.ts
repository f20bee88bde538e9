/*
 * Maps the paths of the form and document pages to components that are imported when a page is
 * opened. The two client form pages also have a `mayLeave` guard for leaving them.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  'clients-document-photos': { loadComponent: () => import('./documents/clients-document-photos.page') },
  'setting-shared-documents': { loadComponent: () => import('./documents/setting-shared-documents.page') },
  'shared-documents': { loadComponent: () => import('./documents/client-document-photos.page') },
  'clients-form': {
    loadComponent: () => import('./client-form/clients-form.page'),
    canDeactivate: [mayLeave],
  },
  'my-client-form': {
    loadComponent: () => import('./client-form/my-client-form.page'),
    canDeactivate: [mayLeave],
  },
} satisfies Area['pages'];
