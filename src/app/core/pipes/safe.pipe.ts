import { Injectable, Pipe, type PipeTransform, inject } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import { cleanMarkup } from '@core/records/markup';

/** Lets rich text into an element with its inline styles, which the framework's own cleaner would drop. */
@Pipe({ name: 'safe' })
@Injectable({ providedIn: 'root' })
export class SafePipe implements PipeTransform {
  readonly #sanitizer = inject(DomSanitizer);

  transform(markup: string | null | undefined): SafeHtml {
    // eslint-disable-next-line no-restricted-syntax -- the one place where cleaned markup becomes trusted
    return this.#sanitizer.bypassSecurityTrustHtml(cleanMarkup(markup));
  }
}
