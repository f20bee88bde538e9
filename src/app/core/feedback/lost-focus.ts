const CONTROLS = 'a[href], button, input, select, textarea, [tabindex="0"], [contenteditable="true"]';

/**
 * The controls around one that has had the focus: first those after it, then those before it, nearest first.
 */
const neighbours = new WeakMap<Element, readonly HTMLElement[]>();

/** Older phones don't support `checkVisibility`. */
export const isDrawn = (element: Element): boolean => element.getClientRects().length > 0;

const canBeReached = (control: HTMLElement) =>
  isDrawn(control) && !control.matches(':disabled') && !control.closest('[aria-hidden=true]');

/** Finds the control that has replaced a removed one after redrawing. Undefined if several look the same. */
export function findReplacement(gone: HTMLElement, page: Element): HTMLElement | undefined {
  const [again, another] = [...page.querySelectorAll<HTMLElement>(gone.localName)].filter(
    (other) =>
      other.textContent === gone.textContent && other.ariaLabel === gone.ariaLabel && canBeReached(other),
  );
  return another ? undefined : again;
}

/** Moves the focus from a removed control to its replacement, or else to the nearest control. */
export function restoreFocus(gone: HTMLElement): void {
  if (document.activeElement !== document.body || isDrawn(gone)) return;
  const near = neighbours.get(gone)?.find(canBeReached);
  const page = near?.closest('.ion-page');
  ((page && findReplacement(gone, page)) ?? near)?.focus();
}

/**
 * Keeps the focus near a removed row, as users of a keyboard or screen reader would have to start from the
 * top otherwise. It does nothing after a tap, where focusing a field would open the phone's keyboard.
 */
export function watchRemovedControls(): void {
  // Elements have no size after they were removed.
  const sizes = new ResizeObserver(([{ target }]) => restoreFocus(target as HTMLElement));
  document.addEventListener('focusin', ({ target }) => {
    sizes.disconnect();
    // Dialogs are left out, as the framework returns the focus when they close.
    const page =
      target instanceof HTMLElement &&
      target.matches(':focus-visible') &&
      target.closest('.ion-page:not(ion-app)');
    if (!page) return;
    const all = [...page.querySelectorAll<HTMLElement>(CONTROLS)];
    const index = all.indexOf(target);
    neighbours.set(target, [...all.slice(index + 1), ...all.slice(0, Math.max(index, 0)).reverse()]);
    sizes.observe(target);
  });
}
