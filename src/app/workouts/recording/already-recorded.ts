import type { Question } from '@core/feedback/alert.service';

/** Asked if the workout has since been recorded or changed on another device. */
export const ALREADY_RECORDED: Question = {
  header: 'Replace the recorded workout?',
  message:
    'This workout has since been recorded or changed, perhaps on another phone. Do you want to replace that record with yours?',
  yes: 'Replace',
  no: 'Cancel',
};
