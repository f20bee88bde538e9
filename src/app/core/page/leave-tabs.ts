import type { EditedForm } from './edited-form';

export type FormOfTab = Pick<EditedForm<object>, 'hasUnsavedInput' | 'mayLeave'>;

/**
 * For a page whose tabs are saved separately. Before leaving, it shows each tab with unsaved changes and asks
 * about it. The `save` option of these forms must not leave the page.
 */
export async function mayLeaveTabs<K>(
  tabs: readonly (readonly [K, FormOfTab])[],
  choose: (key: K) => void,
): Promise<boolean> {
  for (const [key, form] of tabs) {
    if (!form.hasUnsavedInput()) continue;
    choose(key);
    if (!(await form.mayLeave()) && form.hasUnsavedInput()) return false;
  }
  return true;
}
