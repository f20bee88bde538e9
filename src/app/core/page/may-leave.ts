import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { leaveField } from './leave-field';

/** A page that asks when something would be lost. */
interface AskingPage {
  mayLeave(): boolean | Promise<boolean>;
}

let asked = 0;

/** Whether a page is deciding if it may be left. What it opens for that, such as a question of its save, still belongs to it. */
export const isAskedToLeave = (): boolean => asked > 0;

/**
 * For a page's `canDeactivate`: the phone's own way back asks like the page's. Where the app leads by itself, it has asked
 * before.
 */
export async function mayLeave(page: AskingPage): Promise<boolean> {
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return true;
  leaveField();
  asked++;
  try {
    return await page.mayLeave();
  } finally {
    asked--;
  }
}
