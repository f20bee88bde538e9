import type { Context } from '../core/context.ts';
import { flag } from '../core/values.ts';

/** What a sign-up form can ask for beside name, e-mail and password. The keys are fields of the client. */
export const SIGN_UP_FIELDS = new Map<string, { readonly name: string; readonly type?: string }>(
  Object.entries({
    phone1: { name: 'Phone', type: 'tel' },
    gender: { name: 'Gender' },
    birthday: { name: 'Birthday' },
    address: { name: 'Address' },
    city: { name: 'City' },
    state: { name: 'State' },
    zip: { name: 'Zip/postal code' },
    emergency_contact: { name: 'Emergency contact' },
    occupation: { name: 'Occupation' },
    goals: { name: 'Goals' },
    injuries: { name: 'Injuries' },
    medical_conditions: { name: 'Medical conditions' },
  }),
);

/** By the keys of those that the business asks for: whether they must be filled in. */
export const signUpFields = (context: Context): Readonly<Record<string, 0 | 1>> =>
  context.setting('sign_up_fields', { fields: { phone1: flag(1) } }).fields;
