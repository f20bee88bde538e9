import { signal } from '@angular/core';
import { Part } from './part';

/**
 * A list that a page needs beside its own rows, such as the categories to choose from. Each arrives by itself, and when it
 * can't be read `app-retry` names it and offers to try again.
 */
export class Choices<T> extends Part<readonly T[]> {
  readonly rows = this.found;

  constructor(name: string, read: () => Promise<readonly T[]>) {
    super(name, read, signal<readonly T[]>([]));
  }
}
