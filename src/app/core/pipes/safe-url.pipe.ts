import { Injectable, Pipe, type PipeTransform, inject } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';

/** Allows a web address in an `iframe`. With any other address, the frame stays empty. */
@Pipe({ name: 'safeUrl' })
@Injectable({ providedIn: 'root' })
export class SafeUrlPipe implements PipeTransform {
  readonly #sanitizer = inject(DomSanitizer);

  transform(address: string | null | undefined): SafeResourceUrl {
    const [trusted] = /^https?:\/\/.*/is.exec(address ?? '') ?? ['about:blank'];
    // eslint-disable-next-line no-restricted-syntax -- the one place where a checked address becomes trusted
    return this.#sanitizer.bypassSecurityTrustResourceUrl(trusted);
  }
}
