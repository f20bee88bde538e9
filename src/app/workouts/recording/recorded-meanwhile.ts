import type { Question } from '@core/feedback/alert.service';

/** Asked if the same workout has been recorded on another device since. */
export const MEANWHILE: Question = {
  header: 'Replace the recorded workout?',
  message:
    'This workout has been recorded meanwhile, perhaps on another phone. Do you want to replace that record with yours?',
  yes: 'Replace',
  no: 'Cancel',
};
