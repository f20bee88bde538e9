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

/** All that is entered for a client, and what it is for. */
export interface DebitsuccessDetails {
  readonly clientId: string;
  readonly method: PayMethod;
  readonly extraFields: readonly ExtraField[];
  /** The membership of the client that will be paid like this. */
  readonly membershipId?: string;
  readonly buyItem?: BuyItem;
  /** Nothing when no payments are to be set up. */
  readonly recurring: RecurringTerm | null;
}

export const faultsIn = (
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

/** The service buys only what begins on a day; anything else has to be bought once the method is stored. */
export const buysItem = ({ buyItem }: Pick<DebitsuccessDetails, 'buyItem'>): boolean =>
  Boolean(buyItem?.startDate);

/** What would be there twice if it was sent again. */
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
