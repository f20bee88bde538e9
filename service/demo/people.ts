/*
 * Creates trainers and clients, with details derived from running numbers. addTrainers has to run
 * before addClients, which asks trainersOf for the ids to assign; without the extra trainers,
 * their clients would fall to the owner. Inside addClients, the local add fills a record from the
 * number of clients already stored and lets the given values override it. Adding or moving a
 * client therefore changes the dates, phone numbers and other details of those that follow.
 */
import { getDate, getMonth, setYear, subDays } from 'date-fns';
import { PaymentGatewayConstants } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants as Right } from '../../src/app/core/constants/trainer.constants.ts';
import { LIMITS, RIGHTS, DEFAULT_RIGHTS } from '../../src/app/settings/trainer-management/rights.ts';
import { clientFields } from '../clients/client-record.ts';
import { addClient } from '../clients/new-client.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { NEW_TRAINER } from '../core/people.ts';
import type { Client, ClientStatus, Trainer } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { startOn } from '../people/trainers.ts';
import { face } from './pictures.ts';

/**
 * RIGHTS is a list of groups, hence the flattening. Keys in LIMITS are left out, so this isn't the
 * full list of keys.
 */
const EVERY_RIGHT = RIGHTS.flat()
  .map(({ key }) => key)
  .filter((key) => !LIMITS.includes(key));

const OWN_CLIENTS_ONLY = [
  ...DEFAULT_RIGHTS,
  Right.CLIENTS_PERMISSION,
  Right.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
];

export type DemoTrainer = 'owner' | 'all' | 'few' | 'none';

/** The trainers by their rights. The owner replaces any who are missing. */
export function trainersOf(context: Context): Readonly<Record<DemoTrainer, string>> {
  // Roles go by position among the trainers who aren't deactivated, so a trainer inserted in
  // between would shift them. With only two such trainers, few and none get the owner's id.
  const [owner = '', all = owner, few = owner, none = owner] = context.trainers
    .where(({ is_deactivated }) => !is_deactivated)
    .map(({ id }) => id);
  return { owner, all, few, none };
}

/** The active clients, in the order in which they joined. */
export const activeClients = (context: Context): readonly Stored<Client>[] =>
  context.clients.where(({ status }) => status === 'active');

/** Adds a trainer with every right, one with a few rights, one without a login, and one who has left. */
export function addTrainers(context: Context): void {
  const start = (daysAgo: number) => startOn(dayOf(subDays(context.now, daysAgo)));
  const active = { login_enabled: 1, activation_date: timeOf(subDays(context.now, 200)) } as const;
  const add = (values: Partial<Trainer>) => context.trainers.add({ ...NEW_TRAINER, ...values });
  // This call and the next two follow the order that trainersOf expects after the owner: all, few,
  // none.
  add({
    ...active,
    first_name: 'Marcus',
    last_name: 'Bell',
    email: 'manager@example.com',
    mobile: '0491 570 156',
    photo: face(context.service, 2),
    avatar_color: '#2FB9F8',
    enrollment_date: start(720),
    rate: 45,
    permissions: EVERY_RIGHT,
  });
  add({
    ...active,
    first_name: 'Jess',
    last_name: 'Tran',
    email: 'staff@example.com',
    mobile: '0491 570 157',
    avatar_color: '#EAC94C',
    enrollment_date: start(210),
    rate: 60,
    is_percent_rate: 1,
    permissions: OWN_CLIENTS_ONLY,
  });
  // Leaves out the login fields, so NEW_TRAINER decides them.
  add({
    first_name: 'Dev',
    last_name: 'Acharya',
    mobile: '0491 570 158',
    avatar_color: '#33B679',
    enrollment_date: start(40),
    notes: 'Covers the early classes on Wednesdays.',
    permissions: DEFAULT_RIGHTS,
  });
  // Deactivated, so trainersOf passes over this one and no role moves.
  add({
    first_name: 'Olive',
    last_name: 'Hartmann',
    email: 'olive.hartmann@example.com',
    avatar_color: '#8E24AA',
    enrollment_date: start(900),
    is_deactivated: 1,
  });
}

/** Name, trainer, and the number of the photo. */
type Row = readonly [first: string, last: string, trainer?: DemoTrainer, photo?: number];

/**
 * Nutrition plans and unusual payments pick active clients by position, so a row inserted in the
 * middle would move them to other people. A row without a trainer or photo number gets null for
 * it.
 */
const ACTIVE: readonly Row[] = [
  ['Aaliyah', 'Brooks', 'owner', 3],
  ['Alexandrina', 'Montgomery-Featherstonehaugh', 'owner'],
  ['Ben', 'Carter', 'all'],
  ['Kenji', 'Watanabe', 'all', 5],
  ['Noor', 'Haddad', 'owner', 10],
  ['Priya', 'Raman', 'few', 7],
  ['Walter', 'Pemberton', 'owner', 6],
  ['Emma', 'Sorensen', 'all', 8],
  ['Carlos', 'Mendes', 'all', 9],
  ['Margaret', 'Ellison', 'owner', 11],
  ['Tomas', 'Rivera', 'few', 12],
  ['Kwame', 'Boateng', 'all', 13],
  ['Mei', 'Tanaka', 'owner', 14],
  ['Rory', 'McAllister', 'few', 15],
  ['Harpreet', 'Gill', 'all', 16],
  ['Abigail', 'Thornton'],
  ['Callum', 'Fraser', 'all'],
  ['Charlotte', 'Nguyen', 'owner'],
  ['Dominic', 'Rossi', 'few'],
  ['Elena', 'Petrakis', 'owner'],
  ['Fiona', "O'Sullivan", 'owner'],
  ['Freya', 'Lindholm', 'few'],
  ['George', 'Whitfield', 'all'],
  ['Imogen', 'Clarke', 'owner'],
  ['Isaac', 'Adeyemi', 'all'],
  ['Jasmine', 'Patel', 'few'],
  ['Leo', 'Marchetti', 'all'],
  ['Madison', ''],
  ['Nathaniel', 'Cole', 'owner'],
  ['Olivia', 'Bennett', 'few'],
  ['Ravi', 'Shankar', 'all'],
  ['Sienna', 'Walsh', 'owner'],
  ['Thandiwe', 'Mokoena', 'owner'],
  ['Yusuf', 'Demir', 'all'],
  ['Zara', 'Hussain', 'few'],
];
const LEADS: readonly Row[] = [
  ['Amelia', 'Frost'],
  ['Hugo', 'Laurent', 'all'],
  ['Ingrid', 'Nilsen'],
  ['Patrick', 'Doyle', 'few'],
  ['Ruby', 'Chen'],
];
const INACTIVE: readonly Row[] = [
  ['Beatrice', 'Holloway', 'owner'],
  ['Dean', 'Kowalski', 'all'],
  ['Gemma', 'Ashworth'],
  ['Viktor', 'Novak', 'few'],
];

/**
 * This list and those below are read by remainder and wrap around at their own lengths, so the
 * combinations vary. Empty entries leave a field blank for some clients.
 */
const OCCUPATIONS = [
  'Teacher',
  'Nurse',
  'Architect',
  'Electrician',
  'Accountant',
  'Chef',
  'Software developer',
  '',
];
const GOALS = [
  'Run ten kilometres without stopping by spring.',
  'First unassisted pull-up.',
  'Stronger back, less pain at the desk.',
  'Lose eight kilos and keep them off.',
  '',
];
const FOUND_BY = ['A friend', 'Walked past', 'Instagram', ''];
const SHIRTS = ['M', 'L', 'S', 'XL', 'M', ''];
const STREETS = ['Banksia Street', 'Marine Terrace', 'Ellen Street', 'Wray Avenue', 'Solomon Street'];

/** Returns the client with a login of her own and the most complete record. */
export function addClients(context: Context): Stored<Client> {
  const trainers = trainersOf(context);
  const field = (key: string, label: string) => clientFields(context).add({ key, label }).id;
  const [foundBy, shirt] = [field('1', 'How did you find us?'), field('2', 'T-shirt size')];
  const add = (values: Partial<Client>) => {
    // Read before the client is added, so the first one in an empty store has index 0. Family
    // members count too.
    const index = context.clients.size;
    // Indexes 2, 5, 8 and so on get only the basics. In an empty store the third client added
    // below has index 2, which keeps a generated birth year away from the one whose year isn't
    // known.
    const isRegular = index % 3 !== 2;
    // Goes back 23 days per index and sets a year from 1962 to 1997 in steps of seven: index 3
    // gives the day 69 days ago, in 1983.
    const birthday = setYear(subDays(context.now, index * 23), 1962 + ((index * 7) % 42));
    const { first = '', last = '', status } = values;
    // Clients must have joined before the first event in the calendar.
    const daysHere = status === 'lead' ? index % 9 : 70 + index * 17;
    // Unless a lead, index 10 joined 240 days ago, and the numbers 1370 and 230 supply the digits
    // "1" and "230" of the phone number. The email drops whatever isn't a letter from a to z or a
    // dot, and has no dot if there is no last name. The given values come last, so an empty email
    // from the caller replaces the generated one.
    return addClient(context, {
      created_date: dayOf(subDays(context.now, daysHere)),
      email: `${first}${last && '.'}${last}`.toLowerCase().replace(/[^a-z.]/g, '') + '@example.com',
      phone1: `0491 57${String(1000 + index * 37).slice(-4, -3)} ${String(100 + index * 13).slice(-3)}`,
      ...(isRegular && {
        birthday_day: String(getDate(birthday)).padStart(2, '0'),
        birthday_month: String(getMonth(birthday) + 1).padStart(2, '0'),
        birthday_year: String(birthday.getFullYear()),
        address: `${3 + index * 2} ${STREETS[index % STREETS.length] ?? ''}`,
        city: 'Fremantle',
        state: 'Western Australia',
        zip: '6160',
        occupation: OCCUPATIONS[index % OCCUPATIONS.length] ?? '',
        goals: GOALS[index % GOALS.length] ?? '',
        custom_values: {
          [foundBy]: FOUND_BY[index % FOUND_BY.length] ?? '',
          [shirt]: SHIRTS[index % SHIRTS.length] ?? '',
        },
      }),
      ...values,
    });
  };
  const addAll = (rows: readonly Row[], status: ClientStatus) => {
    // The index is the row in the table here, not the number that add works with. Active rows 0 to
    // 3 cover the four combinations of Stripe or not and suspended or not, and the pattern
    // repeats.
    for (const [index, [first, last, trainer, photo]] of rows.entries())
      add({
        first,
        last,
        status,
        trainer_id: trainer ? trainers[trainer] : null,
        photo_filename_webpath: face(context.service, photo),
        force_clientpay_type: status === 'active' && index % 4 < 2 ? PaymentGatewayConstants.STRIPE : null,
        is_not_suspended_account: status === 'active' && index % 2 === 0 ? 1 : 0,
      });
  };

  const hannah = add({
    first: 'Hannah',
    last: 'Lindqvist',
    email: 'client@example.com',
    gender: 'Female',
    trainer_id: trainers.owner,
    photo_filename_webpath: face(context.service, 4),
    is_not_suspended_account: 1,
    injuries: 'Left knee, meniscus surgery two years ago.',
    important_notes: 'No deep lunges. Prefers mornings.',
    emergency_contact: 'Erik Lindqvist, 0491 570 110',
    client_business_name: 'Lindqvist Ceramics',
    business_name_receipt_enabled: 1,
    use_billing_address: 1,
    billing_address: 'Studio 4, 18 High Street',
    billing_city: 'Fremantle',
    billing_state: 'Western Australia',
    billing_zip: '6160',
    force_clientpay_type: PaymentGatewayConstants.STRIPE,
  });
  const daniel = add({
    first: 'Daniel',
    last: 'Okafor',
    email: 'family@example.com',
    gender: 'Male',
    trainer_id: trainers.owner,
    is_not_suspended_account: 1,
    force_clientpay_type: PaymentGatewayConstants.STRIPE,
  });
  // Invited, but has no password yet. Her year of birth isn't known.
  const lucia = add({
    first: 'Lucia',
    last: 'Ferreira',
    gender: 'Female',
    trainer_id: trainers.all,
    birthday_day: '29',
    birthday_month: '02',
    is_not_suspended_account: 1,
    sent_activation_email_date: timeOf(subDays(context.now, 5)),
  });
  // The heads must be stored already, because the members need their ids.
  const members = [
    [daniel, 'Grace', 'Okafor', 'Wife'],
    [daniel, 'Samuel', 'Okafor', 'Son'],
    [lucia, 'Mateus', 'Ferreira', 'Son'],
  ] as const;
  for (const [head, first, last, family_member_relationship] of members)
    add({
      first,
      last,
      family_member_relationship,
      email: '',
      phone1: '',
      trainer_id: head.trainer_id,
      parent_family_account_id: head.id,
      is_not_suspended_account: 1,
    });
  // Six clients precede the tables, so in an empty store the 35 active rows have indexes 6 to 40
  // and the leads 41 to 45. The leads thus joined 5, 6, 7, 8 and 0 days ago, and the first
  // inactive client, with index 46, joined 852 days ago.
  addAll(ACTIVE, 'active');
  addAll(LEADS, 'lead');
  addAll(INACTIVE, 'inactive');
  return hannah;
}
