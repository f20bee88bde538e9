/*
 * Checks a client's sign-up form and turns it into the fields of the request. Both functions take
 * the same SignUp snapshot and read its fields through valuesOf, so what is checked is also what
 * is sent. findSignUpError should return null before toSignUpRecord is used, as the latter checks
 * nothing and replaces a missing email or password with an empty string.
 */
import { MessageConstants } from '@core/constants/message.constants';
import type { CommunicationPreferences } from '@core/people/client-questions/communication-preferences';
import type { QuestionForm } from '@core/people/client-questions/question-form';
import { toBoolean } from '@core/records/base-model-helpers';
import { isFuture, parse } from '@core/records/days';
import { isPasswordLength } from '@core/records/password';
import { isEmail, isEmpty } from '@core/records/texts';
import type { ClientSignupDataModel, SignupField } from '@core/session/client-signup-data.model';

/** Fields in every business's form. */
export const DEFAULT_FIELDS: readonly SignupField[] = [
  { key: 'firstname', name: 'First name', mandatory: true, values: null },
  { key: 'lastname', name: 'Last name', mandatory: true, values: null },
  { key: 'email', name: 'Email', mandatory: true, values: null },
  { key: 'password', name: 'Password', mandatory: true, type: 'password', values: null },
];

/** The current state of a sign-up form. */
export interface SignUp {
  readonly ptid: string;
  readonly data: ClientSignupDataModel;
  /**
   * Default and business fields together, with the entered values already filled in.
   */
  readonly fields: readonly SignupField[];
  readonly questions: QuestionForm;
  readonly preferences: CommunicationPreferences;
  readonly signature: string;
  readonly acceptTerm: boolean;
}

/**
 * The fields are empty if the error is about the questions.
 */
export interface SignUpError {
  readonly message: string;
  /** Keys of the fields to mark. */
  readonly fields: readonly string[];
}

/** Returns the first error in the form. Fields that the business hides are ignored. */
export function findSignUpError(signUp: SignUp): SignUpError | null {
  const { data, fields, questions, signature, acceptTerm } = signUp;
  const { birthday, email, password } = valuesOf(fields);
  const error = (message: string, ...keys: string[]): SignUpError => ({ message, fields: keys });

  // All missing fields are reported together, while the checks below stop at the first error.
  const missing = fields.filter((field) => toBoolean(field.mandatory) && isEmpty(field.values));
  if (missing.length)
    return error(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE, ...missing.map(({ key }) => key));
  // An empty birthday passes here, as it was only required if mandatory. Today is accepted.
  if (birthday && isFuture(parse(birthday))) return error('Birthday must not be in the future', 'birthday');
  // Besides giving a result, check marks the unanswered questions, so it runs only once the fields
  // above are in order.
  if (data.quests_enabled && !questions.check()) return error(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE);
  if (!isEmail(email)) return error(MessageConstants.INVALID_EMAIL_MESSAGE, 'email');
  if (!isPasswordLength(password)) return error(MessageConstants.PASSWORD_LENGTH_MESSAGE, 'password');
  // A signature is only required along with the questions: if those are off, data.signature has no
  // effect.
  if (data.quests_enabled && data.signature && !signature)
    return error('Digital signature is required.', 'signature');
  return acceptTerm ? null : error('Please read and accept the Terms & Conditions!', 'terms');
}

/** The fields of the sign-up request. */
export function toSignUpRecord({ ptid, data, fields, questions, preferences, signature }: SignUp) {
  const values = valuesOf(fields);
  const { firstname: first, lastname: last, email, password } = values;
  // The order counts: email and password come after the spread values to replace null with an
  // empty string. The names are sent twice, as firstname and first, lastname and last.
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

/** Values by field key, or null if empty. Passwords aren't trimmed. */
function valuesOf(fields: readonly SignupField[]): Readonly<Record<string, string | null>> {
  // " Oduya " becomes "Oduya" and a value of only spaces becomes null, but the password " secret "
  // stays as typed. If two fields share a key, the later one wins.
  return Object.fromEntries(
    fields.map(({ key, values }) => [key, (key === 'password' ? values : values?.trim()) || null]),
  );
}
