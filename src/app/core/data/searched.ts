import { type Signal, computed, linkedSignal } from '@angular/core';
import { searchFormat } from '@core/records/texts';

/** The number of rows added at a time while scrolling, so that long lists open quickly. */
const STEP = 15;

/**
 * Returns the rows whose text contains the search text, or all rows if there is none. Texts are normalised
 * once per list, so that typing stays fast even with ten thousand rows.
 */
export function searched<T>(
  rows: Signal<readonly T[]>,
  text: Signal<string>,
  textOf: (row: T) => string | null | undefined,
): Signal<readonly T[]> {
  const searchable = computed(() => rows().map((row) => searchFormat(textOf(row))));
  return computed(() => {
    const searchText = searchFormat(text());
    // Read this even without a search text, so that the first key press doesn't have to wait for it.
    const rowTexts = searchable();
    return searchText ? rows().filter((_, index) => rowTexts[index].includes(searchText)) : rows();
  });
}

/** Returns the first rows of a loaded list, and more on demand. Starts from the top when `start` changes. */
export function inSteps<T>(all: Signal<readonly T[]>, start: Signal<unknown>) {
  const limit = linkedSignal({ source: start, computation: () => STEP });
  return {
    rows: computed(() => (all().length > limit() ? all().slice(0, limit()) : all())),
    hasMore: computed(() => all().length > limit()),
    more: (): void => limit.update((rows) => rows + STEP),
  };
}
