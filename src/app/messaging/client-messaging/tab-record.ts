import { computed, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Choices } from '@core/data/choices';
import { overCurrent } from '@core/data/over-current';
import type { Reply, ServerRecord } from '@core/data/reply';
import { keepTyped } from '@core/records/keep-typed';

/** What is kept about the client who is open, while it is changed on a tab. It is the first thing that the tab loads. */
export class TabRecord<T extends object> {
  /** As the service has it. */
  readonly #stored = signal<T | null>(null);
  /** With what was changed here; none until it has been loaded. */
  readonly value = signal<T | null>(null);
  readonly isChanged = computed(() => JSON.stringify(this.value()) !== JSON.stringify(this.#stored()));

  constructor(
    private readonly loaded: Choices<ServerRecord>,
    private readonly read: (record: ServerRecord) => T,
  ) {}

  readonly refresh = async (): Promise<void> => {
    const before = this.value();
    await this.loaded.load();
    const [record] = this.loaded.rows();
    if (!record || this.loaded.hasFailed()) return;
    const stored = this.read(record);
    // What was changed on the way is newer than what has come.
    this.value.update((typed) => (typed && before ? keepTyped(stored, before, typed) : stored));
    this.#stored.set(stored);
  };

  /** Somebody else may have changed meanwhile what wasn't changed here: `current` asks for it. */
  store(current: Observable<Reply>, send: (value: T) => Observable<Reply>): Observable<Reply> {
    const [shown, typed] = [this.#stored(), this.value()];
    return overCurrent<ServerRecord>(
      current,
      (record) => Object.keys(record).length > 0,
      (record) => send(shown && typed ? keepTyped(this.read(record), shown, typed) : this.read(record)),
    );
  }

  saved(): void {
    this.#stored.set(this.value());
  }
}
