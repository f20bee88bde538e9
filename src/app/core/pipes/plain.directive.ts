import { Directive, computed, input } from '@angular/core';
import { plainMarkup } from '@core/records/markup';

/**
 * Shows what people type (names, titles): `<h2 [plain]="client.name"></h2>`. Anybody may have typed it, so bold, italic
 * and underlined words are all that it can be. What the business writes on purpose goes through the `safe` pipe.
 */
@Directive({ selector: '[plain]', host: { '[innerHTML]': 'markup()' } })
export class PlainDirective {
  readonly plain = input.required<string | number | null | undefined>();
  protected readonly markup = computed(() => plainMarkup(this.plain()));
}
