import { Injectable, Pipe, type PipeTransform, inject } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import { cleanMarkup } from '@core/records/clean-markup';

/**
 * Shows formatted texts from the business or the service, such as notes, forms and terms: `<div [innerHTML]="notes |
 * safe"></div>`. For names and other texts without formatting, use `[plain]`.
 */
@Pipe({ name: 'safe' })
@Injectable({ providedIn: 'root' })
export class SafePipe implements PipeTransform {
  readonly #sanitizer = inject(DomSanitizer);

  transform(markup: string | null | undefined): SafeHtml {
    // eslint-disable-next-line no-restricted-syntax -- the one place where cleaned markup becomes trusted
    return this.#sanitizer.bypassSecurityTrustHtml(cleanMarkup(markup));
  }
}
