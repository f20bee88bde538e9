type Lists = Readonly<Record<string, readonly { readonly id?: string | null }[]>>;

/** Tells a new business which lists are still empty and where to fill them. "" if none is. */
export function emptyListsHint(lists: Lists): string {
  const missing = Object.keys(lists).filter((name) => !lists[name]?.some(({ id }) => id));
  return missing.length
    ? `There are no ${missing.join(' or ')} yet. They can be added in Settings, under Other.`
    : '';
}
