/*
 * Reads and changes the profiles of trainers, clients and their business. One update request
 * serves several forms, so its handler looks at which fields were sent and passes them on to the
 * change of email, password or business settings. Email and password changes first find which
 * accounts of the session the current password opens, and that list limits what they may touch.
 * Business settings are compared with the stored ones, and only the differences need a permission
 * and a valid value.
 */
import { MessageConstants } from '../../src/app/core/constants/message.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { isEmail } from '../../src/app/core/records/texts.ts';
import type { Account } from '../core/accounts.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { countryOf, currencySigns } from '../core/countries.ts';
import { refuse } from '../core/refusal.ts';
import { fieldsOf, pick, readSentFields, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { withSellerHistory } from '../settings/invoicing.ts';
import { mailChangedAddress } from './outbox.ts';
import { businessName, checkPasswordLength } from './register.ts';
import { changeEmailElsewhere } from './sign-in-email.ts';
import { userOf } from './user.ts';

/**
 * Serves both directions: these fields are sent to the settings page, and only these are read back
 * from it. A field missing here can't be changed through the profile.
 */
const ORGANIZATION = [
  'business_name',
  'address',
  'city',
  'state',
  'zip',
  'phone',
  'phone_code',
  'timezone',
  'date_format',
  'measurement',
  'country_id',
  'currency',
] as const;

/**
 * A business stores the position in this list as text, "0" or "1", so reordering it would change
 * the meaning of saved settings.
 */
const MEASUREMENTS = ['Metric (kg, cm)', 'Imperial (lbs, inches)'];

/**
 * The keys are what a business stores; the values are samples of the same day in each format.
 */
const DATE_FORMATS = {
  'DD/MM/YYYY': '31/12/2026',
  'MM/DD/YYYY': '12/31/2026',
  'YYYY-MM-DD': '2026-12-31',
};

/** Time zones by continent, which is the first part of their names. */
const timezones = Object.fromEntries(
  [...Map.groupBy(['UTC', ...Intl.supportedValuesOf('timeZone')], (zone) => zone.split('/')[0] ?? zone)].map(
    ([group, zones]) => [
      group,
      Object.fromEntries(zones.map((zone) => [zone, (zone.split('/').at(-1) ?? zone).replaceAll('_', ' ')])),
    ],
  ),
);

export const profile: Area = {
  codes: {
    user_logined: {
      who: 'both',
      needs: [],
      get: (_request, context) => userOf(context.service, context.session),
    },
    user_profile: {
      needs: [],
      get: (_request, context) => {
        const { business } = context;
        const { first_name: first, last_name: last, email } = context.trainers.get(context.trainerId);
        return {
          personal: { first, last, email },
          organization: pick(business, ...ORGANIZATION),
          static_data: { timezones, date_format: DATE_FORMATS, measurements: MEASUREMENTS },
          extra_accounts_list: otherBusinesses(context),
        };
      },
    },
    client_profile: {
      who: 'client',
      // The fields are named one by one, so that a client doesn't receive the rest of the stored
      // record.
      get: (_request, context) => {
        const { first, last, email, phone1, phone2 } = context.clients.get(context.clientId);
        return { personal: { first, last, email, phone1, phone2 } };
      },
    },
    update_user_profile: { needs: [], set: updateProfile },
    client_personal_settings: {
      who: 'client',
      set: (request, context) => changePassword(fieldsOf(request['new_password']), context),
    },
    sms_balances: {
      needs: [],
      get: (_request, context) => context.business.sms_credits,
    },
    // The demo has no support messenger.
    intercom_hash: { who: 'both', needs: [], get: () => ({}) },
  },
};

/**
 * Lists the businesses the user can switch to: those of the session's accounts as owner or
 * trainer, without the current business and without accounts that can't be used now.
 */
function otherBusinesses(context: Context): object[] {
  const { accounts } = context;
  const { opens, business: current } = context.session;
  return opens
    .filter(
      (account) => account.role !== 'client' && account.business !== current && accounts.canUse(account),
    )
    .map(({ business }) => {
      const { business_name: name, photo: photo_url } = accounts.businesses.get(business);
      return { id: business, name, photo_url, avatar_color: accounts.owner(business).avatar_color };
    });
}

function updateProfile(request: Fields, context: Context): unknown {
  // A request to change the email or password ends here, and other fields sent with it are
  // ignored.
  if (request['change_email']) return changeEmail(fieldsOf(request['change_email']), context);
  if (request['new_password']) return changePassword(fieldsOf(request['new_password']), context);
  const personal = fieldsOf(request['personal']);
  // Once either name is sent, both must be filled in. A request without names goes straight on to
  // the business settings.
  if ('first' in personal || 'last' in personal) {
    const names = { first_name: text(personal['first']), last_name: text(personal['last']) };
    if (!names.first_name || !names.last_name) throw refuse('Please enter all required fields');
    withSellerHistory(context, () => context.trainers.change(context.trainerId, names));
  }
  return changeBusiness(fieldsOf(request['organization']), context);
}

/** Checks that a setting is one of the app's options. */
const VALIDATORS: ReadonlyMap<string, (value: string) => boolean> = new Map([
  ['country_id', (id) => countryOf(id) !== undefined],
  ['currency', (code) => Object.hasOwn(currencySigns(), code)],
  ['timezone', (id) => Object.values(timezones).some((group) => Object.hasOwn(group, id))],
  ['date_format', (format) => Object.hasOwn(DATE_FORMATS, format)],
  ['measurement', (index) => Object.keys(MEASUREMENTS).includes(index)],
]);

/** Settings that can't change while a payment provider is connected. */
const FIXED_BY_PROVIDER = new Map([
  ['country_id', 'country'],
  ['currency', 'currency'],
]);

function changeBusiness(organization: Fields, context: Context): void {
  const { business } = context;
  // The app sends the country under another name than the one stored. Without one, the stored
  // country stands in and so doesn't count as a change.
  const request = { ...organization, country_id: organization['country'] ?? business.country_id };
  const values = readSentFields(request, ORGANIZATION, text);
  // Trainers' profile pages also send the business's details, unchanged. That doesn't need the settings right.
  const changes = Object.entries(values).filter(([name, value]) => value !== text(fieldsOf(business)[name]));
  if (changes.length === 0) return;
  context.requireRight(TrainerConstants.SETTINGS_PERMISSION);
  for (const [name, value] of changes) {
    // Settings without a validator, such as the city, give undefined here. The comparison with
    // false lets them pass, where a plain negation would refuse them.
    if (VALIDATORS.get(name)?.(value) === false) throw refuse('Please choose one of the options.');
    // Has a value only if a provider is connected and the setting depends on it. Changing the
    // currency from AUD to EUR then gives "currency", which also completes the message.
    const fixed = business.payment_gateway && FIXED_BY_PROVIDER.get(name);
    if (fixed)
      throw refuse(`Before you can change your ${fixed}, you must disconnect your current payment method`);
  }
  // A cleared name is an empty string, which `??` keeps, so `businessName` replaces it with the
  // owner's. Only a name that wasn't sent falls back on the stored one.
  const business_name = businessName(
    values.business_name ?? business.business_name,
    context.accounts.owner(business.id),
  );
  // All changes have passed the loop above by now, so a refused setting keeps the others from
  // being saved too. The name comes last in the object to override an empty one among the changes.
  withSellerHistory(context, () =>
    context.accounts.businesses.change(business.id, { ...Object.fromEntries(changes), business_name }),
  );
}

/**
 * Tries the password on each account of the session, as they can have different ones. A missing
 * field is tried as empty text, not as the word "undefined".
 */
const accountsOpenedBy = (password: unknown, { accounts, session }: Context): readonly Account[] =>
  session.opens.filter(({ person }) => accounts.passwordFits(person, String(password ?? '')));

/** The accounts of this session that the entered password opens. */
function ownAccounts(request: Fields, context: Context): readonly Account[] {
  const found = accountsOpenedBy(request['old_password'], context);
  if (found.length === 0) throw refuse('Your current password is incorrect.');
  return found;
}

function changeEmail(request: Fields, context: Context): object {
  // The password check comes first, and its result is needed again below: accounts of the session
  // that this password doesn't open keep their old address.
  const known = ownAccounts(request, context);
  const email = text(request['email']);
  if (!isEmail(email)) throw refuse(MessageConstants.INVALID_EMAIL_MESSAGE);
  // The previous address has to be read before the change, as the notice goes there and the other
  // accounts are found by it.
  const { id, email: previous } = context.trainers.get(context.trainerId);
  withSellerHistory(context, () => context.trainers.change(id, { email }));
  mailChangedAddress(context, id, previous, email);
  // The current account already has its new address, so it is no longer found under the previous
  // one and isn't changed and notified a second time. The result may add a note about accounts
  // that kept their address.
  const changedElsewhere = changeEmailElsewhere(context, previous, email, known);
  return { success: true, ...changedElsewhere };
}

/** Changes the password of all accounts that the current one opens, as they share an email address. */
function changePassword(request: Fields, context: Context): void {
  // A repeated request: the reply to the first one was lost.
  if (
    !accountsOpenedBy(request['old_password'], context).length &&
    accountsOpenedBy(request['new_password'], context).length
  )
    return;
  // If neither the old nor the new password fits any account, this refuses the request. The check
  // for a repeated request above has to come first, or a repeat would be refused here as well.
  const accounts = ownAccounts(request, context);
  const password = checkPasswordLength(request['new_password']);
  if (request['new_password_confirm'] !== password) throw refuse('The passwords do not match.');
  // The length and the confirmation are checked before this loop, so a refused password changes no
  // account.
  for (const account of accounts) context.accounts.setPassword(account, password, context.token);
}
