import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';

const COLORS = [
  '#7956EC',
  '#2FB9F8',
  '#33B679',
  '#EAC94C',
  '#FF8E64',
  '#E67C73',
  '#3F51B5',
  '#8E24AA',
  '#0B8043',
];

/** What the business knows of a client besides the name: not for every staff member to read. */
export const NOTHING_KNOWN = {
  important_notes: '',
  emergency_contact: '',
  occupation: '',
  address: '',
  city: '',
  state: '',
  zip: '',
  billing_address: '',
  billing_city: '',
  billing_state: '',
  billing_zip: '',
  goals: '',
  injuries: '',
  medical_conditions: '',
  plan: '',
  nutrition: '',
} as const;

export const addClient = (context: Context, values: Partial<Client>): Stored<Client> =>
  context.clients.add({
    ...NOTHING_KNOWN,
    first: '',
    last: '',
    email: '',
    phone1: '',
    phone2: '',
    status: 'active',
    trainer_id: null,
    parent_family_account_id: null,
    family_member_relationship: '',
    created_date: dayOf(context.now),
    photo_filename_webpath: null,
    // Neighbours in a list differ by it.
    color: COLORS[context.clients.size % COLORS.length] ?? '',
    gender: 'Not known',
    birthday_day: null,
    birthday_month: null,
    birthday_year: null,
    client_business_name: '',
    business_name_receipt_enabled: 0,
    default_session_cost: null,
    use_billing_address: 0,
    custom_values: {},
    force_clientpay_type: null,
    is_not_suspended_account: 0,
    sent_activation_email_date: null,
    is_sso_client: 0,
    ...values,
  });
