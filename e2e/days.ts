import { addDays, weekdayOf } from '../src/app/core/records/plain-days.ts';
import { dayOf } from '../service/core/dates.ts';

/** The date this many days from today, as "yyyy-MM-dd". */
export const dayAhead = (days = 0): string => addDays(dayOf(new Date()), days);

export const mondayAhead = (): string => dayAhead(15 - weekdayOf(dayAhead()));
