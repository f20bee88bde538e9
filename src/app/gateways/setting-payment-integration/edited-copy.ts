import { type WritableSignal, linkedSignal } from '@angular/core';

/**
 * A record's copy that the user edits. The record can be read anew at any time, and an answer may be slow: what the user has
 * changed by then stays, and the rest is as it came.
 */
export const editedCopy = <T extends object>(record: () => T): WritableSignal<T> =>
  linkedSignal<T, T>({
    source: record,
    computation: (fresh, before) =>
      before ? { ...fresh, ...changesBetween(before.source, before.value) } : fresh,
  });

const changesBetween = <T extends object>(source: T, edited: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(edited).filter(([name, value]) => value !== source[name as keyof T]),
  ) as Partial<T>;
