/*
 * Answers "Forgot password?" and checks client area names, both for people who haven't signed in.
 * The two share one search for businesses; a reset then narrows the accounts with the entered
 * address to those businesses and leaves the email to the outbox, whose pages are registered here
 * too.
 */
import type { Area } from '../core/area.ts';
import type { Service } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { areaIn } from '../settings/web-address.ts';
import { brandOf, businessIds } from './brands.ts';
import { addOutbox, mailReset } from './outbox.ts';

const UNKNOWN_AREA = "Sorry, we can't find that Client Area name.";

/**
 * Drops spaces and punctuation, so "northlane  strength " and "Northlane Strength" both become
 * "northlanestrength".
 */
const lettersOf = (name: string) => name.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** Finds businesses by client area name, web address or business name. */
function findBusinesses(service: Service, input: unknown): readonly string[] {
  const area = areaIn(input);
  const letters = lettersOf(text(input));
  const found = service.accounts.businesses.where(
    ({ webaddr, business_name }) => webaddr === area || lettersOf(business_name) === letters,
  );
  // Input such as "." has no letters left and would equal any business name that has none either,
  // so it is refused whatever was found.
  if (!letters || !found.length) throw refuse(UNKNOWN_AREA);
  return found.map(({ id }) => id);
}

/** The reply doesn't say whether the address has an account. Only its owner finds out, by email. */
function reset(request: Fields, service: Service): void {
  const { accounts } = service;
  const email = text(request['email']).toLowerCase();
  const brand = brandOf(service, request['brand_name']);
  // A client area takes precedence over a brand. With neither, this isn't a list and the filter
  // below lets every business through, whereas an empty list would let none through.
  const businesses = request['client_area']
    ? findBusinesses(service, request['client_area'])
    : brand && businessIds(service, brand);
  const found = accounts
    .withEmail(email)
    .filter(({ business }) => !businesses || businesses.includes(business));
  mailReset(service, email, found);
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
        findBusinesses(service, request['client_area']);
        return { success: true };
      },
    },
  },
  routes: addOutbox,
};
