import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { isPageCovered } from '@core/feedback/overlays';
import type { Area } from '@core/page/area';
import type EventPage from './event/event.page';

/**
 * The phone's own way back asks like the page's, and only closes what lies over the page. Where the app leads by itself, it
 * has asked before.
 */
const mayLeave = (page: EventPage) =>
  inject(Router).currentNavigation()?.trigger !== 'popstate' || (!isPageCovered() && page.mayLeave());

export const pages: Area['pages'] = {
  event: { loadComponent: () => import('./event/event.page'), canDeactivate: [mayLeave] },
};
