import { type Signal, computed } from '@angular/core';
import { searchTest } from '@core/records/texts';

/** The rows whose text holds what was searched, in their own order; all of them without a search. */
export function searched<T>(
  rows: Signal<readonly T[]>,
  text: Signal<string>,
  textOf: (row: T) => string,
): Signal<readonly T[]> {
  return computed(() => {
    const matches = searchTest(text());
    return text() ? rows().filter((row) => matches(textOf(row))) : rows();
  });
}
