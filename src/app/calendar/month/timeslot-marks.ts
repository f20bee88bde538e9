import type { BlockFrameModel } from '../block-frame.model';

/** Returns the CSS classes that mark a day's time slots in the month view. */
export function getBlockFrameStyle(
  timeslots: readonly Pick<BlockFrameModel, 'is_blocked' | 'wholeday'>[] = [],
): string {
  const marks = timeslots.map(
    ({ is_blocked, wholeday }) =>
      `month_cal_${is_blocked ? 'blocked' : 'avail'}_${wholeday ? 'allday' : 'partday'}`,
  );
  return [...new Set(marks)].join(' ');
}
