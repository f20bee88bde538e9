/** Tells the other windows that a form is being filled in here, until that is called or the window has gone, however it went. */
export function lockForm(key: string): () => void {
  let unlock = (): void => undefined;
  const open = new Promise<void>((done) => (unlock = done));
  void locks()?.request(key, { mode: 'shared' }, () => open);
  return unlock;
}

/** In how many windows it is being filled in. */
export async function formLocks(key: string): Promise<number> {
  const { held = [] } = (await locks()?.query()) ?? {};
  return held.filter(({ name }) => name === key).length;
}

/** Older phones have none. */
const locks = () => (navigator as Partial<Navigator>).locks;
