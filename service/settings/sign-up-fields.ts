import type { Context } from '../core/context.ts';
import { flag } from '../core/values.ts';

/**
 * The optional fields of the sign-up form, besides name, email and password. The keys are fields of the
 * client.
 */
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

/** The fields that the business asks for, and whether each is required. */
export const signUpFields = (context: Context): Readonly<Record<string, 0 | 1>> =>
  context.setting('sign_up_fields', { fields: { phone1: flag(1) } }).fields;
