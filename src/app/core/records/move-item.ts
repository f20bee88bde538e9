/** The list with one item at another place. Beyond the end is the last place. */
export function moveItem<T>(list: readonly T[], from: number, to: number): readonly T[] {
  const moved = [...list];
  moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}
