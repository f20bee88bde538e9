import type { EventForm } from './event-form';

/** Whether the time or the trainer has changed, or clients were added. */
export const mayClash = (form: EventForm, stored: EventForm): boolean =>
  form.isEditRecurringSchedule ||
  (['date', 'time', 'durationM', 'trainer_id'] as const).some((name) => form[name] !== stored[name]) ||
  form.clientSelected.some((id) => !stored.clientSelected.includes(id));
