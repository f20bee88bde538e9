const LOOK_TIME = 500;

/**
 * For what has to be put away when the user ends the program: by Ctrl-C, with the window, or by `kill`. That one may reach only
 * npm, which ends the shell between the two and nothing more.
 */
export function onEnd(end) {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => end());
  const parent = process.ppid;
  // Without npm it may be meant to outlive the window in which it was started.
  if (process.env.npm_lifecycle_event)
    setInterval(() => {
      if (process.ppid !== parent) end();
    }, LOOK_TIME).unref();
}
