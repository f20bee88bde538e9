const CHECK_INTERVAL = 500;

/**
 * Calls `end` when the user stops the program: with Ctrl-C, by closing the window, or with `kill`. `kill` may only stop
 * npm and its shell, but not this process, so it also watches its parent.
 */
export function onEnd(end) {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => end());
  const parent = process.ppid;
  // Without npm, it may be meant to continue after its window was closed.
  if (process.env.npm_lifecycle_event)
    setInterval(() => {
      if (process.ppid !== parent) end();
    }, CHECK_INTERVAL).unref();
}
