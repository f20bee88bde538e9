import type { Client } from '../core/people.ts';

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

/** The `count` decides the colour of the initials, so that neighbours in a list differ. */
export function newClient(today: string, count: number): Client {
  return {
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
    created_date: today,
    photo_filename_webpath: null,
    color: COLORS[count % COLORS.length] ?? '',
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
  };
}
