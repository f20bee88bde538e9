import type { Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';

/** Told where somebody wants to go on from the last time. */
export const NO_PREVIOUS = 'This workout has not been recorded before';

/** Asked where the phone still has what was entered. */
export const unsavedWorkout = (name: string): Question => ({
  header: 'Unsaved workout',
  message: markup`You have already recorded a part of ${name}, but not saved it. Do you want to go on from there?`,
  needsAnswer: true,
});
