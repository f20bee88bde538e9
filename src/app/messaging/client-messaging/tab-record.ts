import { computed, signal } from '@angular/core';
import { keepTyped } from '@core/records/keep-typed';

/** What is kept about the client who is open, while it is changed on a tab. */
export class TabRecord<T extends object> {
  /** As the service has it. */
  readonly #stored = signal<T | null>(null);
  /** With what was changed here; none until it has been loaded. */
  readonly value = signal<T | null>(null);
  readonly isChanged = computed(() => JSON.stringify(this.value()) !== JSON.stringify(this.#stored()));

  /** `before` is what the tab showed as the load began: what was changed since is newer than what has come. */
  arrive(stored: T, before: T | null): void {
    this.value.update((typed) => (typed && before ? keepTyped(stored, before, typed) : stored));
    this.#stored.set(stored);
  }

  /** What is to be stored: somebody else may have changed the rest meanwhile. */
  over(current: T): T {
    const [shown, typed] = [this.#stored(), this.value()];
    return shown && typed ? keepTyped(current, shown, typed) : current;
  }

  saved(): void {
    this.#stored.set(this.value());
  }
}
