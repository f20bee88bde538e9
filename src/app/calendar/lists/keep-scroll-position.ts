import { type Injector, afterNextRender } from '@angular/core';

/**
 * Keeps the scroll position stable when rows above the visible ones are rendered and turn out higher than their
 * placeholders. Only needed in Safari, which has no scroll anchoring.
 */
export function keepScrollPosition(element: HTMLElement, injector: Injector): void {
  if (CSS.supports('overflow-anchor', 'auto')) return;
  const content = element.closest('ion-content');
  const scroller = content?.shadowRoot?.querySelector('[part=scroll]');
  if (!content || !scroller) return;
  const { left, top, width } = content.getBoundingClientRect();
  const seen = document.elementFromPoint(left + width / 2, top + 1);
  const before = seen?.getBoundingClientRect().top ?? 0;
  afterNextRender(
    () => {
      if (seen?.isConnected && content.contains(seen))
        scroller.scrollTop += seen.getBoundingClientRect().top - before;
    },
    { injector },
  );
}
