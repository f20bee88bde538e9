import { signal } from '@angular/core';
import { Part } from './part';

/**
 * One record that a page or modal needs; `record` is undefined until it has loaded. If loading fails,
 * `app-retry` offers to try again. If the whole page is about this record, use `leaveWhenGone` too.
 */
export class OneRecord<T> extends Part<T | undefined, T> {
  readonly record = this.found;

  constructor(name: string, read: () => Promise<T>) {
    super(name, read, signal<T | undefined>(undefined));
  }
}
