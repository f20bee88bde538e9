import { RepeatTypes } from '@core/constants/repeat-types';
import { now } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { addMonths } from '@core/records/plain-days';
import { CUSTOM_DURATION, type EndType, NO_END_DATE_DURATION, isWeekly } from '@core/records/repeat-choices';
import { type EventForm, monthDayOf } from '../event/event-form';

/** The values of the schedule form. */
export interface Schedule {
  /** Apply the changes to the later events of the series. */
  readonly isUpdate: boolean;
  readonly repeat_type: string;
  readonly repeatDays: readonly string[];
  /** The day of the month, "1" to "31". */
  readonly monthDay: string;
  readonly repeat_end: string | null | undefined;
  readonly repeat_end_type: EndType;
  readonly frequency: number | null;
}

export function toSchedule(form: EventForm): Schedule {
  const { repeat_type, repeat_on, repeat_end, frequency } = form;
  const isMonthly = repeat_type === RepeatTypes.MONTHLY_TYPE && /^([1-9]|[12]\d|3[01])$/.test(repeat_on);
  const isFortnightly = repeat_type === RepeatTypes.WEEKLY_TYPE && frequency === 2;
  return {
    isUpdate: form.isEditRecurringSchedule,
    repeat_type: isFortnightly ? RepeatTypes.FORTNIGHTLY_TYPE : repeat_type,
    repeatDays: form.repeatDays,
    monthDay: isMonthly ? repeat_on : monthDayOf(form.date || toDay(now())),
    repeat_end,
    repeat_end_type: repeat_end === null ? NO_END_DATE_DURATION : CUSTOM_DURATION,
    frequency: frequency || 1,
  };
}

export function withSchedule(form: EventForm, schedule: Schedule, isNew: boolean): EventForm {
  const { repeat_type, repeatDays, monthDay, repeat_end, frequency, isUpdate } = schedule;
  // If the date of a new event is changed afterwards, the series follows it.
  const chosenDay = isNew && monthDay === monthDayOf(form.date) ? '' : monthDay;
  return {
    ...form,
    repeat_type,
    repeatDays,
    repeat_on: repeat_type === RepeatTypes.MONTHLY_TYPE ? chosenDay : repeatDays.join(','),
    repeat_end,
    frequency,
    isEditRecurringSchedule: isUpdate,
  };
}

/** The last day of the series, or null for no end. Counts from today, or from the event if that is later. */
export function getRepeatEnd(type: EndType, eventDay = ''): string | null {
  if (type === NO_END_DATE_DURATION) return null;
  const today = toDay(now());
  return addMonths(eventDay > today ? eventDay : today, type === CUSTOM_DURATION ? 1 : Number(type));
}

/** The error for the last day, or "". `storedEnd` is the current last day of the series. */
export function endDateError({ repeat_end }: Schedule, storedEnd: string | null | undefined): string {
  if (repeat_end === null) return '';
  if (!repeat_end) return 'Select a recurring end date';
  if (repeat_end >= (storedEnd || toDay(now()))) return '';
  return storedEnd
    ? `New until date value should not be less than current until date value (${format('MMM dd, yyyy', storedEnd)})`
    : "'Repeat Until' does not allow date in the past";
}

/** Which parts of the schedule can be changed. For new events, all of them. */
export function editableParts(schedule: Schedule, stored: EventForm | null) {
  const isOpen = !stored || schedule.isUpdate;
  return {
    schedule: isOpen,
    type: isOpen && !isWeekly(stored?.repeat_type),
    frequency: isOpen && stored?.repeat_type !== RepeatTypes.WEEKLY_TYPE,
  };
}
