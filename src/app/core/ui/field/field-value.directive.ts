import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';

let count = 0;

/**
 * Put this on the text of a button in an `app-field`, if it shows what is chosen. Otherwise screen readers would use
 * the field's label as the name of the button, and not read this text.
 */
@Directive({ selector: '[appFieldValue]' })
export class FieldValueDirective {
  constructor() {
    const value = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      const label = value.closest('label')?.querySelector('.label');
      if (!label) return;
      label.id = `field-label-${++count}`;
      value.id = `field-value-${count}`;
      value.closest('button')?.setAttribute('aria-labelledby', `${label.id} ${value.id}`);
    });
  }
}
