/** How far from the top the highest and the lowest value lie, in per cent of the height. A 0 lies on the ground. */
const TOP = 36;
const BOTTOM = 89;
const GROUND = 100;
/** Smaller changes than this share of the value don't fill the height: they would look like large ones. */
const LEAST_SPAN = 0.04;

const edgesOf = (values: readonly number[]) => {
  const known = values.filter((value) => value > 0);
  return known.length ? { least: Math.min(...known), most: Math.max(...known) } : { least: 0, most: 0 };
};

/**
 * Gives each value its distance from the top. `count` values are in sight, from `start` on, and stand in the middle. Wherever
 * the user looks, the same change has the same height.
 */
export function bandOf(values: readonly number[], start: number, count: number): (value: number) => number {
  const spans = values.map((_, at) => {
    const { least, most } = edgesOf(values.slice(at, at + count));
    return Math.max(most - least, most * LEAST_SPAN);
  });
  const span = Math.max(...spans);
  const { least, most } = edgesOf(values.slice(start, start + count));
  const middle = (least + most) / 2;
  return (value) => (value > 0 ? (TOP + BOTTOM) / 2 - ((value - middle) / span) * (BOTTOM - TOP) : GROUND);
}

const rounded = (number: number) => Math.round(number * 100) / 100;

/** A smooth path through the heights, each in the middle of its column. It never swings beyond the points. */
export function curve(heights: readonly number[]): string {
  const steps = heights.slice(1).map((height, at) => height - (heights[at] ?? height));
  const slopeAt = (at: number) => {
    const [before = steps[at] ?? 0, after = before] = [steps[at - 1], steps[at]];
    return before * after > 0 ? (2 * before * after) / (before + after) : 0;
  };
  return heights
    .map((height, at) => {
      const x = at + 0.5;
      if (!at) return `M${x} ${rounded(height)}`;
      const before = (heights[at - 1] ?? height) + slopeAt(at - 1) / 3;
      const after = height - slopeAt(at) / 3;
      return `C${rounded(x - 2 / 3)} ${rounded(before)} ${rounded(x - 1 / 3)} ${rounded(after)} ${x} ${rounded(height)}`;
    })
    .join('');
}
