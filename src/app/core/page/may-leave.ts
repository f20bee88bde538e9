import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { leaveField } from './leave-field';

/** A page that asks when something would be lost. */
interface AskingPage {
  mayLeave(): boolean | Promise<boolean>;
}

/**
 * For a page's `canDeactivate`: the phone's own way back asks like the page's. Where the app leads by itself, it has asked
 * before.
 */
export function mayLeave(page: AskingPage): boolean | Promise<boolean> {
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return true;
  leaveField();
  return page.mayLeave();
}
