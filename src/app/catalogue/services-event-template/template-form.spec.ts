/*
 * Checks how class and session templates become the editor's form and then the record that is sent
 * to the server. Most cases build a model from a stored record and pass it through toForm,
 * toRestriction and toSave by way of the saved helper, then compare the whole result. The cases on
 * required fields stop at the form and hand it to missing. The fixtures are shared, so each table
 * row states only what differs from them.
 */
import type { BookingRestrictions } from '@app/events/booking-restrictions';
import { ClassTemplateModel } from '../templates/class-template.model';
import { SessionTemplateModel } from '../templates/session-template.model';
import { type TemplateForm, missing, toForm, toRestriction, toSave } from './template-form';

const first = { category_id: '3', location_id: '4' };
/**
 * Only package 9 is checked here, while the stored class has package 8. The ids in a saved record
 * therefore show whether its restrictions came from the template or from this list.
 */
const choices: BookingRestrictions = {
  restrict_booking_opts: 'package_membership',
  packages: [
    { id: '8', text: 'Ten sessions', checked: 0 },
    { id: '9', text: 'Class pass', checked: 1 },
  ],
  memberships: [{ id: '10', text: 'Gold', checked: 0 }],
};

/** Returns the saved record after opening a template, applying changes and saving. */
function saved(
  template: ClassTemplateModel | SessionTemplateModel,
  changes: Partial<TemplateForm> = {},
  answer: BookingRestrictions | null = choices,
) {
  const form = toForm(template, first);
  // Without an answer this is null, and spreading null adds no keys. The form then keeps the null
  // restriction that toForm gave it, which makes toSave leave the restriction keys out.
  const restriction = answer && toRestriction(template, answer);
  // The changes are spread last so that they win over both the template and the restrictions.
  return toSave({ ...form, ...restriction, ...changes }, template instanceof ClassTemplateModel);
}

/**
 * Category 6 differs from the first choice, 3, and the location is empty, so a wrong fallback to
 * the first choices would show in the saved record.
 */
const storedClass = {
  id: '5',
  name: 'Bootcamp',
  description: 'Bring water',
  duration: 3600,
  rate: 12.5,
  max_number: 16,
  cancellation_policy: 12,
  cancellation_policy_type: 'hours',
  enable_booking: 1,
  category_id: '6',
  location_id: '',
  payment_category_id: '7',
  restriction: 'payment_only',
  packages: ['8'],
  memberships: [],
};
/**
 * The stored class saved without changes: 3600 seconds become 60 minutes, and the payment category
 * and restrictions move to the names used for saving. The empty location stays empty because the
 * template has an id.
 */
const savedClass = {
  id: '5',
  name: 'Bootcamp',
  description: 'Bring water',
  duration_m: 60,
  rate: 12.5,
  max_number_unlim: 0,
  max_number: 16,
  cancellation_policy: 12,
  cancellation_policy_type: 'hours',
  enable_booking: 1,
  category_id: '6',
  location_id: '',
  payment_category: '7',
  restrict_booking_opts: 'payment_only',
  restrict_booking_package_ids: ['8'],
  restrict_booking_membership_ids: [],
};

describe('template form', () => {
  // The 150 seconds are 2.5 minutes and are saved as 2. Switching the policy off saves 0 although
  // the form still holds 12. With no stored restriction, the checked package 9 is taken from the
  // choices.
  it.each<[string, stored: object, changes: Partial<TemplateForm>, expected: object]>([
    ['only a new name', {}, { name: 'Boot camp' }, { name: 'Boot camp' }],
    ['unlimited spots', { max_number: -1 }, {}, { max_number_unlim: 1, max_number: null }],
    ["a duration that isn't in whole minutes", { duration: 150 }, {}, { duration_m: 2 }],
    [
      'its cancellation policy switched off',
      {},
      { enable_cancellation_policy: false },
      { cancellation_policy: 0 },
    ],
    ['no cancellation policy', { cancellation_policy: 0 }, {}, { cancellation_policy: 0 }],
    [
      'restrictions from the list of choices',
      { restriction: undefined, packages: undefined },
      { enable_booking: false },
      {
        enable_booking: 0,
        restrict_booking_opts: 'package_membership',
        restrict_booking_package_ids: ['9'],
      },
    ],
  ])('saves a class with %s', (_, stored, changes, expected) => {
    const template = new ClassTemplateModel({ ...storedClass, ...stored });
    expect(saved(template, changes)).toEqual({ ...savedClass, ...expected });
  });

  // The first column lists the names of the missing fields, joined by commas, and is empty if
  // nothing is missing. A limit of -1 counts as filled in because it means unlimited, and a
  // session needs neither a limit nor a cancellation policy.
  it.each<[string, isClass: boolean, changes: Partial<TemplateForm>]>([
    ['', true, {}],
    ['name', true, { name: ' ' }],
    ['duration', true, { duration: 0 }],
    ['max_number', true, { max_number: null }],
    ['', true, { max_number: -1 }],
    ['cancellation_policy', true, { cancellation_policy: null }],
    ['', true, { cancellation_policy: null, enable_cancellation_policy: false }],
    ['', false, { max_number: null, cancellation_policy: null }],
    ['category_id', true, { category_id: 'gone' }],
    ['location_id', true, { location_id: '' }],
  ])('requires "%s" if isClass is %s, with %j', (expected, isClass, changes) => {
    // The stored class has no location, so without this one the class rows would report
    // location_id too. The changes come after it so that the last row can empty it again.
    const form = { ...toForm(new ClassTemplateModel(storedClass), first), location_id: '4', ...changes };
    const errors = missing(form, isClass, [{ id: '6' }], [{ id: '4' }]);
    const names = Object.entries(errors).flatMap(([name, isMissing]) => (isMissing ? [name] : []));
    expect(names.join()).toBe(expected);
  });

  // An empty list and a list containing an empty id both make the choice optional, so the chosen
  // value isn't looked up at all.
  it.each([
    ['there are none yet', []],
    ['"none" is an option', [{ id: '' }, { id: '3' }]],
  ])('needs no category or location if %s', (_, choices) => {
    const form = toForm(new ClassTemplateModel({ ...storedClass, category_id: '' }), first);
    expect(missing(form, true, choices, choices)).toMatchObject({ category_id: false, location_id: false });
  });

  it("leaves out booking restrictions that couldn't be loaded", () => {
    const names = Object.keys(saved(new ClassTemplateModel(storedClass), {}, null));
    // Looks at the keys themselves, since toEqual would also accept keys that are present but
    // undefined.
    expect(names.filter((name) => name.startsWith('restrict'))).toEqual([]);
  });

  it('saves the price of a session even if packages pay for it', () => {
    // The packages are stored as JSON text here, but as an array in the class above. Both must be
    // saved as an array.
    const template = new SessionTemplateModel({
      id: '5',
      name: 'One to one',
      duration: 2700,
      cost: 65,
      use_package_membership: 1,
      enable_booking: 0,
      trainer_ids: ['2'],
      category_id: '6',
      location_id: '4',
      payment_category_id: null,
      restriction: 'package_membership',
      packages: '["8"]',
      memberships: '[]',
    });
    // The price of 65 is kept next to use_package_membership, and 2700 seconds become 45 minutes.
    // The class fields must be absent, and package 8 shows that the stored restriction wins over
    // the choices.
    expect(saved(template)).toEqual({
      id: '5',
      name: 'One to one',
      duration_m: 45,
      rate: 65,
      use_package_membership: 1,
      enable_booking: 0,
      assigned_trainers: ['2'],
      category_id: '6',
      location_id: '4',
      payment_category: '',
      restrict_booking_opts: 'package_membership',
      restrict_booking_package_ids: ['8'],
      restrict_booking_membership_ids: [],
    });
  });

  it('starts a new template with the first category and location, open for booking', () => {
    // A model without an id counts as new, which is what makes toForm use the first choices.
    const form = toForm(new ClassTemplateModel(), first);
    expect(form).toMatchObject({ ...first, id: null, duration: null, rate: null, enable_booking: true });
    expect(form).toMatchObject({ max_number: null, cancellation_policy_type: 'hours', trainer_ids: [] });
  });
});
