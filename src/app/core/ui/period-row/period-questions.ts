/*
 * Confirmation questions about a payment period, one fixed and one built from its client and
 * amount.
 */
import type { Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';

export const RESTORE_PERIOD: Question = {
  header: 'Restore period',
  message: 'Are you sure you want to restore this payment period?',
};

/**
 * `sum` is inserted as text, so the caller formats the amount beforehand.
 */
export const retryPayment = (client: string | undefined, sum: string): Question => ({
  header: 'Retry a Card payment',
  message: markup`Are you sure you want to retry a payment using ${client}'s Card stored on file for the total amount of ${sum}? Anything paid since the payment failed will be deducted.`,
});
