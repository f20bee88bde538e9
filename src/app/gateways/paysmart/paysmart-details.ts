/*
 * Converts between a bought item, the values of the Paysmart form and the request, without keeping
 * any state. `toTerm` gives the terms to start with, `findErrors` checks the form, and `toSave`
 * builds the request. `toSave` checks nothing itself, so call it only after `findErrors` has found
 * no error. In both, `buyItem` makes the item's terms apply instead of the entered ones, and
 * `isMethodOnly` leaves the terms out.
 */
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

/** Everything entered in the form. */
export interface PaysmartDetails {
  readonly clientId: string;
  readonly paymentName: string;
  readonly term: RecurringTerm;
  readonly method: PayMethod;
  readonly extraFields: readonly ExtraField[];
  readonly isAdd: boolean;
  /** Whether to replace only the card or bank account. Payments continue unchanged. */
  readonly isMethodOnly?: boolean;
  /** The item being bought. Its terms apply. The client can only choose the start date, if the item has none. */
  readonly buyItem?: BuyItem;
}

/** The initial terms of the form. */
export function toTerm(buyItem?: BuyItem): RecurringTerm {
  if (!buyItem) return newRecurringTerm(RepeatTypes.WEEKLY_NUM_TYPE);
  // These defaults replace undefined only. A start date of '' stays '', which `toSave` treats as
  // left open.
  const {
    startDate = null,
    unlimited_membership,
    term_count = null,
    payment_period = '',
    total = 0,
  } = buyItem;
  // A count of -1 means no end, whatever the item's own count is: unlimited with `term_count` 3
  // gives -1.
  return {
    startDate,
    unlimited: Boolean(unlimited_membership),
    termCount: unlimited_membership ? -1 : term_count,
    termPeriod: payment_period,
    amount: total,
  };
}

function errorOf({ key, value, isMobile, isBirthDay }: ExtraField): readonly [string, string | boolean] {
  // Ten characters starting with 0: '0491570006' passes, while '049157000' is too short and
  // '1491570006' starts wrongly. Null is tested as '' and fails.
  if (isMobile && !/^0.{9}$/.test(value ?? '')) return [key, 'Mobile phone is invalid'];
  // Both sides are reduced to days, so the time doesn't count and today is still accepted.
  return [key, Boolean(isBirthDay) && toDay(value) > toDay(now()) && 'Birthday must not be in the future'];
}

/**
 * Each object is a stage, and a later stage shows only if the earlier ones have no errors, so a
 * missing value is reported before an invalid one. A purchase skips the checks for a missing name
 * and term, but an empty start date is still caught by `canStart`. Replacing the method skips the
 * start date too, since payments continue.
 */
export const findErrors = (details: PaysmartDetails, isAccepted: boolean) => {
  const { method, extraFields, paymentName, term, buyItem, isMethodOnly } = details;
  return firstErrors(
    {
      ...missingInExtra(extraFields),
      ...(!buyItem && !isMethodOnly && { paymentName: isEmpty(paymentName), ...missingInTerm(term) }),
      ...missingInMethod(method),
      term: !isAccepted,
    },
    Object.fromEntries(extraFields.map(errorOf)),
    { startDate: !isMethodOnly && !canStart(term) && PAST_START_MESSAGE },
    expiredIn(method),
  );
};

/**
 * A birthday is one field in the form but two in the request: 12 March 1990 becomes '12 Mar' under
 * its own key and '1990' under the key for the year.
 */
const toSaveExtra = ({ key, value, isBirthDay }: ExtraField) =>
  isBirthDay
    ? { [key]: format('dd MMM', value), [Gateway.BIRTHDAY_YEAR_EXTRA_FIELD_KEY]: format('yyyy', value) }
    : { [key]: value };

export const toSave = (details: PaysmartDetails) => {
  const { clientId, method, extraFields, isAdd, buyItem, isMethodOnly } = details;
  // `||` rather than `??`, so that '' also falls back to the date in the form.
  const startDate = buyItem?.startDate || details.term.startDate;
  // Rebuilt from the item, so nothing entered in the form can alter its terms except an open start
  // date.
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
    // The form can't be saved until all terms are accepted.
    authorisation: { 'authorisation-first': 1, accept_onditions: 1 },
    ...(buyItem?.id && { store_membership_id: buyItem.id, store_item: buyItem.purchase }),
  };
};
