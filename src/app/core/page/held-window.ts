import { DestroyRef, inject } from '@angular/core';

let isReleased = false;

function hold(isNeeded: () => boolean): () => void {
  const ask = (event: Event) => {
    if (!isReleased && isNeeded()) event.preventDefault();
  };
  addEventListener('beforeunload', ask);
  return () => removeEventListener('beforeunload', ask);
}

/**
 * For a field of what has a form: a way back of several steps, like a closed tab, can lead out of the app at once, where no
 * page is asked. Then the browser asks.
 */
export function holdWindow(isChanged: () => boolean): void {
  inject(DestroyRef).onDestroy(hold(isChanged));
}

/**
 * Who goes back twice may be out of the app before they could read what the first time has asked: until that is answered, the
 * browser asks as well.
 */
export async function inHeldWindow<T>(asking: () => Promise<T>): Promise<T> {
  const letGo = hold(() => true);
  try {
    return await asking();
  } finally {
    letGo();
  }
}

/** For when the app itself has to leave this address or load anew: that waits for nobody's answer. */
export const releaseWindow = (): void => void (isReleased = true);
