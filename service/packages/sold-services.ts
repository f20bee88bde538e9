import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { holdersOf, inOrder } from '../catalogue/sold.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { siteOf } from '../settings/client-area-record.ts';
import { clientMemberships, clientPackages, isRunning, memberships, packages } from './records.ts';
import type { Membership } from './records.ts';

const needs = [
  TrainerConstants.SERVICES_PERMISSION,
  TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
];

/** "12 Weeks", "Weekly rollover". */
export function durationText({
  term_count,
  term_period,
  unlimited_membership,
}: Pick<Membership, 'term_count' | 'term_period' | 'unlimited_membership'>): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === term_period);
  if (!period) return '';
  if (unlimited_membership) return `${period.rolloverTitle} rollover`;
  const title = term_count === 1 ? period.periodTitle : period.durationTitle;
  return `${term_count} ${title.charAt(0).toUpperCase()}${title.slice(1)}`;
}

export const soldServices: Area = {
  codes: {
    services_packages: {
      needs,
      get: (_request, context: Context) => {
        const holders = holdersOf(
          context,
          clientPackages(context).where(isRunning),
          ({ package_id }) => package_id,
        );
        return inOrder(packages(context).all()).map((service) => ({
          ...service,
          active_clients: holders(service.id),
          website_route_store: `${siteOf(context)}/store/package/${service.id}`,
        }));
      },
    },
    services_memberships: {
      needs,
      get: (_request, context: Context) => {
        const holders = holdersOf(
          context,
          clientMemberships(context).where(isRunning),
          ({ membership_id }) => membership_id,
        );
        return inOrder(memberships(context).all()).map((service) => ({
          ...service,
          duration_f: durationText(service),
          active_clients: holders(service.id),
          website_route_store: `${siteOf(context)}/store/membership/${service.id}`,
        }));
      },
    },
  },
};
