import type { Typed } from './typed';

export type FormOfTab = Pick<Typed<object>, 'isChanged' | 'isOpen' | 'mayLeave'>;

/**
 * For a form whose tabs are sent or saved each by itself: who leaves is asked about each of them, and sees it meanwhile. `save`
 * of these doesn't leave by itself.
 */
export async function mayLeaveTabs<K>(
  tabs: readonly (readonly [K, FormOfTab])[],
  choose: (key: K) => void,
): Promise<boolean> {
  for (const [key, form] of tabs) {
    if (!form.isChanged() && !form.isOpen()) continue;
    choose(key);
    if (!(await form.mayLeave()) && (form.isChanged() || form.isOpen())) return false;
  }
  return true;
}
