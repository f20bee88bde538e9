/** Moves an item to another index. If that is beyond the end, the item becomes the last one. */
export function moveItem<T>(list: readonly T[], from: number, to: number): readonly T[] {
  const moved = [...list];
  moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}
