/*
 * Maps a page key to a lazy import, which runs on demand.
 */
import type { Area } from '@core/page/area';

export const pages = {
  'setting-payment-integration': {
    loadComponent: () => import('./setting-payment-integration/setting-payment-integration.page'),
  },
} satisfies Area['pages'];
