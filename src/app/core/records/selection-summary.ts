import { counted } from './texts';

interface Words<T> {
  /** Shown if all or none are selected, as none means all: "All clients". */
  readonly all: string;
  /** Shown after the number: "clients selected". */
  readonly some: string;
  /** If set, up to three items are listed by name. */
  readonly nameOf?: (item: T) => string;
  /** Shown if none of the selected items exist any more. */
  readonly none?: string;
}

/** "1 client selected", "2 clients selected". */
export const selectedCount = (count: number, one: string, selected = 'selected'): string =>
  `${counted(count, one)} ${selected}`;

/** Whether all items are selected, as none means all. The selection may still contain deleted items. */
export const isAllSelected = (ids: readonly string[], items: readonly { readonly id?: string }[]): boolean =>
  !ids.length || (items.length > 0 && items.every(({ id = '' }) => ids.includes(id)));

/** Summarises a selection for a filter. Deleted items are counted, but can't be listed by name. */
export function selectionSummary<T extends { readonly id?: string }>(
  ids: readonly string[],
  items: readonly T[],
  { all, some, nameOf, none = '' }: Words<T>,
): string {
  if (isAllSelected(ids, items)) return all;
  if (!nameOf || ids.length > 3) return `${ids.length} ${some}`;
  const names = items.filter(({ id = '' }) => ids.includes(id)).map(nameOf);
  return names.join(', ') || none;
}
