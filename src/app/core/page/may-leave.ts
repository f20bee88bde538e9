import { inject } from '@angular/core';
import { type ChildrenOutletContexts, PRIMARY_OUTLET, Router } from '@angular/router';
import { warnBeforeClosing } from './held-window';
import { leaveField } from './leave-field';

/** A page that can ask before it is left, e.g. about unsaved changes. */
interface AskingPage {
  mayLeave(): boolean | Promise<boolean>;
}

/** The pages that are currently asking. */
const answers = new Map<AskingPage, Promise<boolean>>();

/**
 * Whether a page is asking if it can be left. Modals that it opens for that, such as a question while saving,
 * are still allowed.
 */
export const isAskedToLeave = (): boolean => answers.size > 0;

/**
 * Use this in `canDeactivate`, so that the phone's back button asks the same question as the page's own.
 * Navigation by the app isn't stopped, as the app has asked before. If the user goes back twice quickly, the
 * question appears only once.
 */
export async function mayLeave(page: AskingPage): Promise<boolean> {
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return true;
  leaveField();
  const answer = answers.get(page) ?? Promise.resolve().then(() => page.mayLeave());
  answers.set(page, answer);
  try {
    return await warnBeforeClosing(() => answer);
  } finally {
    answers.delete(page);
  }
}

/**
 * Asks the open page whether it can be left, for navigation that the user didn't start there, such as opening
 * a notification. Returns true as well if saving has already left the page.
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
