import { type Signal, type WritableSignal, computed, linkedSignal, signal, untracked } from '@angular/core';
import { inSteps, searched } from './searched';
import type { ShownList } from './shown-list';

interface Options<T> {
  /** The rows to choose from. They can be loaded later. */
  readonly all: Signal<readonly T[]>;
  readonly idOf: (row: T) => string;
  /** The text to search. */
  readonly textOf: (row: T) => string | null | undefined;
  /** The ids that are selected initially. */
  readonly chosen?: Signal<readonly string[]>;
}

/**
 * For selecting from a list that is already loaded: selected rows come first, the search covers all rows, and
 * fifteen more show at a time. Bind `text` to the search bar.
 */
export class SelectionList<T> implements ShownList {
  readonly text = signal('');
  readonly shown: Signal<readonly T[]>;
  readonly isLoaded = signal(true);
  readonly hasFailed = signal(false);
  readonly refusal = signal('');
  readonly isEmpty = computed(() => !this.shown().length);
  readonly hasMore: Signal<boolean>;
  readonly more: () => void;
  /** All rows that match the search, in display order. */
  readonly found: Signal<readonly T[]>;
  readonly #chosen: WritableSignal<ReadonlySet<string>>;

  constructor({ all, idOf, textOf, chosen }: Options<T>) {
    this.#chosen = linkedSignal(() => new Set(chosen?.() ?? []));
    const matching = searched(all, this.text, textOf);
    // Don't move rows while the user is selecting, as the next tap could hit the wrong one.
    this.found = computed(() => {
      const first = untracked(this.#chosen);
      const rows = matching();
      const isFirst = (row: T) => first.has(idOf(row));
      return first.size ? [...rows.filter(isFirst), ...rows.filter((row) => !isFirst(row))] : rows;
    });
    const { rows, hasMore, more } = inSteps(this.found, this.found);
    [this.shown, this.hasMore, this.more] = [rows, hasMore, more];
  }

  /** Includes selected rows that the search hides. */
  get chosenIds(): readonly string[] {
    return [...this.#chosen()];
  }

  isChosen(id: string): boolean {
    return this.#chosen().has(id);
  }

  /** Whether these rows are selected, and no others. */
  hasExactly(ids: readonly string[] | null): boolean {
    const expected = new Set(ids);
    return expected.size === this.#chosen().size && [...expected].every((id) => this.isChosen(id));
  }

  /** Replaces the selection. */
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
