/*
 * Tests the client form from opening to the request, by running a stored client through `toForm`,
 * an edit, `toSave` and `toRequest`. The small helpers below stand for these steps, so a test
 * names only the fields that matter to it. Validation, the login options and the sending of custom
 * fields are covered as well. The clock is fixed, because the birthday shown and the check for
 * future dates depend on the current day.
 */
import { ClientDetailsModel } from '@core/people/client.model';
import { setClock } from '@core/records/clock';
import {
  ClientForm,
  validateClient,
  isActivating,
  toForm,
  toRequest,
  toSave,
  withLogin,
  withLoginOption,
} from './client-form';

const hannah = {
  id: '5',
  first: 'Hannah',
  last: 'Lindqvist',
  status: 'lead',
  email: 'hannah@example.studio',
  birthday_day: '3',
  birthday_month: '4',
  birthday_year: '1988',
  default_session_cost: '65.50',
  trainer_id: '7',
  client_login_status: 'Activated',
  custom_fields: { 1: { label: 'Shoe size', value: '39' } },
};
const open = (fields: object = {}, ownTrainerId?: string) =>
  toForm(new ClientDetailsModel({ ...hannah, ...fields }), ownTrainerId);
/**
 * Builds a new form each time, so the one passed in can be used again for comparison.
 */
const change = (form: ClientForm, changes: Partial<ClientForm>) => new ClientForm({ ...form, ...changes });
/**
 * Passes null for the custom fields and false for their change, so they are left out of these
 * requests.
 */
const send = (form: ClientForm) => toRequest(toSave(form, form.id, null), false);

describe('client form', () => {
  beforeEach(() => setClock('2026-02-10 12:00'));
  afterEach(() => setClock());

  it.each([
    [undefined, '0'],
    ['7', '7'],
  ])('assigns a new client to the trainer who adds them (%s)', (own, trainer_id) => {
    const form = toForm(new ClientDetailsModel(), own);
    expect(form).toMatchObject({ status: 'active', gender: 'Not known', isSetLogin: false, trainer_id });
    // The blanks around ' Ann ' are trimmed, and an empty id becomes an undefined `cid`.
    expect(send(change(form, { first: ' Ann ', last: 'Lee' }))).toMatchObject({
      cid: undefined,
      first: 'Ann',
      birthday_year: null,
      default_session_cost: null,
      is_not_suspended_account: 0,
    });
    // An existing client without a trainer stays without one, even if a trainer with id 9 opens
    // the form.
    expect(open({ trainer_id: null }, '9').trainer_id).toBe('0');
  });

  const stored = { birthday_day: '3', birthday_month: '4', birthday_year: '1988' };
  it.each<[string, object, shows: string, typed: string | null, sent: object]>([
    ['that is unchanged', {}, '1988-04-03', null, stored],
    ['without a year', { birthday_year: '' }, '2026-04-03', null, { ...stored, birthday_year: null }],
    [
      'on a leap day',
      { birthday_day: 29, birthday_month: 2, birthday_year: 0 },
      '2024-02-29',
      null,
      { birthday_day: 29 },
    ],
    ['with a year added', { birthday_year: null }, '2026-04-03', '1990-04-03', { birthday_year: '1990' }],
    ['that was cleared', {}, '1988-04-03', '', { birthday_day: '', birthday_month: '', birthday_year: null }],
  ])('sends a birthday %s', (_, fields, shows, typed, sent) => {
    const form = open(fields);
    expect(form.birthday).toBe(shows);
    // Null means that the user left the field alone, while '' means that they cleared it.
    const changed = typed === null ? form : change(form, { birthday: typed });
    expect(Object.values(validateClient(changed)).some(Boolean)).toBe(false);
    expect(send(changed)).toMatchObject(sent);
  });

  // The first two rows contain two mistakes each and expect only the first one, in the order name,
  // email, birthday. An empty password is accepted only while `isSetLoginCore` is true; '1234567'
  // is one character short in either case, but doesn't matter with the login off.
  it.each<[expected: string, changes: Partial<ClientForm>]>([
    ['last: Please enter first & last name', { last: ' ', email: 'x' }],
    ['email: Email is invalid', { email: 'x@example', birthday: '2026-02-11' }],
    ['', { email: '' }],
    ['email: Email is invalid', { email: '', isSetLogin: true }],
    ['', { email: '', isSetLogin: true, parent_family_account_id: '4' }],
    ['', { birthday: '2026-02-10' }],
    ['birthday: Birthday must not be in the future', { birthday: '2026-02-11' }],
    [
      'password: Password length must be at least 8 characters',
      { isSetLogin: true, isSetCustomPassword: true },
    ],
    ['', { isSetLogin: true, isSetLoginCore: true, isSetCustomPassword: true }],
    [
      'password: Password length must be at least 8 characters',
      { isSetLogin: true, isSetLoginCore: true, isSetCustomPassword: true, password: '1234567' },
    ],
    ['', { isSetLogin: false, isSetCustomPassword: true, password: '1234567' }],
  ])('reports "%s" for %j', (expected, changes) => {
    // Valid fields hold '' or false and are dropped, so an empty result means that the form is
    // valid.
    const found = Object.entries(validateClient(change(open(), changes))).filter(([, text]) => text);
    expect(found.map((error) => error.join(': ')).join()).toBe(expected);
  });

  it('sends either an invitation or the chosen password, never both', () => {
    // Switching on a login that was off selects the email, and the status 'Inactive' makes it an
    // invitation.
    const invited = withLogin(open({ client_login_status: 'Inactive' }), true);
    expect([invited.isSendResetPasswordEmail, isActivating(invited)]).toEqual([true, true]);
    const typed = change(withLoginOption(invited, 'isSetCustomPassword', true), { password: 'k4w9tz2m' });
    expect([typed.isSendResetPasswordEmail, send(typed)['password']]).toEqual([false, 'k4w9tz2m']);
    // The typed password is still in the form, but it isn't sent once its option is off.
    const mailed = withLoginOption(typed, 'isSendResetPasswordEmail', true);
    expect('password' in send(mailed)).toBe(false);
    // Here the password option stays on, so it is the login switch alone that keeps the password
    // out of the request.
    const off = withLogin(typed, false);
    expect([isActivating(off), 'password' in send(off)]).toEqual([false, false]);
  });

  const size = { id: '1', label: 'Shoe size', value: '39' };
  const shirt = { id: '2', label: 'Shirt', value: '' };
  // `areFieldsChanged` is true unless a row says otherwise. The row 'not loaded' therefore shows
  // that null fields are left out even when marked as changed.
  it.each<[string, fields: object[] | null, sent: object, areFieldsChanged?: boolean]>([
    ['not loaded', null, {}],
    ['unchanged', [size, shirt], {}, false],
    [
      'a new answer',
      [size, { ...shirt, value: 'M' }],
      { custom_field: { 1: '39', 2: 'M' }, custom_field_label: { 1: 'Shoe size', 2: 'Shirt' } },
    ],
    ['one removed', [size], { custom_field: { 1: '39' }, custom_field_label: { 1: 'Shoe size' } }],
    ['all removed', [], { custom_field: {}, custom_field_label: {}, extra_fields_total_removed: 1 }],
  ])('sends custom fields only if changed: %s', (_, fields, sent, areFieldsChanged = true) => {
    const saved = toSave(open(), '5', fields as never);
    const { custom_field, custom_field_label, extra_fields_total_removed } = toRequest(
      saved,
      areFieldsChanged,
    );
    // Properties that weren't sent are undefined here, and `toEqual` treats them as missing, so
    // they match {}.
    expect({ custom_field, custom_field_label, extra_fields_total_removed }).toEqual(sent);
  });
});
