/**
 * Adds external scripts to the page and keeps one promise per address, so that simultaneous and
 * later callers share a load.
 */
const loads = new Map<string, Promise<void>>();

/** Loads an external script once. After a failure, the next call tries again. */
export function loadScript(address: string, id = ''): Promise<void> {
  const load = loads.get(address) ?? append(address, id);
  loads.set(address, load);
  // Without this, a rejected promise would be handed out forever. Callers still see the rejection
  // through `load`.
  load.catch(() => loads.delete(address));
  return load;
}

function append(address: string, id: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script');
    Object.assign(script, { src: address, id, async: true, onload: () => resolve() });
    script.onerror = () => {
      script.remove();
      reject(new Error(`${new URL(address, location.href).host} can't be reached`));
    };
    document.head.append(script);
  });
}
