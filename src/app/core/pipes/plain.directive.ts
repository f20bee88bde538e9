import { Directive, ElementRef, SecurityContext, effect, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { plainMarkup } from '@core/records/markup';

/**
 * Shows a name or title exactly as it was typed: `<h2 [plain]="client.name"></h2>`. For formatted texts, use the `safe`
 * pipe.
 */
@Directive({ selector: '[plain]' })
export class PlainDirective {
  readonly plain = input.required<string | number | null | undefined>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const sanitizer = inject(DomSanitizer);
    effect(() => {
      const markup = plainMarkup(this.plain());
      // Parsing takes most of the time when a list is drawn, and few names need it.
      if (/[<&]/.test(markup)) element.innerHTML = sanitizer.sanitize(SecurityContext.HTML, markup) ?? '';
      else element.textContent = markup;
    });
  }
}
