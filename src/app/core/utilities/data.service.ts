import { Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/**
 * Values that the parts of one page share by key; the page provides it, so that nothing outlives the page. Each stream
 * hands its latest value to whoever subscribes.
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
