import { UserConstants } from '../../src/app/core/constants/user.constants.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import { machineZone } from './dates.ts';
import type { Collection, Stored } from './store.ts';
import { flag } from './values.ts';

/** The initial values of businesses, trainers and clients. Their types follow from these. */

export const NEW_BUSINESS = {
  business_name: '',
  /** Name of the client area, the first part of its web address. */
  webaddr: '',
  address: '',
  city: '',
  state: null as string | null,
  zip: '',
  country_id: UserConstants.AUSTRALIA_CODE,
  currency: 'AUD',
  phone: '',
  phone_code: UserConstants.AUSTRALIA_PHONE_CODE,
  timezone: machineZone,
  date_format: 'DD/MM/YYYY',
  /** Index in the list of measurement systems. */
  measurement: '0',
  photo: null as string | null,
  payment_gateway: null as string | null,
  sms_credits: 0,
  /** Ids of all locations of a business that has several, including this one. */
  locations: [] as readonly string[],
};

export type Business = Readonly<typeof NEW_BUSINESS>;

export const NEW_TRAINER = {
  first_name: '',
  last_name: '',
  photo: null as string | null,
  avatar_color: '#7956EC',
  is_owner: flag(0),
  is_deactivated: flag(0),
  email: '',
  mobile: '',
  address: '',
  notes: '',
  birthday: null as string | null,
  /** Seconds since 1970. */
  enrollment_date: null as number | null,
  rate: null as number | null,
  is_percent_rate: flag(0),
  login_enabled: flag(0),
  activation_date: null as string | null,
  sent_activation_email_date: null as string | null,
  permissions: [] as readonly string[],
};

export interface Trainer extends Readonly<typeof NEW_TRAINER> {
  /**
   * Only users with all of these rights can change this trainer's login. A right stays here if the manager who removed
   * it didn't have it.
   */
  readonly granted?: readonly string[];
}

/** Personal details, which not all staff can read. */
export const EMPTY_DETAILS = {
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
};

export type ClientStatus = 'active' | 'lead' | 'inactive';

export const NEW_CLIENT = {
  ...EMPTY_DETAILS,
  first: '',
  last: '',
  email: '',
  phone1: '',
  phone2: '',
  status: 'active' as ClientStatus,
  /** Set if the client didn't become inactive with the master account, and so doesn't return with it. */
  left_alone: flag(0),
  trainer_id: null as string | null,
  /** The master account's trainer before it changed to this client's. If it changes back, the client keeps theirs. */
  left_trainer_id: '' as string | null,
  parent_family_account_id: null as string | null,
  family_member_relationship: '',
  created_date: '',
  photo_filename_webpath: null as string | null,
  color: '',
  gender: 'Not known',
  birthday_day: null as string | null,
  birthday_month: null as string | null,
  birthday_year: null as string | null,
  client_business_name: '',
  business_name_receipt_enabled: flag(0),
  default_session_cost: null as number | null,
  use_billing_address: flag(0),
  /** Values of the business's own fields, by field id. */
  custom_values: {} as Readonly<Record<string, string>>,
  force_clientpay_type: null as string | null,
  is_not_suspended_account: flag(0),
  sent_activation_email_date: null as string | null,
  is_sso_client: flag(0),
};

export type Client = Readonly<typeof NEW_CLIENT>;

/**
 * Changes a client. Family members with the same status or trainer as the master account follow its changes, if the
 * user can see them.
 */
export function changeClient(
  clients: Collection<Client>,
  before: Stored<Client>,
  changes: Partial<Client>,
  canSee: (clientId: string) => boolean = () => true,
): Stored<Client> {
  const members = clients.where(
    (member) => member.parent_family_account_id === before.id && canSee(member.id),
  );
  const { status = before.status, trainer_id = before.trainer_id } = changes;
  if (status !== before.status)
    for (const member of members)
      if (member.status === before.status && !member.left_alone) clients.change(member.id, { status });
  if (trainer_id !== before.trainer_id)
    for (const member of members) {
      const isFollowing = member.trainer_id === before.trainer_id && member.left_trainer_id !== trainer_id;
      const left_trainer_id = member.trainer_id === trainer_id ? before.trainer_id : '';
      clients.change(member.id, { left_trainer_id, ...(isFollowing && { trainer_id }) });
    }
  const left_alone = status === before.status ? before.left_alone : flag(status === 'inactive');
  return clients.change(before.id, { ...changes, left_alone });
}

export const fullName = ({ first, last }: Pick<Client, 'first' | 'last'>) => `${first} ${last}`.trim();
export const trainerName = ({ first_name, last_name }: Trainer) => `${first_name} ${last_name}`.trim();

/** As many names as fit into a toast: "Ana, Tom, Mia, Ben, and 2 more" */
export const listNames = (names: readonly string[]): string => firstOf(names, 4).join(', ');
