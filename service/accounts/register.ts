/*
 * Registers a business with its owner, and supplies the lists that the sign-up form offers.
 * Registration checks all input first, then adds the business, its owner and the owner's password
 * in that order, as each step needs the ID from the one before. The password check and the
 * fallback for the business name are exported for other account code to use.
 */
import { MessageConstants } from '../../src/app/core/constants/message.constants.ts';
import { UserConstants } from '../../src/app/core/constants/user.constants.ts';
import { isPasswordLength } from '../../src/app/core/records/password.ts';
import type { Area } from '../core/area.ts';
import type { Service } from '../core/context.ts';
import { countries, countryOf, currencySigns, states } from '../core/countries.ts';
import { secondsOf, timeOf, zoneOf } from '../core/dates.ts';
import { NEW_BUSINESS, NEW_TRAINER } from '../core/people.ts';
import type { Trainer } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { freeAddress } from '../settings/web-address.ts';

/**
 * Takes any value from a request and returns it as a string, so callers needn't check the type
 * themselves.
 */
export function checkPasswordLength(password: unknown): string {
  if (!isPasswordLength(password)) throw refuse(MessageConstants.PASSWORD_LENGTH_MESSAGE);
  return password;
}

/** Clients read this name in emails and on invoices, so a business without one gets its owner's. */
export const businessName = (
  entered: unknown,
  { first_name, last_name }: Pick<Trainer, 'first_name' | 'last_name'>,
): string => text(entered) || `${first_name} ${last_name}`;

function register(request: Fields, service: Service): void {
  const { accounts } = service;
  const password = checkPasswordLength(request['password']);
  // The strict comparison also refuses a request without a confirmation.
  if (request['password_confirm'] !== password) throw refuse('The passwords do not match.');
  const names = { first_name: text(request['first']), last_name: text(request['last']) };
  const email = text(request['email']);
  // Undefined for an unknown country, which is refused below. The record also supplies the phone
  // code, so that isn't read from the request.
  const country = countryOf(text(request['country_id']));
  const currency = text(request['currency']);
  if (
    !names.first_name ||
    !names.last_name ||
    !email.includes('@') ||
    !country ||
    !Object.hasOwn(currencySigns(), currency)
  ) {
    // An unknown country or currency gets the same message as an empty field.
    throw refuse('Please enter all required fields');
  }
  // The defaults are spread first so that the entered values override them. Without a business
  // name, an owner called Ann Lee gets a business called "Ann Lee".
  const business = accounts.businesses.add({
    ...NEW_BUSINESS,
    business_name: businessName(request['business_name'], names),
    webaddr: freeAddress(service, request['webaddr']),
    phone: text(request['phone']),
    phone_code: country.phone_code,
    country_id: country.id,
    state: text(request['state']) || null,
    currency,
    timezone: zoneOf(text(request['timezone'])),
  });
  const now = service.now();
  // Trainers are kept per business, so the business has to exist first. Both dates come from one
  // reading of the clock and mean the same moment.
  const owner = accounts.trainers(business.id).add({
    ...NEW_TRAINER,
    ...names,
    email,
    mobile: text(request['phone']),
    is_owner: 1,
    login_enabled: 1,
    activation_date: timeOf(now),
    enrollment_date: secondsOf(now),
  });
  // The password is stored apart from the trainer and belongs to the new owner's ID, so it can
  // only be set now.
  accounts.setPassword({ role: 'owner', business: business.id, person: owner.id }, password);
}

export const registration: Area = {
  codes: {
    register_business: {
      who: 'anybody',
      set: (request, { service }) => register(request, service),
    },
    countries: { who: 'anybody', get: () => countries },
    states: { who: 'anybody', get: () => states },
    signup_currencies: { who: 'anybody', get: currencySigns },
    // A local IP address has no country, so return the demo's default.
    country_by_ip: {
      who: 'anybody',
      get: () => ({ country_id: UserConstants.AUSTRALIA_CODE }),
    },
  },
};
