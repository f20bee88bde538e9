import { inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { markup } from '@core/records/markup';

/** Has the service keep the record that a request names, and store the workout as one more. */
export const ANOTHER = { is_another_workout: 1 } as const;

interface Meant {
  readonly isAnother: boolean;
}

/**
 * Asks about a recorded workout whether its record is meant, or one more: what was done then would be gone. Nothing when the user
 * would rather do neither.
 */
export function recordMeant() {
  const alert = inject(AlertService);
  const dates = inject(DateTimePipe);
  const ask = async (header: string, message: string, yes: string, no: string): Promise<Meant | null> => {
    const answer = await alert.ask({ header, message, yes, no });
    return answer === 'closed' ? null : { isAnother: answer === 'yes' };
  };
  const shown = (day: string) => dates.transform(day);
  return {
    /** Before somebody goes on from a record of an earlier day. */
    ofRepeated: async (day: string) =>
      !day || day >= toDay(now())
        ? { isAnother: false }
        : ask(
            'Recorded before',
            markup`This workout is recorded for <b>${shown(day)}</b>. Do you want to change that record, or to do the workout again?`,
            'Do it again',
            'Change record',
          ),
    /** Before a record is saved with another date. */
    ofMoved: async (from: string, to: string) =>
      !from || from === to
        ? { isAnother: false }
        : ask(
            'Another date',
            markup`This workout is recorded for <b>${shown(from)}</b>. Was it done on <b>${shown(to)}</b> instead, or is that a new one?`,
            'New workout',
            'Change its date',
          ),
  };
}
