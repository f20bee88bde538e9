import { trainingDay, toDay } from '@core/records/days';
import type { WorkoutModel } from './workout.model';

/** A plan assigned to a client, for one day or undated. */
export interface AssignedPlan extends Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'> {
  readonly assign_id?: string;
  readonly assigned_date?: string | null;
  /** False if archived. */
  readonly is_active?: boolean | number | string | null;
  readonly isCompleted?: boolean;
}

export const isInSeries = (plan: {
  readonly is_recurring?: number | string | boolean | null;
  readonly assigned_date?: string | null;
}): boolean => Boolean(Number(plan.is_recurring) && plan.assigned_date);

/** The day for which a workout is recorded unless the user chooses another: its own, but not after today. */
export function defaultRecordDay(assignedDate?: string | null): string {
  const [day, today] = [toDay(assignedDate), trainingDay()];
  return day && day < today ? day : today;
}

/** The message if a workout can't be recorded for a day. Its `recordedDay` may be tomorrow here, but today for the client. */
export const recordDayError = (day: string, recordedDay: string): string | false =>
  (!day || (day > trainingDay() && day !== recordedDay)) && 'Please choose today or an earlier day';

/** A day whose plan was changed for one client. */
export interface AdaptedDay {
  readonly client_id: string;
  readonly client_name: string;
  readonly assigned_date: string | null;
}
