import type { Area } from '../core/area.ts';
import type { Service } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { areaIn } from '../settings/web-address.ts';
import { brandOf, placesOf } from './brands.ts';
import { addOutbox, hasLinksEnough, mailPasswordLink } from './outbox.ts';

const UNKNOWN_AREA = 'Sorry, this Client Area name is unknown.';

const lettersOf = (name: string) => name.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** By what clients know of it: the name of the client area, its whole web address, or what the business is called. */
function businessesCalled(service: Service, typed: unknown): readonly string[] {
  const name = text(typed).toLowerCase();
  const area = areaIn(name);
  const letters = lettersOf(name);
  const found = service.accounts.businesses.where(
    ({ webaddr, business_name }) => webaddr === area || lettersOf(business_name) === letters,
  );
  if (!letters || !found.length) throw refuse(UNKNOWN_AREA);
  return found.map(({ id }) => id);
}

/** Answers alike whether the address is known or not: only its reader learns more. */
function reset(request: Fields, service: Service): void {
  const { accounts } = service;
  const email = text(request['email']).toLowerCase();
  const brand = brandOf(service, request['brand_name']);
  const places = request['client_area']
    ? businessesCalled(service, request['client_area'])
    : brand && placesOf(service, brand);
  const found = accounts
    .withEmail(email)
    .filter((account) => accounts.maySignIn(account) && (!places || places.includes(account.business)));
  if (found.length > 0 && !hasLinksEnough(service, email))
    mailPasswordLink(service, email, 'Reset your password', found);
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
        businessesCalled(service, request['client_area']);
        return { success: true };
      },
    },
  },
  routes: addOutbox,
};
