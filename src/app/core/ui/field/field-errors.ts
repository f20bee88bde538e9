import { signal } from '@angular/core';
import { isEmpty } from '@core/records/texts';

/**
 * The fields of a form that are marked as wrong. `app-field` shows the mark; the page shows one toast for all of them.
 *
 * Told which fields are wrong, `new FieldErrors(() => missing(this.record()))`, it marks them at `check`, and each mark goes
 * by itself once its field is right. Otherwise the page marks and clears them.
 */
export class FieldErrors<N extends string = string> {
  readonly #names = signal<ReadonlySet<N>>(new Set());
  readonly #wrong: (() => Readonly<Record<N, boolean>>) | undefined;

  constructor(wrong?: () => Readonly<Record<N, boolean>>) {
    this.#wrong = wrong;
  }

  has(name: N): boolean {
    return this.#names().has(name) && (this.#wrong?.()[name] ?? true);
  }

  get isClean(): boolean {
    return this.#names().size === 0;
  }

  /** Marks what is wrong now, and tells whether nothing is. */
  check(): boolean {
    const wrong = this.#wrong?.();
    if (wrong) this.#names.set(new Set((Object.keys(wrong) as N[]).filter((name) => wrong[name])));
    return this.isClean;
  }

  clear(name?: N): void {
    this.#names.update((names) => new Set(name ? [...names].filter((other) => other !== name) : []));
  }

  mark(...names: N[]): void {
    this.#names.update((marked) => new Set([...marked, ...names]));
  }

  /** Marks those of the record's fields that are empty, and tells whether all are filled in. */
  require<K extends N>(record: Readonly<Partial<Record<K, unknown>>>, names: readonly K[]): boolean {
    const empty = names.filter((name) => isEmpty(record[name]));
    this.mark(...empty);
    return empty.length === 0;
  }
}
