import type { Store } from './store.ts';
import { omit } from './values.ts';

/** The one record of this kind that a business has: what was saved, over the defaults. */
export function settingOf<T extends object>(store: Store, business: string, kind: string, defaults: T): T {
  const [saved] = store.collection<Partial<T>>(business, kind).all();
  return saved ? { ...defaults, ...omit(saved, 'id') } : defaults;
}
