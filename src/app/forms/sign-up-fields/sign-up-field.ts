import type { ServerRecord } from '@core/data/reply';
import { toBoolean } from '@core/records/base-model-helpers';

/** A field of the form with which clients create their account. */
export interface SignUpField {
  readonly key: string;
  readonly name: string;
  /** The field is on the form. */
  readonly value: boolean;
  readonly mandatory: boolean;
  /** Nobody can take it away. */
  readonly disabled: boolean;
  /** The terms and conditions, which are no field to type in. */
  readonly isTc?: boolean;
}

const fixed = (key: string, name: string): SignUpField => ({
  key,
  name,
  value: true,
  mandatory: true,
  disabled: true,
});

export const FIXED_FIELDS: readonly SignUpField[] = [
  fixed('firstname', 'First name'),
  fixed('lastname', 'Last name'),
  fixed('email', 'Email'),
  fixed('password', 'Password'),
];

type Fields = Readonly<Record<string, ServerRecord | undefined>>;

/** All fields in their order: those that nobody can do without, the business's own choice, and the terms if it shows any. */
export function toSignUpFields(
  { default_fields, added_fields }: ServerRecord,
  hasTerms: boolean,
): readonly SignUpField[] {
  const added = new Map(Object.entries((added_fields ?? {}) as Fields));
  const offered = Object.entries((default_fields ?? {}) as Fields).map(([key, field]) => ({
    key,
    name: String(field?.['name'] ?? key),
    value: toBoolean(added.get(key)?.['value']),
    mandatory: toBoolean(added.get(key)?.['mandatory']),
    disabled: toBoolean(field?.['disabled']),
  }));
  const terms = { ...fixed('tc', 'I accept the Terms & Conditions'), isTc: true };
  return [...FIXED_FIELDS, ...offered, ...(hasTerms ? [terms] : [])];
}

/** What was chosen of each field, by its key: others may change some of them too. */
export const choicesIn = (fields: readonly SignUpField[]) => ({
  chosen: Object.fromEntries(fields.map(({ key, value, mandatory }) => [key, { value, mandatory }])),
});

/** As they are stored: the key of each field on the form, and once more marked when it must be filled in. */
export const toStoredFields = (fields: readonly SignUpField[]): readonly string[] =>
  fields.flatMap(({ key, value, mandatory }) => [
    ...(value ? [key] : []),
    ...(mandatory ? [`${key}_mandatory`] : []),
  ]);
