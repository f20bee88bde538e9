/*
 * Fills the demo's catalogue with products, packages, memberships and templates, together with the
 * categories, locations and promo codes they refer to. `addCatalogue` creates the payment
 * categories first and hands their ids on, since each part stores them in its records. Products
 * are also sold to some active clients on past dates, so clients must exist before this runs. The
 * order of the templates matters outside this code as well, because the demo calendar picks them
 * by position.
 */
import { subDays } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import { products } from '../catalogue/product-record.ts';
import { sellProduct } from '../catalogue/product-sale.ts';
import { UNRESTRICTED } from '../catalogue/restriction.ts';
import { promoCodes, serviceCategories } from '../catalogue/sold.ts';
import { classTemplates, sessionTemplates } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { eventCategories, eventLocations, paymentCategories } from '../settings/lists.ts';
import { payAtDesk } from './payments.ts';
import { activeClients } from './people.ts';
import { picture } from './pictures.ts';

export function addCatalogue(context: Context): void {
  const [sessions = '', classes = '', shop = ''] = ['Personal training', 'Classes', 'Shop'].map(
    (name) => paymentCategories(context).add({ name, is_removed: 0 }).id,
  );
  // Has to come before the subscriptions: it also adds the promo codes for packages and
  // memberships, which `addSubscriptions` looks up.
  addProducts(context, shop);
  addSubscriptions(context, classes);
  addTemplates(context, sessions, classes);
}

function addProducts(context: Context, payment_category_id: string): void {
  const [gear = '', nutrition = ''] = ['Training gear', 'Nutrition'].map(
    (name, index) => serviceCategories(context).add({ service: 'product', name, order: index + 1 }).id,
  );
  // Only the id of the first code is needed here. The codes for packages and memberships are found
  // later by their type.
  const [welcome = ''] = [
    { subscription_type: 'product', promocode: 'WELCOME10', discount: 10 },
    { subscription_type: 'product', promocode: 'SUMMER25', discount: 25 },
    { subscription_type: 'package', promocode: 'FIRST20', discount: 20 },
    { subscription_type: 'membership', promocode: 'FRIENDS', discount: 15 },
  ].map((code) => promoCodes(context).add(code).id);

  // Name, price, picture, service category, number of clients who have bought it, and whether
  // clients can buy it themselves.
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
  rows.forEach(([name, product_price, photo, service_category_id, holders, allow_purchase], index) => {
    // The welcome code applies only to products that clients can buy and that have a service
    // category, so not to the T-shirt or the towel. The credit top-up is recognized by its name,
    // so renaming that row would turn it into an ordinary product.
    const product = products(context).add({
      name,
      description: index === 0 ? 'Mixes without lumps. Dishwasher safe.' : '',
      photo: photo ? picture(context.service, photo) : null,
      product_price,
      allow_purchase,
      increase_client_balance: name === 'Credit top-up' ? 1 : 0,
      discounts_ids: allow_purchase && service_category_id ? [welcome] : [],
      allow_limit_discount: 0,
      service_category_id,
      payment_category_id,
      order: index + 1,
    });
    // Takes the first clients of the list, so those at the top own the most products. Sales lie
    // six days apart: 3, 9, 15 days ago and so on.
    for (const [number, { id: client_id }] of activeClients(context).slice(0, holders).entries()) {
      const assigned = timeOf(subDays(context.now, 3 + number * 6));
      const { charge_id } = sellProduct(context, product, { client_id, assigned });
      // Every fifth sale stays unpaid, so that some clients owe money. For the shaker (index 0)
      // these are clients 0, 5 and 10; adding the index shifts them for the next product.
      if ((number + index) % 5) payAtDesk(context, charge_id);
    }
  });
}

function addSubscriptions(context: Context, payment_category_id: string): void {
  // Finds the codes by type among those that `addProducts` has stored.
  const codesFor = (type: string) =>
    promoCodes(context)
      .where(({ subscription_type }) => subscription_type === type)
      .map(({ id }) => id);
  const shared = { payment_category_id, allow_purchase: 1, allow_limit_discount: 0 } as const;
  const personal = serviceCategories(context).add({
    service: 'package',
    name: 'Personal training',
    order: 1,
  }).id;

  // Name, price, sessions, classes, service category and term in months. The unlimited package has
  // -1 classes.
  const packageRows = [
    ['10 personal sessions', 600, 10, 0, personal, 6],
    ['5 personal sessions', 325, 5, 0, personal, 0],
    ['20-class pass', 290, 0, 20, '', 6],
    ['Intro month', 99, 1, 8, '', 1],
    ['Unlimited summer', 199.95, 0, -1, '', 3],
  ] as const;
  packageRows.forEach(
    ([name, total_cost, count_sessions, count_classes, service_category_id, package_term_count], index) => {
      packages(context).add({
        ...shared,
        name,
        discounts_ids: codesFor('package'),
        service_category_id,
        package_description: '',
        total_cost,
        package_term_period: RepeatTypes.MONTHLY_NUM_TYPE,
        package_term_count,
        count_sessions,
        count_classes,
        order: index + 1,
      });
    },
  );

  const { WEEKLY_NUM_TYPE: weekly, MONTHLY_NUM_TYPE: monthly } = RepeatTypes;
  // Name, amount, period, number of periods, classes and sessions. Classes come before sessions
  // here, the other way round than in `packageRows`: Gold has unlimited classes (-1) and 2
  // sessions.
  const membershipRows = [
    ['Gold', 39, weekly, 0, -1, 2],
    ['Silver', 24, weekly, 26, 8, 0],
    ['Off-peak', 17.5, weekly, 0, 4, 0],
    ['Strength year', 129, monthly, 12, 12, 1],
  ] as const;
  membershipRows.forEach(
    ([name, payment_amount, term_period, term_count, count_classes, count_sessions], index) => {
      // A term of 0 makes a membership unlimited, and only those with a term can be bought once.
      // Sessions and classes are counted by month even if the payment is weekly. Only the monthly
      // membership, Strength year, accumulates them.
      memberships(context).add({
        ...shared,
        name,
        discounts_ids: codesFor('membership'),
        service_category_id: '',
        membership_description: '',
        payment_amount,
        term_period,
        term_count,
        unlimited_membership: term_count ? 0 : 1,
        minimal_term: null,
        count_sessions,
        count_classes,
        count_sessions_period: monthly,
        count_classes_period: monthly,
        allow_once_off_purchase: term_count ? 1 : 0,
        is_accumulate_membership: term_period === monthly ? 1 : 0,
        is_accumulate_membership_has_expire: 1,
        accumulate_membership_expire_periods: 2,
        order: index + 1,
      });
    },
  );
}

function addTemplates(context: Context, sessionPayment: string, classPayment: string): void {
  // The ids are matched to the names by position, so both lists need the same order.
  const [hall = '', studio1 = '', studio2 = '', park = ''] = [
    'Main hall',
    'Studio 1',
    'Studio 2',
    'Riverside Park, north gate',
  ].map((name) => eventLocations(context).add({ name, is_removed: 0 }).id);
  const category = (name: string, is_class: 0 | 1, color: string, color_text: string) =>
    eventCategories(context).add({ name, is_class, color, color_text, is_removed: 0 }).id;
  const personal = category('Personal training', 0, '#7956EC', '#FFFFFF');
  const assessment = category('Assessment', 0, '#FF8E64', '#000000');
  const strength = category('Strength', 1, '#0B8043', '#FFFFFF');
  const mobility = category('Mobility', 1, '#2FB9F8', '#000000');

  const shared = { enable_booking: 1, ...UNRESTRICTED } as const;
  // Name, minutes, rate, spots, category and location. The bootcamp has no limit (-1). New rows
  // belong at the end, because the calendar refers to these by index.
  const classRows = [
    ['Strength Foundations', 60, 18, 12, strength, hall],
    ['Early Bird Conditioning', 45, 18, 12, strength, hall],
    ['Mobility Flow', 45, 15, 16, mobility, studio1],
    ['Saturday Bootcamp', 60, 12, -1, strength, park],
  ] as const;
  // Name, minutes, price, category and location. The calendar refers to these by index too.
  const sessionRows = [
    ['Personal training, 60 minutes', 60, 85, personal, studio2],
    ['Personal training, 45 minutes', 45, 65, personal, studio2],
    ['First assessment', 30, 0, assessment, studio1],
  ] as const;
  for (const [name, minutes, rate, max_number, category_id, location_id] of classRows)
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
    });
  // Rows are in minutes but `duration` is in seconds, so 45 minutes are stored as 2700.
  for (const [name, minutes, cost, category_id, location_id] of sessionRows)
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
    });
}
