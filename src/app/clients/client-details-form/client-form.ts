import type { ServerRecord } from '@core/data/reply';
import { birthdayOf, birthdayToSave } from '@core/people/birthday';
import { type ClientCustomField, ClientDetailsModel } from '@core/people/client.model';
import { TrainerModel } from '@core/people/trainer.model';
import { isFuture, parse, toDay } from '@core/records/days';
import { toBit } from '@core/records/numbers';
import { isPasswordLength } from '@core/records/password';
import { isEmail, isEmpty, isNull } from '@core/records/texts';
import type { FieldErrors } from '@core/ui/field/field-errors';

/** A client with the fields that exist only in the form. */
export class ClientForm extends ClientDetailsModel {
  /**
   * The current birthday, and the one when the form opened. If it hasn't changed, its stored parts are sent.
   */
  declare readonly birthday: Date | string | null | undefined;
  declare readonly birthdayCore: string;
  declare readonly isSetLogin: boolean;
  /** The login was on when the form opened, and hasn't been switched since. */
  declare readonly isSetLoginCore: boolean;
  declare readonly isSendResetPasswordEmail: boolean;
  declare readonly isSetCustomPassword: boolean;
  declare readonly password: string;
  /** The id of a new client after the first request, so that trying again doesn't add a second client. */
  declare readonly addedId?: string;
}

type CustomFields = readonly ClientCustomField[];

/** Staff become the trainer of clients they add. The owner's new clients have no trainer. */
export function toForm(client: ClientDetailsModel, ownTrainerId?: string | null): ClientForm {
  const noTrainer = TrainerModel.NO_ASSIGNED_TRAINER.id;
  const birthday = birthdayOf(client);
  return new ClientForm({
    status: ClientDetailsModel.ACTIVE_STATUS,
    gender: ClientDetailsModel.GENDER_ARRAY[0],
    ...client,
    trainer_id: isNull(client.trainer_id) ? (!client.id && ownTrainerId) || noTrainer : client.trainer_id,
    birthday,
    birthdayCore: birthday,
    isSetLogin: Boolean(toBit(client.is_not_suspended_account)),
    isSetLoginCore: Boolean(toBit(client.is_not_suspended_account)),
    isSendResetPasswordEmail: false,
    isSetCustomPassword: false,
    password: '',
  });
}

/** Switching on a new login also sends the email with the link to set a password. */
export function withLogin(form: ClientForm, isSetLogin: boolean): ClientForm {
  const isNew = isSetLogin && !form.isSetLoginCore;
  return new ClientForm({
    ...form,
    isSetLogin,
    isSetLoginCore: false,
    ...(isNew && { isSendResetPasswordEmail: true, isSetCustomPassword: false }),
  });
}

/**
 * The client sets a password by email, or the trainer sets one here. Choosing one option switches off the
 * other.
 */
export function withLoginOption(
  form: ClientForm,
  option: 'isSendResetPasswordEmail' | 'isSetCustomPassword',
  isOn: boolean,
): ClientForm {
  const other = option === 'isSetCustomPassword' ? 'isSendResetPasswordEmail' : 'isSetCustomPassword';
  return new ClientForm({ ...form, [option]: isOn, [other]: form[other] && !isOn });
}

const ALPHABET = '0123456789abcdefghijklmnopqrstuvwxyz';

export const randomPassword = (): string =>
  [...crypto.getRandomValues(new Uint32Array(8))]
    .map((number) => ALPHABET[number % ALPHABET.length])
    .join('');

/** Returns one error at a time. */
export function validateClient(form: ClientForm) {
  const { first, last, email, isSetLogin } = form;
  const birthday = toDay(form.birthday);
  const valid = { first: '', last: '', email: '', birthday: '', password: '' };
  const text = 'Please enter first & last name';
  if (isEmpty(first) || isEmpty(last))
    return { ...valid, first: isEmpty(first) && text, last: isEmpty(last) && text };
  // Family members sign in through the master account.
  const needsEmail = isSetLogin && !form.parent_family_account_id;
  if (isEmpty(email) ? needsEmail : !isEmail(email?.trim())) return { ...valid, email: 'Email is invalid' };
  if (birthday !== form.birthdayCore && isFuture(parse(birthday)))
    return { ...valid, birthday: 'Birthday must not be in the future' };
  const isShort = !isPasswordLength(form.password) && (!form.isSetLoginCore || form.password !== '');
  if (isSetLogin && form.isSetCustomPassword && isShort)
    return { ...valid, password: 'Password length must be at least 8 characters' };
  return valid;
}

export type ClientErrors = FieldErrors<keyof ReturnType<typeof validateClient>>;

/**
 * All stored fields of a client. `cid` is empty for a new one. Custom fields are maps by id, and missing if
 * they couldn't be loaded.
 */
export function toSave(form: ClientForm, cid: string, fields: CustomFields | null) {
  const { password } = form;
  return {
    cid: cid || undefined,
    first: form.first?.trim(),
    last: form.last?.trim(),
    client_business_name: form.client_business_name,
    business_name_receipt_enabled: String(toBit(form.business_name_receipt_enabled)),
    email: form.email?.trim(),
    phone1: form.phone1,
    phone2: form.phone2,
    emergency_contact: form.emergency_contact,
    ...birthdayToSave(form, toDay(form.birthday), form.birthdayCore),
    ...(fields && {
      custom_field: Object.fromEntries(fields.map(({ id, value }) => [id, value ?? ''])),
      custom_field_label: Object.fromEntries(fields.map(({ id, label }) => [id, label ?? ''])),
    }),
    billing: toBilling(form),
    address: form.address,
    status: form.status,
    occupation: form.occupation,
    default_session_cost: form.default_session_cost || null,
    important_notes: form.important_notes,
    city: form.city,
    state: form.state,
    zip: form.zip,
    goals: form.goals,
    injuries: form.injuries,
    medical_conditions: form.medical_conditions,
    plan: form.plan,
    nutrition: form.nutrition,
    gender: form.gender,
    trainer_id: isNull(form.trainer_id) ? 0 : form.trainer_id,
    is_not_suspended_account: toBit(form.isSetLogin),
    ...(form.isSetLogin && form.isSetCustomPassword && password && { password }),
  };
}

export type SavedClient = ReturnType<typeof toSave>;

/**
 * The main request. Custom fields are shared by all clients, and any that is missing is deleted for all of
 * them, so they are only sent if they were changed here.
 */
export function toRequest(
  { custom_field, custom_field_label, ...saved }: SavedClient,
  areFieldsChanged: boolean,
): ServerRecord {
  const client = { ...saved, billing: undefined };
  if (!areFieldsChanged || !custom_field_label) return client;
  const isEmptied = Object.keys(custom_field_label).length === 0;
  return {
    ...client,
    custom_field,
    custom_field_label,
    ...(isEmptied && { extra_fields_total_removed: 1 }),
  };
}

/** Combines the business's custom fields with this client's values. */
export const withAnswers = (fields: CustomFields, { custom_fields }: ClientDetailsModel): CustomFields =>
  fields.map((field) => ({
    ...field,
    value: custom_fields.find(({ id }) => id === field.id)?.value ?? '',
  }));

export const toBilling = (form: ClientForm) => ({
  billing_address: form.billing_address,
  billing_city: form.billing_city,
  billing_state: form.billing_state,
  billing_zip: form.billing_zip,
  use_billing_address: toBit(form.use_billing_address),
});

/** The saved fields that the service may leave out of its reply. */
export function toRest({ billing, custom_field, custom_field_label, ...saved }: SavedClient) {
  const { goals, injuries, medical_conditions, plan, nutrition } = saved;
  const custom_fields = Object.entries(custom_field_label ?? {}).map(([id, label]) => ({
    id,
    label,
    value: custom_field?.[id],
  }));
  return {
    ...billing,
    goals,
    injuries,
    medical_conditions,
    plan,
    nutrition,
    ...(custom_field_label && { custom_fields }),
  };
}

/** Field names for messages about conflicting changes. */
export const NAMES = {
  first: 'First name',
  last: 'Last name',
  client_business_name: 'Business name',
  business_name_receipt_enabled: 'Business name for receipts',
  phone1: 'Mobile',
  phone2: 'Other number',
  birthday_day: 'Birthday',
  trainer_id: 'Assigned trainer',
  is_not_suspended_account: 'Login',
};

/** Whether saving sends the client an email about their login. */
export const isMailed = (form: ClientForm): boolean => form.isSetLogin && form.isSendResetPasswordEmail;

/** Whether that email is an invitation (first login) rather than a password reset. */
export const isActivating = (form: ClientForm): boolean =>
  isMailed(form) && form.client_login_status !== 'Activated';
