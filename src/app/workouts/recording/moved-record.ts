import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { markup } from '@core/records/markup';

/** Has the service keep the record that a request names, and store the workout as one more. */
export const ANOTHER = { is_another_workout: 1 } as const;

interface Meant {
  readonly isAnother: boolean;
}

/**
 * Asks who goes on from a record of an earlier day whether it was wrong, or the workout is done once more: what was done then
 * would be gone. Nothing when the user would rather do neither.
 */
export function repeatedRecord(): (day: string) => Promise<Meant | null> {
  const alert = inject(AlertService);
  const dates = inject(DateTimePipe);
  return async (day) => {
    if (!day || day >= toDay(now())) return { isAnother: false };
    const answer = await alert.ask({
      header: 'Recorded before',
      message: markup`This workout is recorded for <b>${dates.transform(day)}</b>. Do you want to change that record, or to do the workout again?`,
      yes: 'Do it again',
      no: 'Change record',
    });
    return answer === 'closed' ? null : { isAnother: answer === 'yes' };
  };
}

/**
 * Asks what another date of a recorded workout means: the same one on its right day, or one more. Nothing when the user would
 * rather not save.
 */
export function movedRecord(): (from: string, to: string) => Promise<Meant | null> {
  const alert = inject(AlertService);
  const dates = inject(DateTimePipe);
  return async (from, to) => {
    if (!from || from === to) return { isAnother: false };
    const [before, after] = [from, to].map((day) => dates.transform(day));
    const answer = await alert.ask({
      header: 'Another date',
      message: markup`This workout is recorded for <b>${before}</b>. Was it done on <b>${after}</b> instead, or is that a new one?`,
      yes: 'New workout',
      no: 'Change its date',
    });
    return answer === 'closed' ? null : { isAnother: answer === 'yes' };
  };
}
