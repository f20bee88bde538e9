import type { ServerRecord } from '@core/data/reply';
import type { WriteQuestion } from '@core/data/write.service';
import { markup } from '@core/records/markup';

/** For a payment that was refused because somebody has paid since the form was opened. */
export const justPaidQuestion = ({ just_paid }: ServerRecord): WriteQuestion | null =>
  just_paid
    ? {
        message: markup`${String(just_paid)}. Add another payment?`,
        yes: 'Add payment',
        no: 'Cancel',
        yesFields: { is_again: 1 },
      }
    : null;
