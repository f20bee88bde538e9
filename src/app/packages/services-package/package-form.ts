import { RepeatTypes } from '@core/constants/repeat-types';
import type { ServerRecord } from '@core/data/reply';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { roundMoney } from '@core/records/money';
import { daysLater } from '@core/records/periods';
import { isEmpty } from '@core/records/texts';
import { ServicePackageModel } from '@app/catalogue/package.model';
import { categoriesOf, isLimitMissing, toSaveSold } from '@app/catalogue/purchasing-control/sold-item';

/** Returns the form for a package. A new one belongs to the category that is open. */
export function toForm(
  service = new ServicePackageModel(),
  openCategory: string | null = null,
): ServicePackageModel {
  return new ServicePackageModel({
    ...service,
    ...categoriesOf(service, openCategory),
    package_term_period: service.package_term_period || RepeatTypes.WEEKLY_NUM_TYPE,
  });
}

/** Fields that are missing. */
export const missing = (service: ServicePackageModel) => ({
  name: isEmpty(service.name),
  allow_limit_discount: isLimitMissing(service),
});

/** Converts the form for the save request. */
export const toSave = (service: ServicePackageModel): ServerRecord => ({
  id: service.id,
  name: service.name,
  total_cost: service.total_cost || 0,
  count_classes: service.count_classes,
  count_sessions: service.count_sessions,
  package_description: service.package_description,
  package_term_period: service.package_term_period,
  package_term_count: service.package_term_count || 0,
  ...toSaveSold(service),
  payment_category_id: service.payment_category_id,
  service_category_id: service.service_category_id,
});

/** The expiry date of a package that is sold today, or null if it has no duration. */
export const expiryOf = ({ package_term_count, package_term_period }: ServicePackageModel): string | null =>
  package_term_count > 0 && package_term_period
    ? daysLater(toDay(now()), package_term_period, package_term_count)
    : null;

/**
 * How renewals are paid from the client's stored payment method: at once, in several payments, or not at all.
 */
export type RenewalPayment = 'full' | 'split' | null;

/** What was agreed with the client, in addition to the package's own terms. */
export interface Sale {
  readonly client_id: string;
  /** The first day after the package. */
  readonly expiryDate: string | null;
  readonly renews: boolean;
  readonly renewalPayment: RenewalPayment;
  readonly paymentCount: number | null;
  readonly period: string;
  readonly discount_id?: string;
}

/** The amount of each payment, or null if their number is missing. */
export const paymentOf = (price: number | null, paymentCount: number | null): number | null =>
  paymentCount && paymentCount >= 1 ? roundMoney((price ?? 0) / paymentCount) : null;

/** Converts the form for selling it to a client, who may get another name, price and credits. */
export const toAssign = (service: ServicePackageModel, sale: Sale): ServerRecord => ({
  client_id: sale.client_id,
  package_id: service.id,
  // Midnight in UTC, so that the day is the same in any time zone and season.
  expiry_date_ts: sale.expiryDate ? Date.parse(sale.expiryDate) / 1000 : null,
  renew: sale.renews,
  custom_fields: {
    package_name: service.name,
    package_description: service.package_description,
    count_sessions: service.count_sessions,
    count_classes: service.count_classes,
    owing: service.total_cost || 0,
    ...(sale.discount_id && { discount_id: sale.discount_id }),
  },
  ...(service.collect_pay_now_for_package && { collect_pay_now_for_package: 1 }),
  ...(sale.renews && renewalFields(sale)),
});

function renewalFields({ renewalPayment, paymentCount, period }: Sale): ServerRecord {
  if (renewalPayment === 'full') return { collect_pay_for_auto_renew: 1 };
  if (renewalPayment !== 'split') return {};
  return {
    reccuring_payment_for_package_count: paymentCount,
    reccuring_payment_for_package_period: RepeatTypes.REPEAT_TYPES.find(({ id }) => id === period)
      ?.rolloverTitle,
  };
}
