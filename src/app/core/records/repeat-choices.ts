import { RepeatTypes } from '../constants/repeat-types';
import { format } from './days';

const { DAILY_TYPE, WEEKLY_TYPE, FORTNIGHTLY_TYPE, MONTHLY_TYPE, YEARLY_TYPE } = RepeatTypes;

/** The options for how often something repeats. */
export const REPEATS = [DAILY_TYPE, WEEKLY_TYPE, FORTNIGHTLY_TYPE, MONTHLY_TYPE, YEARLY_TYPE].map((id) => ({
  id,
  title: id.charAt(0).toUpperCase() + id.slice(1),
}));

export const MONTH_DAYS = Array.from({ length: 31 }, (_, index) => ({
  id: String(index + 1),
  title: format('do', new Date(2026, 0, index + 1)),
}));

const THREE_MONTH_DURATION = '3';
const SIX_MONTH_DURATION = '6';
export const NO_END_DATE_DURATION = '0';
export const CUSTOM_DURATION = 'custom';
/** The options for when something ends. The numbers are months. */
export const END_DATE_TYPES = [
  { id: THREE_MONTH_DURATION, title: '3 months' },
  { id: SIX_MONTH_DURATION, title: '6 months' },
  { id: NO_END_DATE_DURATION, title: 'No end date (endless)' },
  { id: CUSTOM_DURATION, title: 'Custom date' },
] as const;
export type EndType = (typeof END_DATE_TYPES)[number]['id'];

/** Whether the user chooses days of the week for this type. */
export const isWeekly = (type: string | null | undefined): boolean =>
  type === WEEKLY_TYPE || type === FORTNIGHTLY_TYPE;

/** The unit after "Every 2". */
export const repeatUnit = (type: string): string => `${type === DAILY_TYPE ? 'day' : type.slice(0, -2)}(s)`;
