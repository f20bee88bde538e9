/**
 * Applies the user's changes to a selection of people. `seen` was the selection when they started, and
 * `present` is the latest one, so people whom others have added or removed since then stay that way.
 */
export const mergeChoice = (
  chosen: readonly string[],
  seen: readonly string[],
  present: readonly string[],
): string[] =>
  [...new Set([...chosen, ...present])].filter(
    (id) => !seen.includes(id) || (chosen.includes(id) && present.includes(id)),
  );

/** Whether two selections have the same entries, in any order. */
export const isSameChoice = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && one.every((id) => other.includes(id));
