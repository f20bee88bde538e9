import { counted } from './texts';

interface Words<T> {
  /** For none chosen, which stands for all, and for all chosen: "All clients". */
  readonly all: string;
  /** What follows their number: "clients selected". */
  readonly some: string;
  /** Up to three are named instead of counted. */
  readonly nameOf?: (item: T) => string;
  /** When none of them exists any longer. */
  readonly none?: string;
}

/** "1 client selected", "2 clients selected". */
export const selectedCount = (count: number, one: string, selected = 'selected'): string =>
  `${counted(count, one)} ${selected}`;

/** What the row of a filter says about its choice. Items that exist no longer count too, but have no name. */
export function selectionSummary<T extends { readonly id?: string }>(
  ids: readonly string[],
  items: readonly T[],
  { all, some, nameOf, none = '' }: Words<T>,
): string {
  if (!ids.length || ids.length === items.length) return all;
  if (!nameOf || ids.length > 3) return `${ids.length} ${some}`;
  const names = items.filter(({ id = '' }) => ids.includes(id)).map(nameOf);
  return names.join(', ') || none;
}
