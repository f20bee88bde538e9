import { typeOn } from '@core/ui/controls/mark-value';
import { drawnAnew, followVanishing, isDrawn, takeOver } from './lost-focus';
import { isPageCovered } from './overlays';

/** Where the user was last on each page, for the way back to it. */
const places = new WeakMap<Element, HTMLElement>();
const appName = document.title;
/** How the user does something just now. */
let isByKeys = false;
/** After that a page that somebody comes back to has mostly drawn what has changed meanwhile, with new rows for the old. */
const TIME_TO_RENEW = 1000;
/** A menu may only repeat the row that it belongs to. */
const HEADINGS = 'h1, h2, app-action-menu .head :is(.row-title, .text)';
/** By then the framework has given the focus back. */
const TIME_TO_RETURN = 100;

function textOf(heading: Element): string {
  const lines = heading.childElementCount ? [...heading.children] : [heading];
  return lines
    .map(({ textContent }) => textContent.trim())
    .filter(Boolean)
    .join(', ');
}

/** To be called when a heading changes: a modal is named after its own, the window after that of its page. */
export function nameAfter(heading: HTMLElement): void {
  const text = textOf(heading);
  const modal = heading.closest('ion-modal');
  if (!text) return;
  if (modal) modal.shadowRoot?.querySelector('[role=dialog]')?.setAttribute('aria-label', text);
  else if (isDrawn(heading)) document.title = `${text} · ${appName}`;
}

function arriveAt(room: HTMLElement, headings: string, place?: HTMLElement): void {
  const heading = [...room.querySelectorAll<HTMLElement>(headings)].find(isDrawn);
  // The page of a tab stands beneath the heading of another one, and the focus on the tab.
  if (!heading) return;
  nameAfter(heading);
  // A field may have taken the focus by itself.
  if (room.contains(document.activeElement)) return;
  heading.tabIndex = -1;
  if (!place || !isDrawn(place)) return heading.focus({ preventScroll: true });
  place.focus({ preventScroll: true });
  setTimeout(() => {
    if (document.activeElement !== document.body || isPageCovered() || !isDrawn(heading)) return;
    (drawnAnew(place, room) ?? heading).focus({ preventScroll: true });
  }, TIME_TO_RENEW);
}

/** Of several modals and dialogs only the topmost can be heard. The framework silences the page alone. */
function silenceBeneath(gone?: EventTarget | null): void {
  const open = [...document.querySelectorAll('ion-modal, ion-alert')].filter((overlay) => overlay !== gone);
  const top = open.pop();
  top?.removeAttribute('aria-hidden');
  for (const overlay of open) overlay.setAttribute('aria-hidden', 'true');
}

/**
 * What opened a modal or a dialog has the focus again after it, unless it is gone by then. The way back by Escape leaves the field
 * first, in which the user then types on; for a finger it would open the phone's keyboard.
 */
function comeBack(): void {
  const pages = [...document.querySelectorAll('.ion-page')];
  const place = places.get(pages.findLast(isDrawn) ?? document.body);
  if (!place) return;
  takeOver(place);
  if (isByKeys && document.activeElement === document.body) typeOn(place);
}

function takeCursorFrom(room: HTMLElement): void {
  const cursor = getSelection();
  if (room.contains(cursor?.anchorNode ?? null)) cursor?.removeAllRanges();
}

/**
 * Moves the focus for people who use a keyboard or a screen reader: to the heading of a new page or modal, and back to where
 * it was afterwards. So each modal needs an `h1` or `h2`. A field that was locked while its form was sent gets the focus back.
 */
export function manageFocus(): void {
  // A text cursor in a page out of sight costs time at each frame: the browser looks for its place.
  for (const leaving of ['ionViewWillLeave', 'ionModalWillDismiss'])
    document.addEventListener(leaving, ({ target }) => takeCursorFrom(target as HTMLElement), true);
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
      places.set(page, target);
  });
  const enterPage = (page: HTMLElement) => {
    const isFromTabs = document.activeElement?.localName === 'ion-tab-button';
    if (!isPageCovered()) arriveAt(page, 'h1', isFromTabs ? undefined : places.get(page));
  };
  followVanishing();
  // It doesn't bubble. The framework still changes the page's classes then: to measure at once styles all of it twice.
  document.addEventListener(
    'ionViewDidEnter',
    ({ target }) => requestAnimationFrame(() => enterPage(target as HTMLElement)),
    true,
  );
  document.addEventListener('ionModalDidPresent', ({ target }) => arriveAt(target as HTMLElement, HEADINGS));
  for (const kind of ['Modal', 'Alert']) {
    document.addEventListener(`ion${kind}DidPresent`, () => silenceBeneath());
    document.addEventListener(`ion${kind}WillDismiss`, ({ target }) => silenceBeneath(target));
    // Where two go at about the same time, the first was still there as the second began to go.
    document.addEventListener(`ion${kind}DidDismiss`, ({ target }) => {
      silenceBeneath(target);
      setTimeout(comeBack, TIME_TO_RETURN);
    });
  }
}
