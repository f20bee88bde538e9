/*
 * Follows the fields from the server's record to the form and back to the stored keys, also with
 * no added fields and with an empty record that shows the terms.
 */
import { toSignUpFields, toStoredFields } from './sign-up-field';

const FIXED = ['firstname', 'lastname', 'email', 'password'].flatMap((key) => [key, `${key}_mandatory`]);
const default_fields = { phone1: { name: 'Phone' }, city: { name: 'City' }, zip: { name: 'Zip' } };
/**
 * City isn't added, so it's offered by name but stores no key.
 */
const added_fields = { phone1: { value: 1, mandatory: 1 }, zip: { value: 1, mandatory: 0 } };

it('saves the sign-up fields as loaded, with the terms only if shown', () => {
  const fields = toSignUpFields({ default_fields, added_fields }, false);
  expect(fields.map(({ name }) => name).slice(4)).toEqual(['Phone', 'City', 'Zip']);
  expect(toStoredFields(fields)).toEqual([...FIXED, 'phone1', 'phone1_mandatory', 'zip']);
  expect(toStoredFields(toSignUpFields({ default_fields, added_fields: [] }, false))).toEqual(FIXED);
  expect(toStoredFields(toSignUpFields({}, true))).toEqual([...FIXED, 'tc', 'tc_mandatory']);
});
