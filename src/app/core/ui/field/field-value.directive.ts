import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';

let count = 0;

/**
 * On the words within a button of an `app-field` that tell what is chosen. Screen readers would take the field's label for the
 * whole name of the button, and leave them out.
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
