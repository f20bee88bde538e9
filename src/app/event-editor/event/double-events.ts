import type { ServerRecord } from '@core/data/reply';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { firstOf } from '@core/records/texts';
import type { EventForm } from './event-form';

/** The service's reply: true if the trainer has another event at that time, or for a series, the dates with clashes. */
export type Doubles = unknown;

const FIELDS = ['trainer_id', 'description', 'date', 'duration_hours', 'duration_mins', 'eid', 'editmode'];
const SCHEDULE = [
  'repeat_type',
  'repeat_on',
  'repeat_days',
  'repeat_end',
  'frequency',
  'allow_recurring_editing',
];
const OF_CLASS = ['class_max_number', 'class_rate', 'class_cancellation_policy', 'class_enable_booking'];

/** The fields of a request needed to check for clashes. */
export const clashFields = (request: ServerRecord, isClass: boolean): ServerRecord =>
  Object.fromEntries(
    [...FIELDS, ...SCHEDULE, ...(isClass ? OF_CLASS : ['cost'])]
      .filter((name) => Object.hasOwn(request, name))
      .map((name) => [name, request[name]]),
  );

/** Whether the time or the trainer has changed. */
export const isMoved = (form: EventForm, stored: EventForm): boolean =>
  form.isEditRecurringSchedule ||
  (['date', 'time', 'durationM', 'trainer_id'] as const).some((name) => form[name] !== stored[name]);

/** The question to ask before saving two events at the same time, or "" if there is no clash. */
export function clashQuestion(found: Doubles): string {
  const { dates = [] } = (found && typeof found === 'object' ? found : {}) as { dates?: readonly string[] };
  if (!dates.length && !isTrue(found)) return '';
  const whenOf = (date: string) => format('EEE d MMM yyyy, h:mm aa', date, DATE_TIME_PATTERN);
  const named = firstOf(dates.map(whenOf));
  return [
    'There is already another event booked in during this time frame.',
    ...(named.length ? [`<b>${named.join('<br/>')}</b>`] : []),
    'Are you sure you want to continue?',
  ].join('<br/>');
}
