let isReleased = false;

/**
 * Who goes back twice may be out of the app before they could read what the first time has asked: until that is answered, the
 * browser asks as well.
 */
export async function inHeldWindow<T>(asking: () => Promise<T>): Promise<T> {
  const hold = (event: Event) => {
    if (!isReleased) event.preventDefault();
  };
  addEventListener('beforeunload', hold);
  try {
    return await asking();
  } finally {
    removeEventListener('beforeunload', hold);
  }
}

/** For when the app itself has to leave this address or load anew: that waits for nobody's answer. */
export const releaseWindow = (): void => void (isReleased = true);
