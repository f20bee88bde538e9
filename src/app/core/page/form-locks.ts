/**
 * Tells other windows that this form is open here. It ends when the returned function is called or the window
 * closes.
 */
export function lockForm(key: string): () => void {
  let unlock = (): void => undefined;
  const open = new Promise<void>((done) => (unlock = done));
  void locks()?.request(key, { mode: 'shared' }, () => open);
  return unlock;
}

/** In how many windows the form is open. */
export async function formLocks(key: string): Promise<number> {
  const { held = [] } = (await locks()?.query()) ?? {};
  return held.filter(({ name }) => name === key).length;
}

/** Older phones don't support locks. */
const locks = () => (navigator as Partial<Navigator>).locks;
