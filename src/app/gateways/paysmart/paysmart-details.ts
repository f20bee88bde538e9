import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { RepeatTypes } from '@core/constants/repeat-types';
import { now } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { isEmpty } from '@core/records/texts';
import {
  PAST_START_MESSAGE,
  type RecurringTerm,
  canStart,
  missingInTerm,
  newRecurringTerm,
  toSaveTerm,
} from '@core/ui/recurring-term/recurring-term';
import type { ExtraField } from '../client-gateway-settings';
import type { BuyItem } from '../client-pay';
import { missingInExtra } from '../entry/extra-fields';
import { type PayMethod, expiredIn, firstErrors, missingInMethod, toSaveMethod } from '../entry/pay-method';

/** All that is entered for a client. */
export interface PaysmartDetails {
  readonly clientId: string;
  readonly paymentName: string;
  readonly term: RecurringTerm;
  readonly method: PayMethod;
  readonly extraFields: readonly ExtraField[];
  readonly isAdd: boolean;
  /** Another card or bank account takes the place of the stored one, and payments go on as they are. */
  readonly isMethodOnly?: boolean;
  /** Its own terms hold; a buyer chooses no more than the day on which it begins, if it leaves that open. */
  readonly buyItem?: BuyItem;
}

/** The payments as the form begins with them. */
export function toTerm(buyItem?: BuyItem): RecurringTerm {
  if (!buyItem) return newRecurringTerm(RepeatTypes.WEEKLY_NUM_TYPE);
  const {
    startDate = null,
    unlimited_membership,
    term_count = null,
    payment_period = '',
    total = 0,
  } = buyItem;
  return {
    startDate,
    unlimited: Boolean(unlimited_membership),
    termCount: unlimited_membership ? -1 : term_count,
    termPeriod: payment_period,
    amount: total,
  };
}

function wrongIn({ key, value, isMobile, isBirthDay }: ExtraField): readonly [string, string | boolean] {
  if (isMobile && !/^0.{9}$/.test(value ?? '')) return [key, 'Mobile phone is invalid'];
  return [key, Boolean(isBirthDay) && toDay(value) > toDay(now()) && 'Birthday must not be in the future'];
}

export const faultsIn = (details: PaysmartDetails, isAccepted: boolean) => {
  const { method, extraFields, paymentName, term, buyItem, isMethodOnly } = details;
  return firstErrors(
    {
      ...missingInExtra(extraFields),
      ...(!buyItem && !isMethodOnly && { paymentName: isEmpty(paymentName), ...missingInTerm(term) }),
      ...missingInMethod(method),
      term: !isAccepted,
    },
    Object.fromEntries(extraFields.map(wrongIn)),
    { startDate: !isMethodOnly && !canStart(term) && PAST_START_MESSAGE },
    expiredIn(method),
  );
};

const toSaveExtra = ({ key, value, isBirthDay }: ExtraField) =>
  isBirthDay
    ? { [key]: format('dd MMM', value), [Gateway.BIRTHDAY_YEAR_EXTRA_FIELD_KEY]: format('yyyy', value) }
    : { [key]: value };

export const toSave = (details: PaysmartDetails) => {
  const { clientId, method, extraFields, isAdd, buyItem, isMethodOnly } = details;
  const startDate = buyItem?.startDate || details.term.startDate;
  const term = buyItem ? { ...toTerm(buyItem), startDate } : details.term;
  return {
    client_id: clientId,
    ...(!isMethodOnly && {
      recpayment: { payment_name: buyItem?.name ?? details.paymentName, ...toSaveTerm(term) },
    }),
    update_mode: isAdd ? 0 : 1,
    start_date: startDate,
    discount_id: buyItem?.discountId ?? '',
    extra: Object.assign({}, ...extraFields.map(toSaveExtra)) as Readonly<Record<string, string | null>>,
    paydetails: toSaveMethod(method),
    // Nothing is sent before every term has been accepted.
    authorisation: { 'authorisation-first': 1, accept_onditions: 1 },
    ...(buyItem?.id && { store_membership_id: buyItem.id, store_item: buyItem.purchase }),
  };
};
