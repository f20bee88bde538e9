/*
 * Tests the check of a client's sign-up form and the record made from it. signUpOf builds a form
 * from a business's settings the way the page does, and enter returns a copy with values filled
 * in, so one test can correct its input step by step. The order of these steps matters, as each
 * correction reveals the next error that findSignUpError looks for.
 */
import { readPreferences } from '@core/people/client-questions/communication-preferences';
import { QuestionForm } from '@core/people/client-questions/question-form';
import { setClock } from '@core/records/clock';
import { ClientSignupDataModel } from '@core/session/client-signup-data.model';
import { DEFAULT_FIELDS, type SignUp, findSignUpError, toSignUpRecord } from './sign-up-form';

/**
 * A business that asks one required question and wants a signature.
 */
const FORM = {
  quests_builder_data: JSON.stringify([{ type: 'text', label: 'Goal', required: true }]),
  quests_enabled: 1,
  exist_signature: 1,
  exist_communication_preferences: 1,
};

/**
 * Passing null for the options gives a business without questions or a signature.
 */
function signUpOf(quests_options: object | null = FORM): SignUp {
  const custom_sign_up_fields = {
    phone1: { name: 'Phone', mandatory: 0 },
    birthday: { name: 'Birthday', mandatory: 1 },
  };
  const data = new ClientSignupDataModel({ custom_sign_up_fields, quests_options });
  const questions = new QuestionForm('sign-up');
  questions.prepare(data.questions);
  const fields = [...DEFAULT_FIELDS, ...data.signupFields];
  const preferences = readPreferences();
  return { ptid: '5', data, fields, questions, preferences, signature: '', acceptTerm: false };
}

/**
 * Fields that aren't named keep their value, so later calls only state what changes.
 */
function enter(signUp: SignUp, values: Readonly<Record<string, string>>): SignUp {
  const fields = signUp.fields.map((field) => ({ ...field, values: values[field.key] ?? field.values }));
  return { ...signUp, fields };
}

/**
 * The spaces test trimming. With them the password has exactly 8 characters, the shortest allowed,
 * so trimming it would make it invalid.
 */
const FILLED = {
  firstname: 'Will',
  lastname: ' Oduya ',
  email: 'will@example.com ',
  password: ' secret ',
  birthday: '2026-03-05',
};

describe('signing up as a client', () => {
  // Fixes today's date, so the birthday in FILLED is today, the latest that is accepted.
  beforeEach(() => setClock('2026-03-05 09:30'));
  afterEach(() => setClock());

  it('shows one error at a time', () => {
    let signUp = signUpOf();
    const expectError = (message: string, ...fields: string[]) =>
      expect(findSignUpError(signUp)).toEqual({ message, fields });

    // The optional phone isn't listed, nor is the unanswered question, which is checked later.
    expectError('Please enter all required fields', 'firstname', 'lastname', 'email', 'password', 'birthday');
    // Holds three errors at once: a birthday tomorrow, an invalid email and a password of 7
    // characters. Only the birthday is reported.
    signUp = enter(signUp, { ...FILLED, birthday: '2026-03-06', email: 'will', password: '1234567' });
    expectError('Birthday must not be in the future', 'birthday');
    signUp = enter(signUp, { birthday: '2026-03-05' });
    // No field keys this time, as the question is marked in the question form itself.
    expectError('Please enter all required fields');
    expect(signUp.questions.questions()[0]?.isInValidAnswer).toBe(true);
    signUp.questions.change(0, { ...signUp.questions.questions()[0], userData: 'Fly' });
    expectError('Email is invalid', 'email');
    signUp = enter(signUp, { email: FILLED.email });
    // One below and one above the limits. The loop after it takes the limits themselves, which
    // pass and so reveal the missing signature.
    for (const length of [7, 33]) {
      signUp = enter(signUp, { password: 'x'.repeat(length) });
      expectError('Password must be between 8 and 32 characters', 'password');
    }
    for (const length of [8, 32]) {
      signUp = enter(signUp, { password: 'x'.repeat(length) });
      expectError('Digital signature is required.', 'signature');
    }
    signUp = { ...signUp, signature: 'data:image/png;base64,AA==' };
    expectError('Please read and accept the Terms & Conditions!', 'terms');
    expect(findSignUpError({ ...signUp, acceptTerm: true })).toBeNull();
  });

  // With questions switched off or no options at all, neither the answer nor the signature is
  // needed.
  it.each([{ ...FORM, quests_enabled: 0 }, null])("doesn't require hidden fields: %o", (options) => {
    expect(findSignUpError({ ...enter(signUpOf(options), FILLED), acceptTerm: true })).toBeNull();
  });

  it('sends the entered values, and the password unchanged', () => {
    // Contains +, / and =, which must be percent-encoded in the record.
    const signature = 'data:image/png;base64,A+/=';
    const record = toSignUpRecord({ ...enter(signUpOf(), FILLED), signature });
    expect(record).toMatchObject({
      lastname: 'Oduya',
      email: 'will@example.com',
      password: ' secret ',
      password2: ' secret ',
      first: 'Will',
      last: 'Oduya',
      phone1: null,
      birthday: '2026-03-05',
      pt_id: '5',
      sms_marketing_news_promos_notifications: true,
      exist_communication_preferences: true,
      digital_signature: 'data%3Aimage%2Fpng%3Bbase64%2CA%2B%2F%3D',
    });
    expect(JSON.parse(record.quests_builder_answer)).toHaveLength(1);
  });
});
