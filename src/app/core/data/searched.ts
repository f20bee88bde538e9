import { type Signal, computed, linkedSignal } from '@angular/core';
import { searchFormat } from '@core/records/texts';

/** Rows that show at a time. The next ones are drawn on the way down, so that a long list opens and answers at once. */
const STEP = 15;

/**
 * The rows whose text holds what was searched, in their own order; all of them without a search. Search forms are worked
 * out once for each list, so that every key press answers at once with ten thousand rows.
 */
export function searched<T>(
  rows: Signal<readonly T[]>,
  text: Signal<string>,
  textOf: (row: T) => string | null | undefined,
): Signal<readonly T[]> {
  const forms = computed(() => rows().map((row) => searchFormat(textOf(row))));
  return computed(() => {
    const wanted = searchFormat(text());
    // Worked out with the rows, not with the first key.
    const known = forms();
    return wanted ? rows().filter((_, at) => known[at].includes(wanted)) : rows();
  });
}

/** The first rows of a list in memory, and more of them on demand. They begin anew when `start` changes. */
export function inSteps<T>(all: Signal<readonly T[]>, start: Signal<unknown>) {
  const limit = linkedSignal({ source: start, computation: () => STEP });
  return {
    rows: computed(() => (all().length > limit() ? all().slice(0, limit()) : all())),
    hasMore: computed(() => all().length > limit()),
    more: (): void => limit.update((rows) => rows + STEP),
  };
}
