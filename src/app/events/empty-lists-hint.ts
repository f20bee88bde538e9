type Lists = Readonly<Record<string, readonly { readonly id?: string | null }[]>>;

/** Says what a new business has nothing of to choose from yet, and where that is made; "" when there is some of each. */
export function emptyListsHint(lists: Lists): string {
  const missing = Object.keys(lists).filter((name) => !lists[name]?.some(({ id }) => id));
  return missing.length
    ? `There are no ${missing.join(' or ')} yet. They are added in Settings, under Other.`
    : '';
}
