const COLORS = ['#0093ff', '#ff8e64', '#36a000', '#7956ec', '#eac94c'];

/** The colour of a chart's line by its index. Only the first colour is never repeated. */
export const lineColor = (index: number): string => COLORS[index && 1 + ((index - 1) % (COLORS.length - 1))];
