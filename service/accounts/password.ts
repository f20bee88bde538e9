import type { Area } from '../core/area.ts';
import type { Service } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { brandOf, placesOf } from './brands.ts';
import { addOutbox, mailPasswordLink } from './outbox.ts';

const UNKNOWN_AREA = 'Sorry, this Client Area name is unknown.';

function businessByArea(service: Service, area: unknown): string {
  const name = text(area).toLowerCase();
  const business = service.accounts.businesses.all().find(({ webaddr }) => webaddr === name);
  if (!business) throw refuse(UNKNOWN_AREA);
  return business.id;
}

/** Answers alike whether the address is known or not: only its reader learns more. */
function reset(request: Fields, service: Service): void {
  const { accounts } = service;
  const email = text(request['email']);
  const brand = brandOf(service, request['brand_name']);
  const places = request['client_area']
    ? [businessByArea(service, request['client_area'])]
    : brand && placesOf(service, brand);
  const found = accounts
    .withEmail(email)
    .filter(
      (account) =>
        (accounts.isAlive(account) || accounts.mayReturn(account)) &&
        (!places || places.includes(account.business)),
    );
  if (found.length > 0) mailPasswordLink(service, email, 'Reset your password', found);
}

export const passwords: Area = {
  codes: {
    reset_password: {
      who: 'anybody',
      set: (request, { service }) => reset(request, service),
    },
    check_client_area: {
      who: 'anybody',
      get: (request, { service }) => {
        businessByArea(service, request['client_area']);
        return { success: true };
      },
    },
  },
  routes: addOutbox,
};
