import { RepeatTypes } from '@core/constants/repeat-types';
import type { ServerRecord } from '@core/data/reply';
import { toBit } from '@core/records/numbers';
import { isEmpty, isNull } from '@core/records/texts';
import { ServiceMembershipModel } from '@app/catalogue/membership.model';
import { categoriesOf, isLimitMissing, toSaveSold } from '@app/catalogue/purchasing-control/sold-item';

/** Returns the form for a membership. A new one belongs to the category that is open. */
export function toForm(
  service = new ServiceMembershipModel(),
  openCategory: string | null = null,
): ServiceMembershipModel {
  const term_period = service.term_period || RepeatTypes.WEEKLY_NUM_TYPE;
  return new ServiceMembershipModel({
    count_sessions_period: term_period,
    count_classes_period: term_period,
    ...service,
    ...categoriesOf(service, openCategory),
    term_period,
    // The term was read from this text. From now on, it is in its own fields.
    duration_f: undefined,
  });
}

/** Fields that are missing or invalid. */
export const missing = (service: ServiceMembershipModel, hasMinimalTerm = false) => ({
  name: isEmpty(service.name),
  term_count: !service.unlimited_membership && isNull(service.term_count),
  minimal_term:
    hasMinimalTerm &&
    service.unlimited_membership &&
    service.minimal_term < 0 &&
    'Minimum Contract Term must not be less than 0',
  allow_limit_discount: isLimitMissing(service),
});

/** Converts the form for the save request. */
export const toSave = (service: ServiceMembershipModel): ServerRecord => ({
  id: service.id,
  name: service.name,
  payment_amount: service.payment_amount || 0,
  payment_period: service.term_period,
  count_classes: service.count_classes,
  count_sessions: service.count_sessions,
  count_sessions_period: service.count_sessions_period,
  count_classes_period: service.count_classes_period,
  membership_description: service.membership_description,
  term_period: service.term_period,
  term_count: service.term_count,
  minimal_term: service.unlimited_membership ? service.minimal_term : null,
  allow_once_off_purchase: toBit(service.allow_once_off_purchase),
  unlimited_membership: toBit(service.unlimited_membership),
  term_period_unlimited: service.term_period,
  ...toSaveSold(service),
  payment_category_id: service.payment_category_id,
  service_category_id: service.service_category_id,
  is_accumulate_membership: toBit(service.is_accumulate_membership),
  is_accumulate_membership_has_expire: toBit(service.is_accumulate_membership_has_expire),
  accumulate_membership_expire_periods: service.accumulate_membership_expire_periods,
});

/** What was agreed with the client, in addition to the membership's own terms. */
export interface Sale {
  readonly client_id: string;
  readonly start_date: string;
  /** Whether the client's stored payment method pays for each period. Undefined if this wasn't chosen. */
  readonly connect_rec_payment?: boolean;
  /** The numbers of the payment periods to skip. */
  readonly excluded_timeframes: readonly string[];
  readonly discount_id?: string;
}

/** Converts the form for selling it to a client, who may get another name and other terms. */
export const toAssign = (service: ServiceMembershipModel, sale: Sale): ServerRecord => ({
  client_id: sale.client_id,
  membership_id: service.id,
  start_date: sale.start_date,
  connect_rec_payment: sale.connect_rec_payment,
  payment_category_id: service.payment_category_id,
  custom_fields: {
    membership_name: service.name,
    membership_description: service.membership_description,
    term_count: service.term_count,
    term_period: service.term_period,
    owing: service.payment_amount || 0,
    count_sessions: service.count_sessions,
    count_sessions_period: service.count_sessions_period,
    count_classes: service.count_classes,
    count_classes_period: service.count_classes_period,
    ...(service.unlimited_membership && { unlimited_membership: 1, minimal_term: service.minimal_term }),
    excluded_timeframes: sale.excluded_timeframes,
    ...(sale.discount_id && { discount_id: sale.discount_id }),
  },
});
