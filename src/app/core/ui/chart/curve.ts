/** Where the highest and lowest value are drawn, in per cent from the top. A 0 is drawn at the bottom. */
const TOP = 36;
const BOTTOM = 89;
const GROUND = 100;
/** Changes smaller than this share of the value don't fill the height, as they would look large. */
const LEAST_SPAN = 0.04;

const extremesOf = (values: readonly number[]) => {
  const positive = values.filter((value) => value > 0);
  return positive.length
    ? { least: Math.min(...positive), most: Math.max(...positive) }
    : { least: 0, most: 0 };
};

/**
 * Returns a function that converts a value to its distance from the top. The visible values, `count` from `start` on,
 * are centred. The scale stays the same while the user scrolls.
 */
export function heightScale(
  values: readonly number[],
  start: number,
  count: number,
): (value: number) => number {
  const spans = values.map((_, index) => {
    const { least, most } = extremesOf(values.slice(index, index + count));
    return Math.max(most - least, most * LEAST_SPAN);
  });
  const span = Math.max(...spans);
  const { least, most } = extremesOf(values.slice(start, start + count));
  const middle = (least + most) / 2;
  return (value) => (value > 0 ? (TOP + BOTTOM) / 2 - ((value - middle) / span) * (BOTTOM - TOP) : GROUND);
}

const rounded = (number: number) => Math.round(number * 100) / 100;

/** An SVG path for a smooth line through these heights, one per column. The line never goes beyond its points. */
export function curve(heights: readonly number[]): string {
  const steps = heights.slice(1).map((height, index) => height - (heights[index] ?? height));
  const slopeAt = (index: number) => {
    const [before = steps[index] ?? 0, after = before] = [steps[index - 1], steps[index]];
    return before * after > 0 ? (2 * before * after) / (before + after) : 0;
  };
  return heights
    .map((height, index) => {
      const x = index + 0.5;
      if (!index) return `M${x} ${rounded(height)}`;
      const before = (heights[index - 1] ?? height) + slopeAt(index - 1) / 3;
      const after = height - slopeAt(index) / 3;
      return `C${rounded(x - 2 / 3)} ${rounded(before)} ${rounded(x - 1 / 3)} ${rounded(after)} ${x} ${rounded(height)}`;
    })
    .join('');
}
