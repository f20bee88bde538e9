import type { Question } from '@core/feedback/alert.service';

/** The service's answer where somebody else, or another window, has recorded the same workout. */
export interface Meanwhile {
  readonly recorded_id: string;
}

export const isMeanwhile = (payload: object): payload is Meanwhile => 'recorded_id' in payload;

export const MEANWHILE: Question = {
  header: 'Replace the recorded workout?',
  message:
    'This workout has been recorded meanwhile, perhaps on another phone. Do you want to replace that record with yours?',
  yes: 'Replace',
  no: 'Cancel',
};
