import type { Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';

/** Shown if there are no previous values to copy. */
export const NO_PREVIOUS = "This workout hasn't been recorded before";

/** Shown while a workout couldn't be saved, as users may think that it is lost, or saved. */
export const NOT_SAVED = "Not saved yet. What you've entered stays on this phone for a week.";

/** Asked if the phone has a draft of a workout that is about to be completed with its planned values. */
export const lostValues = (name: string): Question => ({
  header: 'Unsaved workout',
  message: markup`You've recorded part of ${name} but haven't saved it. Do you want to complete it with the planned values instead?`,
  yes: 'Complete as planned',
  no: 'Cancel',
});

/** Asked if the phone has a draft of the workout. */
export const unsavedWorkout = (name: string, day: string): Question => ({
  header: 'Unsaved workout',
  message: markup`You've recorded part of ${name} for <b>${day}</b> but haven't saved it. Do you want to continue where you left off?`,
  needsAnswer: true,
});
