import { MessageConstants } from '@core/constants/message.constants';
import type { CommunicationPreferences } from '@core/people/client-questions/communication-preferences';
import type { QuestionForm } from '@core/people/client-questions/question-form';
import { toBoolean } from '@core/records/base-model-helpers';
import { isFuture, parse } from '@core/records/days';
import { isPasswordLength } from '@core/records/password';
import { isEmail, isEmpty } from '@core/records/texts';
import type { ClientSignupDataModel, SignupField } from '@core/session/client-signup-data.model';

/** What every business asks for. */
export const DEFAULT_FIELDS: readonly SignupField[] = [
  { key: 'firstname', name: 'First name', mandatory: true, values: null },
  { key: 'lastname', name: 'Last name', mandatory: true, values: null },
  { key: 'email', name: 'Email', mandatory: true, values: null },
  { key: 'password', name: 'Password', mandatory: true, type: 'password', values: null },
];

/** A sign-up as far as it is filled in. */
export interface SignUp {
  readonly ptid: string;
  readonly data: ClientSignupDataModel;
  readonly fields: readonly SignupField[];
  readonly questions: QuestionForm;
  readonly preferences: CommunicationPreferences;
  readonly signature: string;
  readonly acceptTerm: boolean;
}

export interface Fault {
  readonly message: string;
  /** Keys of the fields to mark. */
  readonly fields: readonly string[];
}

/** The first thing that stands in the way of the sign-up. What the business doesn't show can't. */
export function findSignUpError(signUp: SignUp): Fault | null {
  const { data, fields, questions, signature, acceptTerm } = signUp;
  const { birthday, email, password } = valuesOf(fields);
  const fault = (message: string, ...keys: string[]): Fault => ({ message, fields: keys });

  const missing = fields.filter((field) => toBoolean(field.mandatory) && isEmpty(field.values));
  if (missing.length)
    return fault(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE, ...missing.map(({ key }) => key));
  if (birthday && isFuture(parse(birthday))) return fault('Birthday must not be in the future', 'birthday');
  if (data.quests_enabled && !questions.check()) return fault(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE);
  if (!isEmail(email)) return fault(MessageConstants.INVALID_EMAIL_MESSAGE, 'email');
  if (!isPasswordLength(password)) return fault(MessageConstants.PASSWORD_LENGTH_MESSAGE, 'password');
  if (data.quests_enabled && data.signature && !signature)
    return fault('Digital signature is required.', 'signature');
  return acceptTerm ? null : fault('Please read and accept the Terms & Conditions!', 'terms');
}

/** The record that makes the client. */
export function toSignUpRecord({ ptid, data, fields, questions, preferences, signature }: SignUp) {
  const values = valuesOf(fields);
  const { firstname: first, lastname: last, email, password } = values;
  return {
    ...values,
    email: email ?? '',
    password: password ?? '',
    pt_id: ptid,
    first,
    last,
    password2: password,
    ...preferences,
    exist_communication_preferences: data.communication_preferences,
    quests_builder_answer: questions.answers(),
    digital_signature: encodeURIComponent(signature),
  };
}

/** By key; null where nothing was entered. A password is taken to the letter. */
function valuesOf(fields: readonly SignupField[]): Readonly<Record<string, string | null>> {
  return Object.fromEntries(
    fields.map(({ key, values }) => [key, (key === 'password' ? values : values?.trim()) || null]),
  );
}
