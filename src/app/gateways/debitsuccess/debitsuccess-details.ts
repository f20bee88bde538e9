import {
  PAST_START_MESSAGE,
  type RecurringTerm,
  canStart,
  missingInTerm,
  toSaveTerm,
} from '@core/ui/recurring-term/recurring-term';
import type { ExtraField } from '../client-gateway-settings';
import type { BuyItem } from '../client-pay';
import { missingInExtra } from '../entry/extra-fields';
import { type PayMethod, expiredIn, firstErrors, missingInMethod, toSaveMethod } from '../entry/pay-method';

/** Everything entered in the form, and its purpose. */
export interface DebitsuccessDetails {
  readonly clientId: string;
  readonly method: PayMethod;
  readonly extraFields: readonly ExtraField[];
  /** The client's membership that will be paid by this method. */
  readonly membershipId?: string;
  readonly buyItem?: BuyItem;
  /** Null if no recurring payments are set up. */
  readonly recurring: RecurringTerm | null;
}

export const findErrors = (
  { method, extraFields, recurring }: Pick<DebitsuccessDetails, 'method' | 'extraFields' | 'recurring'>,
  isAccepted: boolean,
) =>
  firstErrors(
    {
      ...(recurring && missingInTerm(recurring)),
      ...missingInMethod(method),
      term: !isAccepted,
      ...missingInExtra(extraFields),
    },
    { startDate: recurring && !canStart(recurring) ? PAST_START_MESSAGE : false },
    expiredIn(method),
  );

/** The service only buys items with a start date. Buy any others once the payment method is stored. */
export const buysItem = ({ buyItem }: Pick<DebitsuccessDetails, 'buyItem'>): boolean =>
  Boolean(buyItem?.startDate);

/** What would be duplicated if the request was sent twice. */
export const addedBy = (details: DebitsuccessDetails): string | undefined => {
  if (buysItem(details)) return 'purchase';
  return details.membershipId || details.recurring ? 'recurring payment' : undefined;
};

export const toSave = (details: DebitsuccessDetails) => {
  const { clientId, method, extraFields, membershipId, buyItem, recurring } = details;
  return {
    client_id: clientId,
    mode: method.type,
    ...Object.fromEntries(extraFields.map(({ key, value }) => [key, value])),
    ...toSaveMethod(method),
    ...(membershipId && {
      membership_client_id: membershipId,
      assign_client_membership_id: membershipId,
    }),
    ...(buysItem(details) && {
      store_membership_id: buyItem?.id,
      store_membership_start_date: buyItem?.startDate,
      store_item: buyItem?.purchase,
    }),
    ...(recurring && toSaveTerm(recurring)),
  };
};
