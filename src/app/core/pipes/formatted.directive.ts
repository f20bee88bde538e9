import { Directive, ElementRef, effect, inject, input } from '@angular/core';
import { showMarkup } from '@core/records/show-markup';

/**
 * Does the same as `[innerHTML]="text | safe"` on the login page, which doesn't wait for the code that cleans the HTML.
 */
@Directive({ selector: '[formatted]' })
export class FormattedDirective {
  readonly formatted = input<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    effect(() => void showMarkup(element, this.formatted()));
  }
}
