/*
 * Checks the plain functions behind the trainer form: the ones that compare, limit and switch
 * rights, and the ones that turn a stored trainer into a form and back into a request. The
 * expected lists are compared with toEqual, so the order of the rights counts as well as their
 * presence. The rights tests derive their key lists from RIGHTS, while the form tests start from
 * one stored trainer or from NEW_TRAINER. Nothing is mocked or shared between tests apart from
 * these constants, since the functions under test return new values.
 */
import { TrainerModel } from '@core/people/trainer.model';
import { RIGHTS, isLocked, isMore, setLogin, setRight, withinOwn } from './rights';
import { NEW_TRAINER, missing, toForm, toSave, withLogin, withPasswordOption } from './trainer-form';

/**
 * Flattened by one level, in the order of RIGHTS. Both CLIENT_STEPS and the lists of changeable
 * rights depend on that order.
 */
const KEYS = RIGHTS.flat().map(({ key }) => key);
const changeable = (rights: readonly string[]) => KEYS.filter((key) => !isLocked(rights, key));
/**
 * The rights strictly between the two named keys: the + 1 skips CLIENTS, and slice leaves out its
 * end. A right added to RIGHTS between them joins the steps automatically. Renaming either key
 * would make indexOf return -1 and silently select a different range.
 */
const CLIENT_STEPS = KEYS.slice(KEYS.indexOf('CLIENTS') + 1, KEYS.indexOf('MAKE_PAYMENT_ON_RECONCILE_FORM'));

describe('trainer rights', () => {
  // These three work in reverse: a trainer who holds one can do less, so withinOwn adds them where
  // it would drop an ordinary right.
  const [DATA, INFO, PRICES] = [
    'ACCESS_ASSIGNED_CLIENTS_DATA',
    'ONLY_SHOW_ASSIGNED_CLIENTS_INFO',
    'HIDE_BOOKING_PRICES',
  ];
  // Each row holds the requested rights, those held before, the giver's own and the expected
  // result. Where the giver has INFO, the expected result holds DATA instead.
  it.each([
    ['a trainer can give a right that they have', ['FINANCES'], null, ['FINANCES'], ['FINANCES']],
    [
      "a trainer can't give a right that they lack",
      ['FINANCES', 'SETTINGS'],
      null,
      ['FINANCES'],
      ['FINANCES'],
    ],
    ['a trainer can keep a right that was already given', ['SETTINGS'], ['SETTINGS'], [], ['SETTINGS']],
    [
      'a trainer passes on their own restrictions',
      ['FINANCES'],
      null,
      ['FINANCES', PRICES, INFO],
      ['FINANCES', PRICES, DATA],
    ],
    [
      "a trainer can't remove restrictions that both have",
      ['CLIENTS'],
      ['CLIENTS', INFO],
      ['CLIENTS', INFO],
      ['CLIENTS', DATA],
    ],
    ['a trainer without restrictions can remove them', [], [DATA], [], []],
    [
      'a new right comes with the restrictions of the trainer who gives it',
      ['FINANCES'],
      [],
      ['FINANCES', DATA],
      ['FINANCES', DATA],
    ],
  ])('%s', (_, rights, before, own, given) => {
    // The giver's own rights are the second argument, although the row lists them after the
    // earlier ones.
    expect(withinOwn(rights, own, before)).toEqual(given);
    // Null as the giver's rights means no limit: the request comes back unchanged, whatever was
    // held before.
    expect(withinOwn(rights, null, before)).toEqual(rights);
  });

  it('can be compared, including restrictions', () => {
    // The first list counts as more if it has a right that the second lacks, or lacks a
    // restriction that the second has. So FINANCES alone is more than FINANCES with DATA, and
    // nothing is more than null.
    expect(isMore(['FINANCES'], ['FINANCES', 'CLIENTS'])).toBe(false);
    expect(isMore(['FINANCES'], ['FINANCES', DATA])).toBe(true);
    expect(isMore(['FINANCES'], null)).toBe(false);
  });

  it('are switched together with those that depend on them', () => {
    // Switching CALENDAR_ALL on brings its two dependent rights, and switching it off removes
    // them. DATA brings INFO only while CLIENTS is on. Switching CLIENTS off removes its steps,
    // yet DATA stays when all of them were on.
    const cases: [before: string[], key: string, isOn: boolean, after: string[]][] = [
      [[], 'CALENDAR_ALL', true, ['CALENDAR_ALL', 'CALENDAR_ALL_EDIT', 'CALENDAR_ALL_RECONCILE']],
      [['CALENDAR_ALL', 'CALENDAR_ALL_EDIT', 'SERVICES'], 'CALENDAR_ALL', false, ['SERVICES']],
      [[], 'CLIENTS', true, ['CLIENTS']],
      [['CLIENTS', 'FINANCES', 'CLIENTS_FINANCE'], 'CLIENTS', false, ['FINANCES']],
      [['CLIENTS', 'FINANCES', ...CLIENT_STEPS], 'CLIENTS', false, ['FINANCES', DATA]],
      [
        ['CLIENTS'],
        'ACCESS_ASSIGNED_CLIENTS_DATA',
        true,
        ['CLIENTS', 'ACCESS_ASSIGNED_CLIENTS_DATA', 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO'],
      ],
      [
        ['CLIENTS', 'ACCESS_ASSIGNED_CLIENTS_DATA', 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO'],
        'ACCESS_ASSIGNED_CLIENTS_DATA',
        false,
        ['CLIENTS'],
      ],
      [[], 'ACCESS_ASSIGNED_CLIENTS_DATA', true, ['ACCESS_ASSIGNED_CLIENTS_DATA']],
    ];
    // The message names the key and direction, as all rows run within one test.
    for (const [before, key, isOn, after] of cases)
      expect(setRight(before, key, isOn), `${key} ${isOn}`).toEqual(after);
  });

  it('are locked if the right they depend on is off, or already includes them', () => {
    // Filters KEYS instead of listing what remains, so the result has the same order as
    // changeable.
    const without = (...keys: string[]) => KEYS.filter((key) => !keys.includes(key));
    const bookings = ['CALENDAR_ALL_EDIT', 'CALENDAR_ALL_RECONCILE'];
    expect(changeable([])).toEqual(without(...bookings, ...CLIENT_STEPS));
    expect(changeable(['CALENDAR_ALL'])).toEqual(without(...CLIENT_STEPS));
    expect(changeable(['CLIENTS'])).toEqual(without(...bookings));
    // With CLIENTS on, DATA already includes INFO, so INFO is locked while the other client steps
    // can be changed.
    expect(changeable(setRight(['CLIENTS'], 'ACCESS_ASSIGNED_CLIENTS_DATA', true))).toEqual(
      without(...bookings, 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO'),
    );
  });

  it('are reset to the defaults without a login', () => {
    // Switching the login off discards whatever was given and leaves the two defaults. Switching
    // it on keeps the rights and appends LOGIN.
    expect(setLogin(['LOGIN', 'CLIENTS', 'SETTINGS'], false)).toEqual([
      'CALENDAR_OWN_EDIT',
      'CALENDAR_OWN_RECONCILE',
    ]);
    expect(setLogin(['CALENDAR_OWN_EDIT'], true)).toEqual(['CALENDAR_OWN_EDIT', 'LOGIN']);
  });
});

describe('trainer form', () => {
  // Flags are numbers here, as in a stored record. Date.UTC counts months from zero, so the
  // enrollment date is noon on 1 February 2024, in seconds.
  const stored = new TrainerModel({
    id: '7',
    first_name: 'Jess',
    last_name: 'Tran',
    email: 'jess@example.com',
    login_enabled: 1,
    is_percent_rate: 1,
    rate: 60,
    birthday: '1990-03-05',
    enrollment_date: Date.UTC(2024, 1, 1, 12) / 1000,
    permissions: ['CALENDAR_ALL', 'CLIENTS', 'ACCESS_ASSIGNED_CLIENTS_DATA'],
  });

  it('sends back an unchanged trainer', () => {
    // Fields that the record lacks come back as defaults: the color of NEW_TRAINER and empty
    // strings.
    expect(toSave(toForm(stored), '7')).toEqual({
      id: '7',
      avatar_color: '#EAC94C',
      login_enabled: true,
      trainer_password_option: 'send_invitation',
      email: 'jess@example.com',
      email2: 'jess@example.com',
      first_name: 'Jess',
      last_name: 'Tran',
      mobile: '',
      notes: '',
      address: '',
      rate: 60,
      percentage_rate: 'percent',
      birthday: '1990-03-05',
      birthday_date: '5 March',
      birthday_year: '1990',
      enrollment_date: '2024-02-01',
      permissions: { CALENDAR_ALL: 1, CLIENTS: 1, ACCESS_ASSIGNED_CLIENTS_DATA: 1 },
    });
  });

  it('starts without a login, rate or password', () => {
    const sent = toSave({ ...NEW_TRAINER, first_name: 'A', last_name: 'B' }, null);
    expect(sent).toMatchObject({
      id: null,
      login_enabled: false,
      trainer_password_option: 'send_invitation',
      permissions: { CALENDAR_OWN_EDIT: 1, CALENDAR_OWN_RECONCILE: 1 },
    });
    // toMatchObject ignores additional keys, so the absence of these two needs its own check.
    expect(Object.keys(sent)).not.toContain('rate');
    expect(Object.keys(sent)).not.toContain('password');
  });

  it('requires a password when one is set for the first time', () => {
    // Chooses a password with the login on, then switches the login off and on again, and returns
    // whether a password is still required.
    const offAndOn = (isNew: boolean, form = toForm(stored)) => {
      const chosen = withPasswordOption(withLogin(form, true, isNew), 'set_password');
      expect(chosen.needsPassword).toBe(true);
      return withLogin(withLogin(chosen, false, isNew), true, isNew).needsPassword;
    };
    expect(offAndOn(true, NEW_TRAINER)).toBe(true);
    // This trainer was loaded with a login, so switching it back on asks for no new password.
    expect(offAndOn(false)).toBe(false);
    const withoutLogin = toForm(new TrainerModel({ ...stored, login_enabled: 0 }));
    expect(offAndOn(false, withoutLogin)).toBe(true);
    expect(withPasswordOption(withPasswordOption(NEW_TRAINER, 'set_password'), 'send_invitation')).toEqual(
      NEW_TRAINER,
    );
  });

  it('reports missing and invalid fields', () => {
    // A valid form except for its empty password, so each row changes just what it tests.
    const login = withPasswordOption(withLogin(toForm(stored), true, false), 'set_password');
    const cases: [form: object, field: string, expected: boolean | string][] = [
      [{ ...login, last_name: ' ' }, 'last_name', true],
      [{ ...login, email: '' }, 'email', true],
      [{ ...login, email: 'abc' }, 'email', 'This email has an invalid format.'],
      [{ ...login, email: 'abc', login_enabled: false }, 'email', false],
      [{ ...login, password: '' }, 'password', true],
      [{ ...login, password: '1234567' }, 'password', 'The password must be at least 8 characters.'],
      [{ ...login, password: '12345678' }, 'password', false],
      [withPasswordOption({ ...login, password: '123' }, 'send_invitation'), 'password', false],
    ];
    for (const [form, field, expected] of cases)
      expect(missing(form as typeof login)[field as 'email'], JSON.stringify(form)).toBe(expected);
  });
});
