import { Directive, ElementRef, effect, inject, input } from '@angular/core';
import { showMarkup } from '@core/records/show-markup';

/** What `[innerHTML]="text | safe"` shows, for the page that the app starts with: it doesn't wait for the cleaner. */
@Directive({ selector: '[written]' })
export class WrittenDirective {
  readonly written = input<string>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    effect(() => void showMarkup(element, this.written()));
  }
}
