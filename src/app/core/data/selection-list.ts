import { type Signal, type WritableSignal, computed, linkedSignal, signal, untracked } from '@angular/core';
import { searchFormat } from '@core/records/texts';

const STEP = 15;

interface Options<T> {
  /** The rows to choose from. They may arrive or change later, as inputs do. */
  readonly all: Signal<readonly T[]>;
  readonly idOf: (row: T) => string;
  /** What the search looks at. */
  readonly textOf: (row: T) => string | null | undefined;
  /** The ids that are chosen at first. */
  readonly chosen?: Signal<readonly string[]>;
}

/**
 * Picking from a list in memory: the chosen rows first, a search over all, fifteen rows at a time. Bind `text` to the
 * search bar. Search forms are worked out once for each list, so that every key press answers at once with ten thousand
 * rows.
 */
export class SelectionList<T> {
  readonly text = signal('');
  readonly shown: Signal<readonly T[]>;
  readonly hasMore: Signal<boolean>;
  /** All rows that the search finds, in the order in which they show. */
  readonly found: Signal<readonly T[]>;
  readonly #chosen: WritableSignal<ReadonlySet<string>>;
  readonly #limit: WritableSignal<number>;

  constructor({ all, idOf, textOf, chosen }: Options<T>) {
    this.#chosen = linkedSignal(() => new Set(chosen?.() ?? []));
    const rows = computed(() =>
      all().map((row) => ({ row, id: idOf(row), text: searchFormat(textOf(row)) })),
    );
    // What was chosen since then stays where it is: no row jumps away under a tap.
    this.found = computed(() => {
      const searched = searchFormat(this.text());
      const first = untracked(this.#chosen);
      const found = rows().filter(({ text }) => text.includes(searched));
      const isFirst = ({ id }: { readonly id: string }) => first.has(id);
      return [...found.filter(isFirst), ...found.filter((row) => !isFirst(row))].map(({ row }) => row);
    });
    this.#limit = linkedSignal({ source: this.found, computation: () => STEP });
    this.shown = computed(() => this.found().slice(0, this.#limit()));
    this.hasMore = computed(() => this.found().length > this.#limit());
  }

  /** Shows the next rows. */
  readonly more = (): void => this.#limit.update((limit) => limit + STEP);

  /** The chosen ids, also of rows that the search hides. */
  get chosenIds(): readonly string[] {
    return [...this.#chosen()];
  }

  isChosen(id: string): boolean {
    return this.#chosen().has(id);
  }

  /** Chooses exactly these. */
  choose(ids: Iterable<string>): void {
    this.#chosen.set(new Set(ids));
  }

  toggle(id: string, isChosen = !this.isChosen(id)): void {
    this.toggleAll([id], isChosen);
  }

  toggleAll(ids: Iterable<string>, isChosen: boolean): void {
    this.#chosen.update((chosen) => {
      const next = new Set(chosen);
      for (const id of ids) {
        if (isChosen) next.add(id);
        else next.delete(id);
      }
      return next;
    });
  }
}
