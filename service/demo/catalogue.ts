import { subDays } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { clientProducts, products } from '../catalogue/product-record.ts';
import { promoCodes, serviceCategories } from '../catalogue/sold.ts';
import { classTemplates, sessionTemplates } from '../catalogue/templates.ts';
import type { ClassTemplate, SessionTemplate } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { charges, newPayment, payments } from '../finances/ledger.ts';
import { clientMemberships, clientPackages, memberships, packages } from '../packages/records.ts';
import { eventCategories, eventLocations, paymentCategories } from '../settings/lists.ts';
import { picture } from './pictures.ts';

export interface DemoCatalogue {
  readonly classes: readonly Stored<ClassTemplate>[];
  readonly sessions: readonly Stored<SessionTemplate>[];
}

export function addCatalogue(context: Context, clients: readonly Stored<Client>[]): DemoCatalogue {
  const payment = Object.fromEntries(
    ['Personal training', 'Classes', 'Shop'].map((name) => [
      name,
      paymentCategories(context).add({ name }).id,
    ]),
  );
  addProducts(context, clients, payment['Shop'] ?? '');
  addSubscriptions(context, clients, payment['Classes'] ?? '');
  return addTemplates(context, payment['Personal training'] ?? '', payment['Classes'] ?? '');
}

function addProducts(
  context: Context,
  clients: readonly Stored<Client>[],
  payment_category_id: string,
): void {
  const [gear = '', nutrition = ''] = ['Training gear', 'Nutrition'].map(
    (name, place) => serviceCategories(context).add({ service: 'product', name, order: place + 1 }).id,
  );
  const [welcome = ''] = [
    { subscription_type: 'product', promocode: 'WELCOME10', discount: 10 },
    { subscription_type: 'product', promocode: 'SUMMER25', discount: 25 },
    { subscription_type: 'package', promocode: 'FIRST20', discount: 20 },
    { subscription_type: 'membership', promocode: 'FRIENDS', discount: 15 },
  ].map((code) => promoCodes(context).add(code).id);

  const rows = [
    ['Steel-ball shaker, 700 ml', 24.5, 'shaker', gear, 14, 1],
    ['Recovery protein, vanilla, 1.2 kg', 58, 'protein', nutrition, 9, 1],
    ['Resistance band set', 32, 'bands', gear, 6, 0],
    ['Training mat, 6 mm', 45, 'mat', gear, 21, 1],
    ['Foam roller', 38.9, 'roller', gear, 4, 1],
    ['Insulated bottle, 1 l', 36, 'bottle', gear, 3, 1],
    ['Lifting gloves', 29, 'gloves', gear, 0, 0],
    ['Northlane T-shirt', 35, 'shirt', '', 11, 1],
    ['Gym towel', 18, 'towel', '', 2, 1],
    ['Nutrition consultation', 120, '', nutrition, 3, 0],
    ['Credit top-up', 100, '', '', 0, 0],
  ] as const;
  rows.forEach(([name, product_price, photo, service_category_id, holders, allow_purchase], place) => {
    const product = products(context).add({
      name,
      description: place === 0 ? 'Keeps powder moving. Dishwasher safe.' : '',
      photo: photo ? picture(context.service, photo) : null,
      product_price,
      allow_purchase,
      increase_client_balance: name === 'Credit top-up' ? 1 : 0,
      discounts_ids: allow_purchase && service_category_id ? [welcome] : [],
      allow_limit_discount: 0,
      service_category_id,
      payment_category_id,
      order: place + 1,
    });
    for (const [number, client] of clients.slice(0, holders).entries()) {
      const assigned = timeOf(subDays(context.now, 3 + number * 6));
      const row = {
        client_id: client.id,
        date: assigned,
        amount: product_price,
        category_id: payment_category_id,
      };
      const charge = charges(context).add({ ...row, description: name });
      if ((number + place) % 5) payments(context).add(newPayment({ ...row, notes: name }));
      clientProducts(context).add({
        client_id: client.id,
        product_id: product.id,
        name,
        description: product.description,
        product_price,
        assigned,
        charge_id: charge.id,
      });
    }
  });
}

function addSubscriptions(
  context: Context,
  clients: readonly Stored<Client>[],
  payment_category_id: string,
): void {
  const category = (service: string, name: string) =>
    serviceCategories(context).add({ service, name, order: 1 }).id;
  const shared = {
    payment_category_id,
    allow_purchase: 1,
    discounts_ids: [],
    allow_limit_discount: 0,
  } as const;
  const personal = category('package', 'Personal training');
  const holders = [...clients].reverse();

  const packageRows = [
    ['10 personal sessions', 600, 10, 0, personal],
    ['5 personal sessions', 325, 5, 0, personal],
    ['20 class pass', 290, 0, 20, ''],
    ['Intro month', 99, 1, 8, ''],
  ] as const;
  packageRows.forEach(([name, total_cost, count_sessions, count_classes, service_category_id], place) => {
    const sold = packages(context).add({
      ...shared,
      name,
      service_category_id,
      package_description: '',
      total_cost,
      package_term_period: RepeatTypes.MONTHLY_NUM_TYPE,
      package_term_count: place === 3 ? 1 : 6,
      count_sessions,
      count_classes,
      order: place + 1,
    });
    for (const [number, client] of holders.slice(place * 4, place * 4 + 4).entries()) {
      clientPackages(context).add({
        client_id: client.id,
        package_id: sold.id,
        package_name: name,
        package_description: '',
        type: number === 3 ? 'paused' : 'active',
        owing: total_cost,
        count_sessions,
        count_classes,
        count_sessions_leave: Math.max(0, count_sessions - number * 2),
        count_classes_leave: Math.max(0, count_classes - number * 3),
        date_added: timeOf(subDays(context.now, 12 + number * 9)),
        expiry_date: number === 2 ? null : dayOf(subDays(context.now, -90 + number * 9)),
        renew: number === 1 ? 1 : 0,
        renew_make_payment: 0,
      });
    }
  });

  const membershipRows = [
    ['Gold', 39, -1, 2],
    ['Silver', 24, 8, 0],
    ['Off-peak', 17.5, 4, 0],
  ] as const;
  membershipRows.forEach(([name, payment_amount, count_classes, count_sessions], place) => {
    const isRollover = place !== 1;
    const sold = memberships(context).add({
      ...shared,
      name,
      service_category_id: '',
      membership_description: '',
      payment_amount,
      term_period: RepeatTypes.WEEKLY_NUM_TYPE,
      term_count: isRollover ? 0 : 26,
      unlimited_membership: isRollover ? 1 : 0,
      minimal_term: null,
      count_sessions,
      count_classes,
      count_sessions_period: RepeatTypes.MONTHLY_NUM_TYPE,
      count_classes_period: RepeatTypes.MONTHLY_NUM_TYPE,
      allow_once_off_purchase: 0,
      order: place + 1,
    });
    for (const [number, client] of clients.slice(place * 5, place * 5 + 5).entries()) {
      const start = subDays(context.now, 30 + number * 21);
      clientMemberships(context).add({
        client_id: client.id,
        membership_id: sold.id,
        membership_name: name,
        type: number === 4 ? 'paused' : 'active',
        owing: payment_amount,
        payment_amount,
        count_sessions,
        count_classes,
        count_sessions_leave: count_sessions,
        count_classes_leave: count_classes === -1 ? -1 : Math.max(0, count_classes - number),
        date_added: timeOf(start),
        start_date: dayOf(start),
        end_date: isRollover ? null : dayOf(subDays(start, -26 * 7)),
        term_count: sold.term_count,
        term_period: sold.term_period,
        unlimited_membership: sold.unlimited_membership,
      });
    }
  });
}

function addTemplates(context: Context, sessionPayment: string, classPayment: string): DemoCatalogue {
  const [hall = '', studio1 = '', studio2 = '', park = ''] = [
    'Main hall',
    'Studio 1',
    'Studio 2',
    'Riverside Park, north gate',
  ].map((name) => eventLocations(context).add({ name }).id);
  const category = (name: string, is_class: 0 | 1, color: string, color_text: string) =>
    eventCategories(context).add({ name, is_class, color, color_text }).id;
  const personal = category('Personal training', 0, '#7956EC', '#F1EEFD');
  const assessment = category('Assessment', 0, '#FF8E64', '#FCF9ED');
  const strength = category('Strength', 1, '#36A000', '#EAF5E5');
  const mobility = category('Mobility', 1, '#2FB9F8', '#EAF8FE');

  const shared = {
    enable_booking: 1,
    restrict_booking_opts: 'none',
    restrict_booking_package_ids: [],
    restrict_booking_membership_ids: [],
  } as const;
  const classRows = [
    ['Strength Foundations', 60, 18, 12, strength, hall],
    ['Early Bird Conditioning', 45, 18, 12, strength, hall],
    ['Mobility Flow', 45, 15, 16, mobility, studio1],
    ['Saturday Bootcamp', 60, 12, -1, strength, park],
  ] as const;
  const sessionRows = [
    ['Personal training, 60 minutes', 60, 85, personal, studio2],
    ['Personal training, 45 minutes', 45, 65, personal, studio2],
    ['First assessment', 30, 0, assessment, studio1],
  ] as const;
  return {
    classes: classRows.map(([name, minutes, rate, max_number, category_id, location_id]) =>
      classTemplates(context).add({
        ...shared,
        name,
        description: '',
        duration: minutes * 60,
        rate,
        max_number,
        category_id,
        location_id,
        payment_category_id: classPayment,
        cancellation_policy: 12,
        cancellation_policy_type: 'hours',
      }),
    ),
    sessions: sessionRows.map(([name, minutes, cost, category_id, location_id]) =>
      sessionTemplates(context).add({
        ...shared,
        name,
        duration: minutes * 60,
        cost,
        category_id,
        location_id,
        payment_category_id: sessionPayment,
        use_package_membership: 0,
        trainer_ids: [],
      }),
    ),
  };
}
