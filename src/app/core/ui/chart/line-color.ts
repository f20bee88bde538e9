const COLORS = ['#0093ff', '#ff8e64', '#36a000', '#7956ec', '#eac94c'];

/** The colour of a chart's line by its place. The first one's comes only once. */
export const lineColor = (at: number): string => COLORS[at && 1 + ((at - 1) % (COLORS.length - 1))];
