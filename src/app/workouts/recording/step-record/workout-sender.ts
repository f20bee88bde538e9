import { inject } from '@angular/core';
import { type Observable, concatMap, map, of } from 'rxjs';
import { outcome } from '@core/data/outcome';
import type { Reply } from '@core/data/reply';
import type { CompletedExercise } from '../../assigned-workouts';
import { WorkoutModel } from '../../workout.model';
import { WorkoutService } from '../../workout.service';

/**
 * Sends a workout, then the status of each exercise. The first request includes the statuses too, in case the
 * connection breaks in between. If only the second request fails, a retry doesn't repeat the first. Returns the
 * first reply, or the second if that was refused.
 */
export function workoutSender() {
  const workouts = inject(WorkoutService);
  const stored = { text: '', reply: {} as Reply };
  return (record: object, assignId: string, completed: readonly CompletedExercise[]): Observable<Reply> => {
    const request = { ...record, [WorkoutModel.COMPLETE_EX_DATA]: completed };
    const text = JSON.stringify(request);
    const sent = stored.text === text ? of(stored.reply) : workouts.saveRecordWorkout(request);
    return sent.pipe(
      concatMap((reply) => {
        const { done, payload } = outcome(reply, () => true);
        if (!done) return of(reply);
        Object.assign(stored, { text, reply });
        return workouts
          .setCompleteExData(String(payload['assign_id'] ?? assignId), completed)
          .pipe(map((next) => (outcome(next, () => true).done ? reply : next)));
      }),
    );
  };
}
