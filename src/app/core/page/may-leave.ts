import { inject } from '@angular/core';
import { Router } from '@angular/router';

/** A page that asks when something would be lost. */
interface AskingPage {
  mayLeave(): boolean | Promise<boolean>;
}

/**
 * For a page's `canDeactivate`: the phone's own way back asks like the page's. Where the app leads by itself, it has asked
 * before.
 */
export const mayLeave = (page: AskingPage): boolean | Promise<boolean> =>
  inject(Router).currentNavigation()?.trigger !== 'popstate' || page.mayLeave();
