import { type Signal, computed, signal } from '@angular/core';
import { searchFormat } from '@core/records/texts';

const STEP = 15;

interface Options<T> {
  readonly all: Signal<readonly T[]>;
  readonly idOf: (row: T) => string;
  readonly textOf: (row: T) => string;
  readonly chosen?: readonly string[];
}

/**
 * Picking from a list in memory: the chosen rows first, a search over the rest, fifteen rows at a time. Search forms are
 * worked out once for each list, so that every key press answers at once with ten thousand rows.
 */
export class SelectionList<T> {
  readonly text = signal('');
  /** Rows come first by what was chosen as the list was opened or last searched, so none jumps away under a tap. */
  readonly #first = signal<ReadonlySet<string>>(new Set());
  readonly #chosen = signal<ReadonlySet<string>>(new Set());
  readonly #limit = signal(STEP);
  readonly #prepared: Signal<readonly { readonly row: T; readonly id: string; readonly text: string }[]>;
  readonly #found: Signal<readonly T[]>;
  readonly shown: Signal<readonly T[]>;
  readonly hasMore: Signal<boolean>;

  constructor(options: Options<T>) {
    this.choose(options.chosen ?? []);
    this.#first.set(this.#chosen());
    this.#prepared = computed(() =>
      options.all().map((row) => ({ row, id: options.idOf(row), text: searchFormat(options.textOf(row)) })),
    );
    this.#found = computed(() => {
      const pattern = new RegExp(searchFormat(this.text()));
      const first = this.#first();
      const found = this.#prepared().filter(({ text }) => pattern.test(text));
      return [...found.filter(({ id }) => first.has(id)), ...found.filter(({ id }) => !first.has(id))].map(
        ({ row }) => row,
      );
    });
    this.shown = computed(() => this.#found().slice(0, this.#limit()));
    this.hasMore = computed(() => this.#found().length > this.#limit());
  }

  readonly more = (): void => this.#limit.update((limit) => limit + STEP);

  search(text: string): void {
    this.text.set(text);
    this.#first.set(this.#chosen());
    this.#limit.set(STEP);
  }

  isChosen(id: string): boolean {
    return this.#chosen().has(id);
  }

  get chosenIds(): readonly string[] {
    return [...this.#chosen()];
  }

  choose(ids: Iterable<string>): void {
    this.#chosen.set(new Set(ids));
  }

  toggle(id: string): void {
    this.#chosen.update((chosen) => {
      const next = new Set(chosen);
      if (!next.delete(id)) next.add(id);
      return next;
    });
  }
}
