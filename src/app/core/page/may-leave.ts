import { inject } from '@angular/core';
import { type ChildrenOutletContexts, PRIMARY_OUTLET, Router } from '@angular/router';
import { inHeldWindow } from './held-window';
import { leaveField } from './leave-field';

/** A page that asks when something would be lost. */
interface AskingPage {
  mayLeave(): boolean | Promise<boolean>;
}

/** Of the pages that are deciding. */
const answers = new Map<AskingPage, Promise<boolean>>();

/** Whether a page is deciding if it may be left. What it opens for that, such as a question of its save, still belongs to it. */
export const isAskedToLeave = (): boolean => answers.size > 0;

/**
 * For a page's `canDeactivate`: the phone's own way back asks like the page's. Where the app leads by itself, it has asked
 * before. Who goes back twice before the question shows is asked once, and the answer counts for both.
 */
export async function mayLeave(page: AskingPage): Promise<boolean> {
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return true;
  leaveField();
  const answer = answers.get(page) ?? Promise.resolve().then(() => page.mayLeave());
  answers.set(page, answer);
  try {
    return await inHeldWindow(() => answer);
  } finally {
    answers.delete(page);
  }
}

/**
 * Asks the page that is open, as its own way back does: for what leads away from it though nobody there has tapped on
 * anything. Also what is saved then leaves the page.
 */
export async function mayLeaveOpenPage(outlets: ChildrenOutletContexts): Promise<boolean> {
  const page = askingPageIn(outlets);
  if (!page) return true;
  leaveField();
  return (await page.mayLeave()) || askingPageIn(outlets) !== page;
}

function askingPageIn(outlets: ChildrenOutletContexts): AskingPage | null {
  const shown = outlets.getContext(PRIMARY_OUTLET);
  if (!shown?.outlet?.isActivated) return null;
  const page = shown.outlet.component as Partial<AskingPage>;
  return page.mayLeave ? (page as AskingPage) : askingPageIn(shown.children);
}
