/*
 * Lists the packages and memberships that are for sale, and turns submitted forms into their
 * records. Both kinds start from the fields that `readSoldFields` returns and add their credits
 * through `creditsIn`, then their own price and duration. What is stored here is read again later,
 * for example when a package's renewal looks up its duration in the catalogue.
 */
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import { readSoldFields, itemsOf } from '../catalogue/sold.ts';
import type { Area } from '../core/area.ts';
import { writesTo } from '../core/list.ts';
import { parsePeriod } from '../core/terms.ts';
import { countOf, flag, limitOf, longText, parsePrice } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { durationText } from './membership-writer.ts';

const needs = [
  TrainerConstants.SERVICES_PERMISSION,
  TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
];

export const soldServices: Area = {
  codes: {
    services_packages: {
      needs,
      // The request is ignored: the whole list is built from the context.
      get: (_request, context) => itemsOf(context, ServiceConstants.PACKAGE_TYPE, packages(context)),
    },
    service_package: {
      needs: TrainerConstants.SERVICES_PERMISSION,
      ...writesTo(packages, {
        // Later fields win over earlier ones in this object, so a name that `readSoldFields` also
        // returned would be replaced by the value below it.
        values: (request, context, before) => {
          // A count of 0 means that the package has no duration in the catalogue, and
          // `termsWithDuration` then leaves a renewal's terms alone. The period is not read from
          // the request in that case, and a weekly one fills the field.
          const package_term_count = countOf(request['package_term_count']);
          return {
            ...readSoldFields(request, context, ServiceConstants.PACKAGE_TYPE, before),
            ...creditsIn(request),
            package_description: longText(request['package_description']),
            total_cost: parsePrice(request['total_cost']),
            package_term_count,
            package_term_period: package_term_count
              ? parsePeriod(request['package_term_period'])
              : RepeatTypes.WEEKLY_NUM_TYPE,
          };
        },
      }),
    },
    services_memberships: {
      needs,
      // The duration text is made anew for each listing and isn't among the values saved below, so
      // it follows any change to the term.
      get: (_request, context) =>
        itemsOf(context, ServiceConstants.MEMBERSHIP_TYPE, memberships(context)).map((membership) => ({
          ...membership,
          duration_f: durationText(membership),
        })),
    },
    service_membership: {
      needs: TrainerConstants.SERVICES_PERMISSION,
      ...writesTo(memberships, {
        // A minimal term of 0 is stored as null, whereas the other counts keep their 0.
        values: (request, context, before) => {
          const unlimited_membership = flag(request['unlimited_membership']);
          // An unlimited membership has its own period field. If that is empty, or the membership
          // is limited, `period` is falsy and `term_period` is used. The term count of an
          // unlimited one is stored as 0, whatever was sent.
          const period = unlimited_membership && request['term_period_unlimited'];
          return {
            ...readSoldFields(request, context, ServiceConstants.MEMBERSHIP_TYPE, before),
            ...creditsIn(request),
            membership_description: longText(request['membership_description']),
            payment_amount: parsePrice(request['payment_amount']),
            unlimited_membership,
            term_count: unlimited_membership ? 0 : countOf(request['term_count']),
            term_period: parsePeriod(period || request['term_period']),
            minimal_term: countOf(request['minimal_term']) || null,
            count_sessions_period: parsePeriod(request['count_sessions_period']),
            count_classes_period: parsePeriod(request['count_classes_period']),
            allow_once_off_purchase: flag(request['allow_once_off_purchase']),
            is_accumulate_membership: flag(request['is_accumulate_membership']),
            is_accumulate_membership_has_expire: flag(request['is_accumulate_membership_has_expire']),
            accumulate_membership_expire_periods: countOf(request['accumulate_membership_expire_periods']),
          };
        },
      }),
    },
  },
};

/**
 * Shared by packages and memberships, so that both read limits alike. A limit of -1 means
 * unlimited, which renewals and notices test for.
 */
const creditsIn = (request: Fields) => ({
  count_sessions: limitOf(request['count_sessions']),
  count_classes: limitOf(request['count_classes']),
});
