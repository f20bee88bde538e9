/*
 * Holds the state of the trainer form as an immutable object, with functions that derive the next
 * state from it. toForm fills it from a stored trainer, and withLogin and withPasswordOption
 * return changed copies that keep the rights and the password requirement in step. Before saving,
 * missing reports what is wrong with each field, and toSave builds the request. Both take the
 * password through passwordOf, so they agree on whether it counts.
 */
import type { TrainerModel } from '@core/people/trainer.model';
import { format } from '@core/records/days';
import { PASSWORD_MIN_LENGTH } from '@core/records/password';
import { dayAt } from '@core/records/plain-days';
import { isEmail, isEmpty } from '@core/records/texts';
import { readRights, setLogin } from './rights';

/**
 * These values are sent to the server as they are.
 */
export const TRAINER_PASSWORD_OPTIONS = {
  SEND_INVITATION: 'send_invitation',
  SET_PASSWORD: 'set_password',
} as const;
const { SEND_INVITATION, SET_PASSWORD } = TRAINER_PASSWORD_OPTIONS;
export type PasswordOption = typeof SEND_INVITATION | typeof SET_PASSWORD;

export interface TrainerForm {
  /** The photo of a new trainer, uploaded once the trainer has an id. */
  readonly photo: string;
  readonly avatar_color: string;
  readonly login_enabled: boolean;
  readonly trainer_password_option: PasswordOption;
  /** The stored email address. */
  readonly email2: string;
  readonly password: string;
  readonly first_name: string;
  readonly last_name: string;
  readonly email: string;
  readonly mobile: string;
  readonly percentage_rate: 'fixed' | 'percent';
  readonly notes: string;
  readonly address: string;
  readonly permissions: readonly string[];
  readonly birthday: string | null;
  readonly startDate: string | null;
  /** Undefined if a rate was never entered. */
  readonly rate?: number | null;
  /** Whether a password has to be entered before the trainer can sign in. */
  readonly needsPassword: boolean;
  /** Whether the login was on when the trainer was loaded, or a password has been required since. */
  readonly hadLogin: boolean;
}

/**
 * Also the base of toForm, so a stored trainer starts with an empty password and the invitation
 * option. setLogin supplies the default rights of a trainer without a login.
 */
export const NEW_TRAINER: TrainerForm = {
  photo: '',
  avatar_color: '#EAC94C',
  login_enabled: false,
  trainer_password_option: SEND_INVITATION,
  email2: '',
  password: '',
  first_name: '',
  last_name: '',
  email: '',
  mobile: '',
  percentage_rate: 'fixed',
  notes: '',
  address: '',
  permissions: setLogin([], false),
  birthday: '',
  startDate: '',
  needsPassword: false,
  hadLogin: false,
};

/**
 * An empty rate is left out instead of becoming 0, as Number('') would make it. toSave then omits
 * it too.
 */
export const toForm = (trainer: TrainerModel): TrainerForm => ({
  ...NEW_TRAINER,
  avatar_color: trainer.avatar_color || NEW_TRAINER.avatar_color,
  login_enabled: trainer.login_enabled,
  hadLogin: trainer.login_enabled,
  first_name: trainer.first_name ?? '',
  last_name: trainer.last_name ?? '',
  email: trainer.email ?? '',
  email2: trainer.email ?? '',
  mobile: trainer.mobile ?? '',
  percentage_rate: trainer.is_percent_rate ? 'percent' : 'fixed',
  notes: trainer.notes ?? '',
  address: trainer.address ?? '',
  permissions: readRights(trainer.permissions, trainer.login_enabled),
  birthday: trainer.birthday ?? null,
  startDate: dayOf(trainer.enrollment_date),
  ...(!isEmpty(trainer.rate) && { rate: Number(trainer.rate) }),
});

/** The service stores noon in UTC. Local time could already be the next day, e.g. in New Zealand. */
const dayOf = (seconds: number | null | undefined): string | null => (seconds ? dayAt(seconds * 1000) : null);

/**
 * Switching the login off clears needsPassword and resets the rights to the defaults, so the
 * earlier rights don't return when it is switched on again.
 */
export const withLogin = (form: TrainerForm, isOn: boolean, isNew: boolean): TrainerForm => {
  // With the option to set a password, a new trainer needs one each time the login is switched on,
  // a stored one only while hadLogin is false.
  const requiresPassword = isOn && form.trainer_password_option === SET_PASSWORD && (isNew || !form.hadLogin);
  return {
    ...form,
    login_enabled: isOn,
    permissions: setLogin(form.permissions, isOn),
    needsPassword: requiresPassword || (isOn && form.needsPassword),
    hadLogin: form.hadLogin || requiresPassword,
  };
};

/**
 * Keeps a password that was already typed. After a change to the invitation, passwordOf ignores
 * it.
 */
export const withPasswordOption = (form: TrainerForm, option: PasswordOption): TrainerForm => ({
  ...form,
  trainer_password_option: option,
  needsPassword: option === SET_PASSWORD,
});

/**
 * A password counts only while the login is on and the option is to set one. Otherwise a leftover
 * entry would be validated and sent.
 */
const passwordOf = ({ login_enabled, trainer_password_option, password }: TrainerForm): string =>
  login_enabled && trainer_password_option === SET_PASSWORD ? password : '';

/**
 * Each field is false if it is fine, true if it is missing, or a message if it is invalid. An
 * email is only checked with the login on, and trimmed first because toSave trims it too. An empty
 * password is missing only if needsPassword is set, while a typed one must be long enough even if
 * it is optional.
 */
export function missing(form: TrainerForm) {
  const { login_enabled, email, first_name, last_name, needsPassword } = form;
  const password = passwordOf(form);
  return {
    first_name: isEmpty(first_name),
    last_name: isEmpty(last_name),
    email:
      login_enabled && (isEmpty(email) || (!isEmail(email.trim()) && 'This email has an invalid format.')),
    password: password
      ? password.length < PASSWORD_MIN_LENGTH &&
        `The password must be at least ${PASSWORD_MIN_LENGTH} characters.`
      : needsPassword,
  };
}

/** The trainer in the format that the server expects. */
export function toSave(form: TrainerForm, id: string | null) {
  // email2 goes back as it was loaded, next to the email that may have been edited.
  const { avatar_color, login_enabled, trainer_password_option, email2, percentage_rate } = form;
  // A rate of null is sent, but an undefined one is left out. The birthday is also sent in parts:
  // 1990-03-05 gives "5 March" and "1990", and an empty one gives null for both.
  const { first_name, last_name, mobile, notes, address, permissions, birthday, rate } = form;
  // Spreading an empty string adds nothing, so the request has no password key unless one counts.
  const password = passwordOf(form);
  return {
    avatar_color,
    login_enabled,
    trainer_password_option,
    email2,
    ...(password && { password }),
    first_name,
    last_name,
    email: form.email.trim(),
    mobile,
    percentage_rate,
    notes,
    address,
    permissions: Object.fromEntries(permissions.map((key) => [key, 1])),
    id,
    birthday,
    birthday_date: birthday ? format('d MMMM', birthday) : null,
    birthday_year: birthday ? format('y', birthday) : null,
    enrollment_date: form.startDate,
    ...(rate !== undefined && { rate }),
  };
}
