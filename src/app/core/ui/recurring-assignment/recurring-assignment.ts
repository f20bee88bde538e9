import { RepeatTypes } from '@core/constants/repeat-types';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { addMonths, weekdayOf } from '@core/records/plain-days';
import { CUSTOM_DURATION, type EndType, NO_END_DATE_DURATION, isWeekly } from '@core/records/repeat-choices';

/**
 * When a client's plan starts, how often it repeats, and until when. Dates are "yyyy-MM-dd", or "" if there is none.
 */
export interface RecurringAssignment {
  /** Without a start date, the plan isn't for a particular day and can't repeat. */
  readonly startDate: string;
  readonly isStartRequired: boolean;
  readonly repeat: boolean;
  /** "daily" to "yearly". */
  readonly repeat_type: string;
  /** "1" for Monday to "7". */
  readonly repeatDays: readonly string[];
  /** The day of the month, "1" to "31". */
  readonly repeat_on: string;
  readonly repeat_end_type: EndType;
  readonly repeatEnd: string;
  readonly frequency: number | null;
}

export const newAssignment = (start: Partial<RecurringAssignment> = {}): RecurringAssignment => ({
  startDate: '',
  isStartRequired: false,
  repeat: false,
  repeat_type: RepeatTypes.WEEKLY_TYPE,
  repeatDays: [],
  repeat_on: '1',
  repeat_end_type: CUSTOM_DURATION,
  repeatEnd: '',
  frequency: 1,
  ...start,
});

export const canRepeat = ({ startDate, isStartRequired }: RecurringAssignment): boolean =>
  isStartRequired || Boolean(startDate);

export const isRepeating = (assignment: RecurringAssignment): boolean =>
  assignment.repeat && canRepeat(assignment);

/** Also selects the weekday of the new start date, instead of the days selected before. */
export function withStart(assignment: RecurringAssignment, startDate: string): RecurringAssignment {
  const repeatDays = startDate ? [String(weekdayOf(startDate))] : assignment.repeatDays;
  return withEndType({ ...assignment, startDate, repeatDays }, assignment.repeat_end_type);
}

export function withType(assignment: RecurringAssignment, repeat_type: string): RecurringAssignment {
  if (repeat_type !== RepeatTypes.MONTHLY_TYPE) return { ...assignment, repeat_type };
  return { ...assignment, repeat_type, repeat_on: String(Number(assignment.startDate.slice(8)) || 1) };
}

export function withEndType(assignment: RecurringAssignment, repeat_end_type: EndType): RecurringAssignment {
  if (repeat_end_type === CUSTOM_DURATION || repeat_end_type === NO_END_DATE_DURATION)
    return { ...assignment, repeat_end_type };
  const repeatEnd = addMonths(assignment.startDate || toDay(now()), Number(repeat_end_type));
  return { ...assignment, repeat_end_type, repeatEnd };
}

export const withEnd = (assignment: RecurringAssignment, repeatEnd: string): RecurringAssignment => ({
  ...assignment,
  repeat_end_type: CUSTOM_DURATION,
  repeatEnd,
});

/**
 * The errors in the form, for its `FieldErrors`. Pass the page's own required fields as `missing`. The message about
 * the days of the week only appears once everything else is filled in.
 */
export function assignmentErrors<N extends string>(
  assignment: RecurringAssignment,
  missing: Readonly<Record<N, boolean>>,
) {
  const { isStartRequired, startDate, repeat_end_type, repeatEnd, repeat_type, repeatDays } = assignment;
  const repeats = isRepeating(assignment);
  const required = {
    ...missing,
    startDate: isStartRequired && !startDate,
    repeatEnd: repeats && repeat_end_type !== NO_END_DATE_DURATION && !repeatEnd,
  };
  const isWithoutDay = repeats && isWeekly(repeat_type) && repeatDays.length === 0;
  return {
    ...required,
    repeatDays:
      isWithoutDay && !Object.values(required).includes(true) && 'Please select at least one day of week',
  };
}

/** The fields of the request. Workout and nutrition plans have different names and formats for them. */
export function toAssignmentRequest(assignment: RecurringAssignment, plan: 'workout' | 'nutrition') {
  const { startDate, repeat_type, repeat_on, repeat_end_type, repeatEnd, frequency } = assignment;
  const repeats = isRepeating(assignment);
  const isEndless = repeat_end_type === NO_END_DATE_DURATION;
  return {
    ...(startDate && {
      [`${plan}_start_date`]: startDate,
      'is-recurring': Number(repeats),
      repeat_on: 1,
    }),
    ...(isEndless && { repeat_unlimited: 1 }),
    ...(repeats && {
      repeatype: repeat_type,
      ...(repeat_type === RepeatTypes.MONTHLY_TYPE && {
        repeat_on: plan === 'workout' ? repeat_on.padStart(2, '0') : Number(repeat_on),
      }),
      ...(!isEndless && { end_date: repeatEnd }),
      frequency: frequency ?? '',
      repeat_days: isWeekly(repeat_type) ? assignment.repeatDays : [],
    }),
  };
}
