/*
 * Small DOM helpers: a missing element is ignored when removed and has no classes, and markup is
 * cleaned before it becomes nodes.
 */
import { Injectable } from '@angular/core';
import { cleanMarkup } from '@core/records/clean-markup';

@Injectable({ providedIn: 'root' })
export class NativeService {
  remove(element: Element | null | undefined): void {
    element?.remove();
  }

  createFragment(markup: string): DocumentFragment {
    // Has to be cleaned before parsing, as scripts in such a fragment would run once it is
    // inserted.
    return document.createRange().createContextualFragment(cleanMarkup(markup));
  }

  hasClass(element: Element | null | undefined, name: string): boolean {
    return element?.classList.contains(name) ?? false;
  }
}
