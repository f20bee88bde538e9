import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { AlertService } from '@core/feedback/alert.service';
import { isPageCovered } from '@core/feedback/overlays';
import type { Area } from '@core/page/area';
import type EventPage from './event/event.page';

/**
 * The phone's own way back asks like the page's, and only closes what lies over the page. Where the app leads by itself, it
 * has asked before.
 */
function mayLeave(page: EventPage): boolean | Promise<boolean> {
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return true;
  if (!isPageCovered()) return page.mayLeave();
  void inject(AlertService).closeAll();
  return false;
}

export const pages: Area['pages'] = {
  event: { loadComponent: () => import('./event/event.page'), canDeactivate: [mayLeave] },
};
