const CONTROLS = 'a[href], button, input, select, textarea, [tabindex="0"], [contenteditable="true"]';

/** What stood around a control as it had the focus: first what came after it, then what came before, the nearest first. */
const neighbours = new WeakMap<Element, readonly HTMLElement[]>();

/** Older phones have no `checkVisibility`. */
export const isDrawn = (element: Element): boolean => element.getClientRects().length > 0;

const canBeReached = (control: HTMLElement) =>
  isDrawn(control) && !control.matches(':disabled') && !control.closest('[aria-hidden=true]');

/** The same control, drawn anew. Nothing where several look like it. */
export function drawnAnew(gone: HTMLElement, page: Element): HTMLElement | undefined {
  const [again, another] = [...page.querySelectorAll<HTMLElement>(gone.localName)].filter(
    (other) =>
      other.textContent === gone.textContent && other.ariaLabel === gone.ariaLabel && canBeReached(other),
  );
  return another ? undefined : again;
}

/** Gives the focus of a control that is gone to the same one drawn anew, or else to the one that stands in its place. */
export function takeOver(gone: HTMLElement): void {
  if (document.activeElement !== document.body || isDrawn(gone)) return;
  const near = neighbours.get(gone)?.find(canBeReached);
  const page = near?.closest('.ion-page');
  ((page && drawnAnew(gone, page)) ?? near)?.focus();
}

/**
 * A removed row takes the focus with it: who goes by keyboard or by ear would be told nothing, and stand nowhere. Who taps loses
 * nothing by that, and a field that took the focus would open the phone's keyboard.
 */
export function followVanishing(): void {
  // An element without a page has no size.
  const sizes = new ResizeObserver(([{ target }]) => takeOver(target as HTMLElement));
  document.addEventListener('focusin', ({ target }) => {
    sizes.disconnect();
    // A question lies over all pages: what it hides has the focus again by itself.
    const page =
      target instanceof HTMLElement &&
      target.matches(':focus-visible') &&
      target.closest('.ion-page:not(ion-app)');
    if (!page) return;
    const all = [...page.querySelectorAll<HTMLElement>(CONTROLS)];
    const at = all.indexOf(target);
    neighbours.set(target, [...all.slice(at + 1), ...all.slice(0, Math.max(at, 0)).reverse()]);
    sizes.observe(target);
  });
}
