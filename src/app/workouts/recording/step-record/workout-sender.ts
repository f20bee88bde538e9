import { inject } from '@angular/core';
import { type Observable, concatMap, of } from 'rxjs';
import { outcome } from '@core/data/outcome';
import type { Reply } from '@core/data/reply';
import type { CompletedExercise } from '../../assigned-workouts';
import { WorkoutModel } from '../../workout.model';
import { WorkoutService } from '../../workout.service';

/**
 * Sends a workout, and then what became of each exercise: the record says so too, in case the connection breaks in between. What is
 * stored isn't sent again because only the rest was refused.
 */
export function workoutSender() {
  const workouts = inject(WorkoutService);
  const stored = { text: '', reply: {} as Reply };
  return (record: object, assignId: string, completed: readonly CompletedExercise[]): Observable<Reply> => {
    const whole = { ...record, [WorkoutModel.COMPLETE_EX_DATA]: completed };
    const text = JSON.stringify(whole);
    const sent = stored.text === text ? of(stored.reply) : workouts.saveRecordWorkout(whole);
    return sent.pipe(
      concatMap((reply) => {
        const { done, payload } = outcome(reply, () => true);
        if (!done) return of(reply);
        Object.assign(stored, { text, reply });
        return workouts.setCompleteExData(String(payload['assign_id'] ?? assignId), completed);
      }),
    );
  };
}
