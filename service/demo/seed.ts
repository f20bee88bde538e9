import type { Service } from '../core/context.ts';
import type { Client, Trainer } from '../core/people.ts';
import { hashPassword } from '../core/passwords.ts';

export function seedDemo(service: Service): void {
  const { accounts } = service;
  const business = accounts.businesses.add({
    business_name: 'Northlane Strength',
    webaddr: 'northlane',
    address: '14 Harbour Lane',
    city: 'Fremantle',
    state: 'Western Australia',
    zip: '6160',
    country_id: '36',
    currency: 'AUD',
    phone: '+61 8 5550 0142',
    timezone: 'Australia/Perth',
    date_format: 'DD/MM/YYYY',
    measurement: 'Metric',
    photo: null,
    payment_gateway: null,
    sms_credits: 120,
  });
  const trainer = {
    first_name: 'Sofia',
    last_name: 'Marlowe',
    photo: null,
    avatar_color: '#7956ec',
    is_owner: 1,
    is_deactivated: 0,
    email: 'owner@example.com',
    mobile: '',
    address: '',
    notes: '',
    birthday: null,
    enrollment_date: null,
    rate: null,
    is_percent_rate: 0,
    login_enabled: 1,
    activation_date: null,
    sent_activation_email_date: null,
    permissions: [],
  } satisfies Trainer;
  const hash = hashPassword('korvanta-demo');
  const trainers = accounts.trainers(business.id);
  accounts.setPasswordHash(trainers.add(trainer).id, hash);
  accounts.setPasswordHash(
    trainers.add({
      ...trainer,
      is_owner: 0,
      first_name: 'Theo',
      last_name: 'Lindqvist',
      email: 'staff@example.com',
      permissions: ['CALENDAR_OWN_EDIT', 'CLIENTS', 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO'],
    }).id,
    hash,
  );
  const client = accounts.clients(business.id).add({
    first: 'Hannah',
    last: 'Whitlock',
    email: 'client@example.com',
    is_not_suspended_account: 1,
    status: 'active',
    phone1: '',
    phone2: '',
    photo_filename_webpath: null,
    color: '#2fb9f8',
    parent_family_account_id: null,
  } as unknown as Client);
  accounts.setPasswordHash(client.id, hash);
}
