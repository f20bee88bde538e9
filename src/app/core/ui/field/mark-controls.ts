import { ElementRef, afterRenderEffect, inject } from '@angular/core';

/**
 * The controls that screen readers can announce as invalid. Radio buttons are marked as a group. Buttons aren't
 * included, as the error icon is already part of their name.
 */
const CONTROLS = "input:not([type='radio']), select, textarea, [role='radiogroup'], [contenteditable='true']";

/**
 * Tells screen readers which controls are invalid: all those inside the component's child elements that match `within`.
 * Call this in the component's constructor.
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
