import { inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Area } from '@core/page/area';
import type EventPage from './event/event.page';

/** The phone's own way back asks like the page's. Where the app leads by itself, it has asked before. */
function mayLeave(page: EventPage): boolean | Promise<boolean> {
  return inject(Router).currentNavigation()?.trigger !== 'popstate' || page.mayLeave();
}

export const pages: Area['pages'] = {
  event: { loadComponent: () => import('./event/event.page'), canDeactivate: [mayLeave] },
};
