/** A choice among people that began with those who were `seen`: who has come or gone since is left alone. */
export const mergeChoice = (
  chosen: readonly string[],
  seen: readonly string[],
  present: readonly string[],
): string[] =>
  [...new Set([...chosen, ...present])].filter(
    (id) => !seen.includes(id) || (chosen.includes(id) && present.includes(id)),
  );
