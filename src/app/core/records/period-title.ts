import { RepeatTypes } from '@core/constants/repeat-types';

/** The word for a period, as it stands after a count: "Week" in "2 Weeks". */
export function toPeriodTitle(code: string | number | null | undefined): string {
  const title = RepeatTypes.titleOf(code);
  return title.charAt(0).toUpperCase() + title.slice(1);
}
