import { type Signal, type WritableSignal, computed, linkedSignal, signal, untracked } from '@angular/core';
import { inSteps, searched } from './searched';
import type { ShownList } from './shown-list';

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
 * search bar.
 */
export class SelectionList<T> implements ShownList {
  readonly text = signal('');
  readonly shown: Signal<readonly T[]>;
  readonly isLoaded = signal(true);
  readonly hasFailed = signal(false);
  readonly refusal = signal('');
  readonly isEmpty = computed(() => !this.shown().length);
  readonly hasMore: Signal<boolean>;
  /** Shows the next rows. */
  readonly more: () => void;
  /** All rows that the search finds, in the order in which they show. */
  readonly found: Signal<readonly T[]>;
  readonly #chosen: WritableSignal<ReadonlySet<string>>;

  constructor({ all, idOf, textOf, chosen }: Options<T>) {
    this.#chosen = linkedSignal(() => new Set(chosen?.() ?? []));
    const matching = searched(all, this.text, textOf);
    // What was chosen since then stays where it is: no row jumps away under a tap.
    this.found = computed(() => {
      const first = untracked(this.#chosen);
      const rows = matching();
      const isFirst = (row: T) => first.has(idOf(row));
      return first.size ? [...rows.filter(isFirst), ...rows.filter((row) => !isFirst(row))] : rows;
    });
    const { rows, hasMore, more } = inSteps(this.found, this.found);
    [this.shown, this.hasMore, this.more] = [rows, hasMore, more];
  }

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
