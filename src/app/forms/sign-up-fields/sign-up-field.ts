import type { ServerRecord } from '@core/data/reply';
import { toBoolean } from '@core/records/base-model-helpers';

/** A field of the clients' sign-up form. */
export interface SignUpField {
  readonly key: string;
  readonly name: string;
  /** The field is on the form. */
  readonly value: boolean;
  readonly mandatory: boolean;
  /** The business can't remove the field. */
  readonly disabled: boolean;
  /** The checkbox for the terms and conditions. */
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

/** All fields in display order: the fixed ones, the optional ones, and the terms if the business shows them. */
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

/** The settings by field key, to merge them with changes that others have made. */
export const choicesIn = (fields: readonly SignUpField[]) => ({
  chosen: Object.fromEntries(fields.map(({ key, value, mandatory }) => [key, { value, mandatory }])),
});

/** The stored format: the key of each field on the form, plus "{key}_mandatory" if it's required. */
export const toStoredFields = (fields: readonly SignUpField[]): readonly string[] =>
  fields.flatMap(({ key, value, mandatory }) => [
    ...(value ? [key] : []),
    ...(mandatory ? [`${key}_mandatory`] : []),
  ]);
