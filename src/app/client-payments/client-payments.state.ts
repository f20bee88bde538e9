import { ListState, clientSlice, markStale } from '@core/state/slice';
import type { RecurringPayment } from '@app/finances/recurring/recurring-payment';
import type { TransactionModel } from '@app/finances/transaction.model';

/** Payments that the provider has collected from the open client. */
export const clientPayments = clientSlice(() => new ListState<TransactionModel>(), { money: markStale });
export const clientRecurring = clientSlice(() => new ListState<RecurringPayment>(), { money: markStale });
