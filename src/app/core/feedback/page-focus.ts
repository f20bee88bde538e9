import { refocusField } from '@core/ui/controls/mark-value';
import { findReplacement, isDrawn, restoreFocus, watchRemovedControls } from './lost-focus';
import { isPageCovered } from './overlays';

/** The last focused element of each page, for when the user returns to it. */
const lastFocused = new WeakMap<Element, HTMLElement>();
const appName = document.title;
/** Whether the user's latest input came from the keyboard. */
let isByKeys = false;
/** When returning to a page, changed rows have usually been redrawn after this time, in milliseconds. */
const TIME_TO_RENEW = 1000;
/** Action menus may have no heading of their own, but repeat the text of their row. */
const HEADINGS = 'h1, h2, app-action-menu .head :is(.row-title, .text)';
/** After this time, in milliseconds, the framework has returned the focus. */
const TIME_TO_RETURN = 100;

function textOf(heading: Element): string {
  const lines = heading.childElementCount ? [...heading.children] : [heading];
  return lines
    .map(({ textContent }) => textContent.trim())
    .filter(Boolean)
    .join(', ');
}

/**
 * Call this when a heading changes. A modal's heading is its label, and a page's heading becomes the window
 * title.
 */
export function nameAfter(heading: HTMLElement): void {
  const text = textOf(heading);
  const modal = heading.closest('ion-modal');
  if (!text) return;
  if (modal) modal.shadowRoot?.querySelector('[role=dialog]')?.setAttribute('aria-label', text);
  else if (isDrawn(heading)) document.title = `${text} · ${appName}`;
}

function focusHeading(container: HTMLElement, headings: string, previous?: HTMLElement): void {
  const heading = [...container.querySelectorAll<HTMLElement>(headings)].find(isDrawn);
  // Pages inside tabs have no heading of their own, and the focus stays on the tab.
  if (!heading) return;
  nameAfter(heading);
  // A field may have received the focus automatically.
  if (container.contains(document.activeElement)) return;
  heading.tabIndex = -1;
  if (!previous || !isDrawn(previous)) return heading.focus({ preventScroll: true });
  previous.focus({ preventScroll: true });
  setTimeout(() => {
    if (document.activeElement !== document.body || isPageCovered() || !isDrawn(heading)) return;
    (findReplacement(previous, container) ?? heading).focus({ preventScroll: true });
  }, TIME_TO_RENEW);
}

/**
 * If several modals and dialogs are open, hides all but the top one from screen readers. The framework only
 * hides the page.
 */
function hideLowerOverlays(gone?: EventTarget | null): void {
  const open = [...document.querySelectorAll('ion-modal, ion-alert')].filter((overlay) => overlay !== gone);
  const top = open.pop();
  top?.removeAttribute('aria-hidden');
  for (const overlay of open) overlay.setAttribute('aria-hidden', 'true');
}

/**
 * Returns the focus after an overlay has closed, if the framework couldn't because the element was redrawn. A
 * text field only gets it back for keyboard users, as it would open the phone's keyboard otherwise.
 */
function returnFocus(): void {
  const pages = [...document.querySelectorAll('.ion-page')];
  const previous = lastFocused.get(pages.findLast(isDrawn) ?? document.body);
  if (!previous) return;
  restoreFocus(previous);
  if (isByKeys && document.activeElement === document.body) refocusField(previous);
}

/**
 * Manages the focus for people who use a keyboard or screen reader. It moves to the heading of a new page or
 * modal, so each modal needs an `h1` or `h2`, and returns to its previous element afterwards. A field that
 * was disabled while its form was being sent gets the focus back too.
 */
export function manageFocus(): void {
  // Remove the text cursor from pages that are left, as browsers would calculate its position for every frame.
  // Asking whether it is there would calculate all styles. `ionViewWillLeave` is also sent by modals that close.
  // While a form covers the page, the cursor is in the form. In WebKit, its field would ignore what is typed next.
  const removeCursor = () => isPageCovered() || getSelection()?.removeAllRanges();
  document.addEventListener('ionNavWillChange', removeCursor, true);
  for (const kind of ['keydown', 'pointerdown'])
    document.addEventListener(kind, () => (isByKeys = kind === 'keydown'), true);
  const unlocking = new MutationObserver(([{ target }]) => {
    if (document.activeElement === document.body) (target as HTMLElement).focus({ preventScroll: true });
  });
  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    unlocking.disconnect();
    unlocking.observe(target, { attributeFilter: ['disabled'] });
    for (
      let page = target.closest('.ion-page');
      page;
      page = page.parentElement?.closest('.ion-page') ?? null
    )
      lastFocused.set(page, target);
  });
  const enterPage = (page: HTMLElement) => {
    const isFromTabs = document.activeElement?.localName === 'ion-tab-button';
    if (!isPageCovered()) focusHeading(page, 'h1', isFromTabs ? undefined : lastFocused.get(page));
  };
  watchRemovedControls();
  // This event doesn't bubble. Wait for a frame, as the framework is still changing the page's classes, and
  // measuring now would calculate all styles twice.
  document.addEventListener(
    'ionViewDidEnter',
    ({ target }) => requestAnimationFrame(() => enterPage(target as HTMLElement)),
    true,
  );
  // The framework moves the focus only once an overlay has opened. Until then, the Tab key would reach the buttons
  // beneath, and the focus would return to one of them.
  document.addEventListener('ionAlertWillPresent', ({ target }) =>
    queueMicrotask(() => (target as HTMLElement).focus()),
  );
  const enterModal = ({ target }: Event) => focusHeading(target as HTMLElement, HEADINGS);
  document.addEventListener('ionModalWillPresent', (event) => queueMicrotask(() => enterModal(event)));
  document.addEventListener('ionModalDidPresent', enterModal);
  for (const kind of ['Modal', 'Alert']) {
    document.addEventListener(`ion${kind}DidPresent`, () => hideLowerOverlays());
    document.addEventListener(`ion${kind}WillDismiss`, ({ target }) => hideLowerOverlays(target));
    // If two overlays close at about the same time, the first one was still there when the second began to
    // close.
    document.addEventListener(`ion${kind}DidDismiss`, ({ target }) => {
      hideLowerOverlays(target);
      setTimeout(returnFocus, TIME_TO_RETURN);
    });
  }
}
