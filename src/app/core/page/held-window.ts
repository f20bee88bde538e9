let isReleased = false;

/**
 * Asks a question, and makes the browser ask too if the app would close before the user has answered. This
 * happens if they go back twice quickly.
 */
export async function warnBeforeClosing<T>(asking: () => Promise<T>): Promise<T> {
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

/** Stops the browser from asking. Call this before the app itself reloads or opens another address. */
export const releaseWindow = (): void => void (isReleased = true);
