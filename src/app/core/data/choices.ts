import { signal } from '@angular/core';
import { Part } from './part';

/**
 * A list that a page needs besides its own rows, such as the categories for a select field. It loads
 * independently of the page's other data, and `app-retry` offers to try again if that fails.
 */
export class Choices<T> extends Part<readonly T[]> {
  readonly rows = this.found;

  constructor(name: string, read: () => Promise<readonly T[]>) {
    super(name, read, signal<readonly T[]>([]));
  }
}
