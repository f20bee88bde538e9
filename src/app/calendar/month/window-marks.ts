import type { BlockFrameModel } from '../block-frame.model';

/** How a day of the month is marked by its time windows: each kind once, in their order. */
export function getBlockFrameStyle(
  windows: readonly Pick<BlockFrameModel, 'is_blocked' | 'wholeday'>[] = [],
): string {
  const marks = windows.map(
    ({ is_blocked, wholeday }) =>
      `month_cal_${is_blocked ? 'blocked' : 'avail'}_${wholeday ? 'allday' : 'partday'}`,
  );
  return [...new Set(marks)].join(' ');
}
