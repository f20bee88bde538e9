import { type Signal, computed, inject, signal } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import type { Choices } from '@core/data/choices';
import { type Edit, MergeService } from '@core/data/merge.service';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { merge } from '@core/records/merge';

type TabWrite<T extends object> = Omit<Edit<T>, 'opened' | 'typed' | 'read'> & {
  readonly current: Observable<Reply>;
};

/** What is kept about the client who is open, while it is changed on a tab. It is the first thing that the tab loads. */
export class TabRecord<T extends object> {
  readonly #merges = inject(MergeService);
  readonly name: string;
  readonly hasFailed: Signal<boolean>;
  /** As the service has it. */
  readonly #stored = signal<T | null>(null);
  /** With what was changed here; none until it has been loaded. */
  readonly value = signal<T | null>(null);
  readonly isChanged = computed(() => JSON.stringify(this.value()) !== JSON.stringify(this.#stored()));

  constructor(
    private readonly loaded: Choices<ServerRecord>,
    private readonly read: (record: ServerRecord) => T,
  ) {
    ({ name: this.name, hasFailed: this.hasFailed } = loaded);
  }

  /** Also for "Try again". */
  readonly load = async (): Promise<void> => {
    const before = this.value();
    await this.loaded.load();
    const [record] = this.loaded.rows();
    if (!record || this.loaded.hasFailed()) return;
    const stored = this.read(record);
    // What was changed on the way is newer than what has come.
    this.value.update((typed) => (typed && before ? merge(before, typed, stored).mine : stored));
    this.#stored.set(stored);
  };

  /** Somebody else may have changed it meanwhile: `current` asks for it. Whether it was stored. */
  async save({ current, send, ...write }: TabWrite<T>): Promise<boolean> {
    const [opened, typed] = [this.#stored(), this.value()];
    if (!opened || !typed) return false;
    const read = async () => {
      const record = payloadOf<ServerRecord>(await lastValueFrom(current));
      if (!Object.keys(record).length) throw new RefusedRead('');
      return this.read(record);
    };
    const saved = await this.#merges.save({ ...write, opened, typed, read, send });
    if (!saved) return false;
    this.value.set(saved.record);
    this.#stored.set(saved.record);
    return true;
  }
}
