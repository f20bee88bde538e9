import type { ServerRecord } from '@core/data/reply';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { firstOf } from '@core/records/texts';
import type { EventForm } from './event-form';

/** Whether the trainer has something else then; of a series on which of its dates. */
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

/** What of a save decides whether it clashes with something. */
export const doubleFields = (request: ServerRecord, isClass: boolean): ServerRecord =>
  Object.fromEntries(
    [...FIELDS, ...SCHEDULE, ...(isClass ? OF_CLASS : ['cost'])]
      .filter((name) => Object.hasOwn(request, name))
      .map((name) => [name, request[name]]),
  );

/** Whether an event is to be held at another time than before, or by another trainer. */
export const isMoved = (form: EventForm, stored: EventForm): boolean =>
  form.isEditRecurringSchedule ||
  (['date', 'time', 'durationM', 'trainer_id'] as const).some((name) => form[name] !== stored[name]);

/** What to ask before two events are held at once; "" when there is nothing else. */
export function doubleText(found: Doubles): string {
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
