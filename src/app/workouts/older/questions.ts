/*
 * Holds the confirmation question for removing an exercise from a plan.
 */
import type { Question } from '@core/feedback/alert.service';

export const REMOVE_EXERCISE: Question = {
  header: 'Remove Exercise',
  message: 'Are you sure you want to remove this exercise?',
  no: 'Cancel',
  yes: 'OK',
};
