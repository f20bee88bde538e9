/*
 * Builds two views of an account: the name with a photo, and the fuller record of the signed-in
 * user. Both look the person up among the clients or the trainers of the account's business,
 * depending on the role. The fuller record starts with values from the business and its settings,
 * then adds the person's own, which win where both have the same key.
 */
import type { Account } from '../core/accounts.ts';
import type { Service } from '../core/context.ts';
import { countryOf, signOf } from '../core/countries.ts';
import { fullName, trainerName } from '../core/people.ts';
import { pick } from '../core/values.ts';
import { CLIENT_AREA } from '../settings/client-area-record.ts';
import { PROVIDER_OPTIONS, PROVIDER_SETTING } from '../settings/provider-options.ts';

/** The name and photo by which people recognize an account. */
export function nameAndPhoto({ accounts }: Service, { role, business, person }: Account) {
  // Clients and trainers keep their photo under different field names, so each branch maps its own
  // to `photo`.
  if (role === 'client') {
    const client = accounts.clients(business).get(person);
    return { name: fullName(client), photo: client.photo_filename_webpath };
  }
  const trainer = accounts.trainers(business).get(person);
  return { name: trainerName(trainer), photo: trainer.photo };
}

/** The signed-in user, as the app stores it on the phone. */
export function userOf(service: Service, account: Account): object {
  const { accounts } = service;
  const business = accounts.businesses.get(account.business);
  const country = countryOf(business.country_id);
  const area = service.store.setting(business.id, 'client_area', CLIENT_AREA);
  // `user_id` is the id of the business for clients and trainers alike. The session length is set
  // in minutes but sent in seconds: 45 becomes 2700, and 0 or a missing value falls back to 60
  // minutes, so 3600.
  const shared = {
    user_id: business.id,
    ...pick(business, 'business_name', 'country_id', 'date_format', 'timezone', 'payment_gateway'),
    country_name: country?.name ?? '',
    dial_code: country?.phone_code ?? '',
    currency_sign: signOf(business.currency),
    has_clientpay_no_paypal: business.payment_gateway ? 1 : 0,
    has_paypal_clientpay: service.store.setting(business.id, PROVIDER_SETTING, PROVIDER_OPTIONS)
      .online_payments,
    ...pick(area, 'hide_schedule_rate', 'redirect_after_login', 'redirect_after_signup'),
    disallow_register_payment_info_without_purchases: 0,
    default_cost: area.hourly_session_rate,
    default_class_duration: 3600,
    default_session_duration: (area.session_default_minutes || 60) * 60,
  };
  if (account.role === 'client') {
    const client = accounts.clients(business.id).get(account.person);
    // Here `id` is the client's own id, the same as `client_id`.
    return {
      ...shared,
      ...pick(client, 'id', 'first', 'last', 'email', 'phone1', 'phone2', 'parent_family_account_id'),
      client_id: client.id,
      phone: client.phone1,
      photo: client.photo_filename_webpath,
      avatar_color: client.color,
    };
  }
  const trainer = accounts.trainers(business.id).get(account.person);
  // Unlike for clients, `id` is the business. The trainer's own id is under
  // `account_owner_trainer_id` or `trainer_id`, never both. `phone` falls back to the number of
  // the business, while `phone1` stays as the trainer has it. Permissions change from a list to an
  // object with 1 for each.
  return {
    ...shared,
    id: business.id,
    ...(trainer.is_owner ? { account_owner_trainer_id: trainer.id } : { trainer_id: trainer.id }),
    first: trainer.first_name,
    last: trainer.last_name,
    email: trainer.email,
    phone: trainer.mobile || business.phone,
    phone1: trainer.mobile,
    phone2: '',
    photo: trainer.photo,
    trainer_permissions: Object.fromEntries(trainer.permissions.map((permission) => [permission, 1])),
    parent_family_account_id: null,
  };
}
