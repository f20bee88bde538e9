import { signal } from '@angular/core';
import { Part } from './part';

/**
 * One record that a page or a modal needs: `record` is undefined until it has come. When it can't be read `app-retry` names
 * it and offers to try again; where all is about it, `leaveWhenGone` leaves.
 */
export class OneRecord<T> extends Part<T | undefined, T> {
  readonly record = this.found;

  constructor(name: string, read: () => Promise<T>) {
    super(name, read, signal<T | undefined>(undefined));
  }
}
