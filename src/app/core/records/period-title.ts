import { RepeatTypes } from '@core/constants/repeat-types';

/** The unit shown after a number: "Week" in "2 Weeks". */
export function toPeriodTitle(code: string | number | null | undefined): string {
  const title = RepeatTypes.titleOf(code);
  return title.charAt(0).toUpperCase() + title.slice(1);
}
