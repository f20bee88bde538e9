import { inject } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { trainingDay } from '@core/records/days';
import { markup } from '@core/records/markup';

/** Makes the service keep the existing record and add another workout. */
export const ANOTHER = { is_another_workout: 1 } as const;

/** Returns a function that confirms that a workout was recorded, and names the day if it isn't the one that was opened. */
export function recordedToast() {
  const [dates, toast] = [inject(DateTimePipe), inject(ToastService)];
  return (text: string, { completed_date }: ServerRecord): void => {
    const day = dates.transform(String(completed_date));
    toast.info(completed_date ? markup`${text}<br/>It counts as the workout for <b>${day}</b>.` : text);
  };
}

interface Answer {
  readonly isAnother: boolean;
}

/**
 * Asks whether to change an existing record or to add another workout, as changing it would overwrite the old
 * values. Returns null if the user cancels.
 */
export function recordQuestions() {
  const alert = inject(AlertService);
  const dates = inject(DateTimePipe);
  const ask = async (header: string, message: string, yes: string, no: string): Promise<Answer | null> => {
    const answer = await alert.ask({ header, message, yes, no });
    return answer === 'closed' ? null : { isAnother: answer === 'yes' };
  };
  const shown = (day: string) => dates.transform(day);
  return {
    /** Call this before opening a record of an earlier day. */
    beforeRepeating: async (day: string) =>
      !day || day >= trainingDay()
        ? { isAnother: false }
        : ask(
            'Already recorded',
            markup`This workout has already been recorded for <b>${shown(day)}</b>. Do you want to change that record or do the workout again?`,
            'Do it again',
            'Change record',
          ),
    /** Call this before saving a record with a different date. */
    beforeMoving: async (from: string, to: string) =>
      !from || from === to
        ? { isAnother: false }
        : ask(
            'Different date',
            markup`This workout has already been recorded for <b>${shown(from)}</b>. Was it actually done on <b>${shown(to)}</b>, or is this a new workout?`,
            'New workout',
            'Change date',
          ),
  };
}
