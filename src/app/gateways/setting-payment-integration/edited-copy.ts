import { type WritableSignal, linkedSignal } from '@angular/core';

/** An editable copy of a record. When the record is reloaded, the user's changes stay and all other fields are updated. */
export const editedCopy = <T extends object>(record: () => T): WritableSignal<T> =>
  linkedSignal<T, T>({
    source: record,
    computation: (latest, previous) =>
      previous ? { ...latest, ...changesBetween(previous.source, previous.value) } : latest,
  });

const changesBetween = <T extends object>(source: T, edited: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(edited).filter(([name, value]) => value !== source[name as keyof T]),
  ) as Partial<T>;
