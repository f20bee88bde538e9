import type { Question } from './alert.service';

/** Before something is left that was changed and not saved. */
export const SAVE_CHANGES: Question = { message: 'Would you like to save the changes?' };
