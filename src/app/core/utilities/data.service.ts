import { Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/**
 * Values that the parts of a page share by key. The page provides this service, so the values are gone when it closes.
 * New subscribers receive the latest value.
 */
@Injectable()
export class DataService {
  readonly #streams = new Map<string, BehaviorSubject<unknown>>();

  set<T>(key: string, value: T): BehaviorSubject<T> {
    const stream = this.get<T>(key) as BehaviorSubject<T>;
    stream.next(value);
    return stream;
  }

  get<T>(key: string): BehaviorSubject<T | null> {
    const stream = this.#streams.get(key) ?? new BehaviorSubject<unknown>(null);
    this.#streams.set(key, stream);
    return stream as BehaviorSubject<T | null>;
  }

  remove(key: string): void {
    this.#streams.delete(key);
  }
}
