import { produce } from 'immer';

/** A record as it has just arrived, with the fields that the user changed while it was on its way: `typed`, once `shown`. */
export function keepTyped<T extends object>(arrived: T, shown: T, typed: T): T {
  const names = Object.keys(typed) as (keyof T)[];
  return produce(arrived, (draft) => {
    for (const name of names) if (typed[name] !== shown[name]) (draft as T)[name] = typed[name];
  });
}
