import { ElementRef, afterRenderEffect, inject } from '@angular/core';

/** What screen readers can call wrong; of one out of several that is the group, and a button has its sign within its name. */
const CONTROLS = "input:not([type='radio']), select, textarea, [role='radiogroup'], [contenteditable='true']";

/**
 * Tells who only hears which controls are wrong: those in the parts of the component that `within` finds. To be called in its
 * constructor.
 */
export function markControls(isWrong: () => boolean, within: string): void {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  afterRenderEffect(() => {
    const isMarked = isWrong();
    for (const control of nativeElement.querySelectorAll(`:scope > ${within} :is(${CONTROLS})`))
      if (isMarked) control.setAttribute('aria-invalid', 'true');
      else control.removeAttribute('aria-invalid');
  });
}
