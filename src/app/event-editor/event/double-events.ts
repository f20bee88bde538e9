import type { ServerRecord } from '@core/data/reply';
import type { EventForm } from './event-form';

const FIELDS = [
  'trainer_id',
  'description',
  'date',
  'duration_hours',
  'duration_mins',
  'eid',
  'editmode',
  // A client's own session request isn't a clash.
  'clients',
];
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

/** Whether the time or the trainer has changed, or clients were added. */
export const mayClash = (form: EventForm, stored: EventForm): boolean =>
  form.isEditRecurringSchedule ||
  (['date', 'time', 'durationM', 'trainer_id'] as const).some((name) => form[name] !== stored[name]) ||
  form.clientSelected.some((id) => !stored.clientSelected.includes(id));
