import { idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';

/** Which packages or memberships clients need for a booking, or whether they have to pay. */
export interface Restriction {
  readonly restrict_booking_opts: string;
  readonly restrict_booking_package_ids: readonly string[];
  readonly restrict_booking_membership_ids: readonly string[];
}

export const UNRESTRICTED: Restriction = {
  restrict_booking_opts: 'none',
  restrict_booking_package_ids: [],
  restrict_booking_membership_ids: [],
};

/** Fields missing from the request stay unchanged. */
export function restrictionIn(request: Fields, before: Restriction = UNRESTRICTED): Restriction {
  const option = text(request['restrict_booking_opts']);
  const idsIn = (name: 'restrict_booking_package_ids' | 'restrict_booking_membership_ids') =>
    Object.hasOwn(request, name) ? idsOf(request[name]) : before[name];
  return {
    restrict_booking_opts: option === 'Default' ? 'none' : option || before.restrict_booking_opts,
    restrict_booking_package_ids: idsIn('restrict_booking_package_ids'),
    restrict_booking_membership_ids: idsIn('restrict_booking_membership_ids'),
  };
}
