import { type WritableSignal, computed } from '@angular/core';
import { produce } from 'immer';

/** A writable signal for each field of a record. */
export type Fields<T> = { readonly [K in keyof T]-?: WritableSignal<T[K]> };

/**
 * Use this to bind form controls to the fields of a record in a signal: `[(ngModel)]="product.title"`.
 * Setting a field replaces the record, and leaves the old one unchanged.
 */
export function fields<T extends object>(record: WritableSignal<T>): Fields<T> {
  const signals = new Map<string, WritableSignal<unknown>>();
  return new Proxy({} as Fields<T>, {
    get(_, name) {
      if (typeof name === 'symbol') return undefined;
      const field = signals.get(name) ?? createField(record, name as keyof T);
      signals.set(name, field as WritableSignal<unknown>);
      return field;
    },
  });
}

function createField<T extends object, K extends keyof T>(
  record: WritableSignal<T>,
  name: K,
): WritableSignal<T[K]> {
  const value = computed(() => record()[name]);
  const set = (next: T[K]) =>
    record.update((current) =>
      produce(current, (draft) => {
        (draft as T)[name] = next;
      }),
    );
  const field = {
    set,
    update: (change: (current: T[K]) => T[K]) => set(change(value())),
    asReadonly: () => value,
  };
  return Object.assign(value, field) as unknown as WritableSignal<T[K]>;
}
