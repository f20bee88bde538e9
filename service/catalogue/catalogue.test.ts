/*
 * Sends catalogue requests to a real service and checks the answers and the data that later
 * requests read back. One service and one signed-in owner are shared by the whole run, so
 * products, promo codes and trainer rights changed by one test are still there for the next. For
 * that reason several tests read the state first and compare with it, instead of expecting fixed
 * totals. Trainers sign in within the tests that need them, after or before their rights are set
 * with `allow`.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { omit } from '../core/values.ts';
import { newClass, save } from '../testing/events.ts';
import { openService, type Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;

before(async () => {
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

type Row = Readonly<Record<string, unknown>> & { readonly id: string };

/**
 * Returns the first match and fails the test right here if there is none, so a missing row is
 * reported with the field and value that were looked for.
 */
function find(rows: readonly Row[], field: string, value: unknown): Row {
  const row = rows.find((other) => other[field] === value);
  assert.ok(row, `nothing with ${field} ${String(value)}`);
  return row;
}

/** Replaces the permissions of the demo's trainer. */
async function allow(...rights: readonly string[]): Promise<void> {
  const trainer = find(await owner.get('trainers'), 'email', 'staff@example.com');
  // The object holds just the rights named in this call: `allow('SERVICES')` sends `{ SERVICES: 1
  // }`, without those of an earlier call.
  const permissions = Object.fromEntries(rights.map((right) => [right, 1]));
  // The trainer's whole row is sent back along with the new permissions, so the form's other
  // fields keep their values.
  await owner.set('trainer', { ...trainer, permissions });
}

it('class templates are the same in both lists', async () => {
  // These are the form's fields, which differ from the stored ones in name, unit and type. The ids
  // here are partly numbers and partly strings.
  const record = {
    id: null,
    name: 'Evening Stretch',
    duration_m: 50,
    rate: 12.5,
    payment_category: '9',
    category_id: '8',
    location_id: '7',
    enable_booking: 1,
    restrict_booking_opts: 'package_membership',
    restrict_booking_package_ids: [3],
    restrict_booking_membership_ids: [],
    max_number_unlim: 1,
    max_number: null,
    cancellation_policy: 0,
    cancellation_policy_type: 'days',
  };
  await owner.set('service_class_template', record);
  const stored = find(await owner.get('classtemplates'), 'name', record.name);
  // This list is keyed by id, whereas `classtemplates` is an array. Taking the id out and putting
  // it back below makes the test fail if either list has a field that the other lacks.
  const { id, ...values } = (await owner.get('services_class_templates'))[stored.id];
  assert.deepEqual(stored, { id, ...values });
  // The 50 minutes are stored as 3000 seconds, the unlimited flag as a `max_number` of -1, and the
  // numeric package id 3 as the string '3'.
  assert.deepEqual(
    [values.duration, values.rate, values.max_number, values.payment_category_id, values.packages],
    [3000, 12.5, -1, '9', ['3']],
  );

  // A save without restrictions leaves them unchanged.
  const withoutIt = omit(
    record,
    'restrict_booking_opts',
    'restrict_booking_package_ids',
    'restrict_booking_membership_ids',
  );
  // The id makes this a change of the stored template. The three restriction fields are absent
  // rather than empty, which is what must preserve them.
  await owner.set('service_class_template', { ...withoutIt, id, name: 'Late Stretch' });
  const renamed = (await owner.get('services_class_templates'))[id];
  assert.deepEqual(
    [renamed.name, renamed.restriction, renamed.packages],
    ['Late Stretch', 'package_membership', ['3']],
  );
});

it('a product sold to a client is charged, and removing it removes the charge', async () => {
  const client_id = find(await owner.get('clients'), 'email', 'client@example.com').id;
  const codes = (await owner.get('services_discount_promocodes')).product;
  const tenPercent = find(codes, 'discount', 10);
  const sandbag = { name: 'Sandbag', product_price: 19.99, discounts_ids: [tenPercent.id] };
  const { id: product_id } = await owner.set('service_product', sandbag);
  // Reads what the client owes at this moment. The client may already owe something, so the checks
  // below use the difference from `before`.
  const charged = async () =>
    Number((await owner.get('clientsummary', { summary_client_id: client_id })).owing_reconciled);
  const before = await charged();

  // The price sent is the one before the discount. The service takes off the 10% itself.
  await owner.set('assign_product', {
    client_id,
    product_id,
    custom_fields: { name: 'Sandbag', product_price: 19.99, discount_id: tenPercent.id },
  });
  // 19.99 less 10% is 17.991, charged as 17.99. `toFixed` also hides the floating-point error of
  // the subtraction.
  assert.equal(((await charged()) - before).toFixed(2), '17.99');
  const [holding] = await owner.get('client_products', { client_id, page: 1 });
  assert.deepEqual([holding.name, holding.product_price], ['Sandbag', 17.99]);
  // The row stands for the sale, not the client: its id is that of the holding, and its price is
  // already formatted with the currency.
  const [holder] = await owner.get('service_active_clients', { mode: 'products', service_id: product_id });
  assert.deepEqual([holder.id, holder.price], [holding.id, '$17.99']);

  // Takes the id of the sale, not of the product, since a client can hold the same product more
  // than once.
  await owner.set('product_management', { store_product_client_id: holding.id, mode: 'delete' });
  assert.equal((await charged()).toFixed(2), before.toFixed(2));

  // Rounded as on the screen: 15.00 less 19.9% is 12.015.
  const { new_item_id: discount_id } = await owner.set('service_discount', {
    subscription_type: 'product',
    promocode: 'ODD',
    discount: 19.9,
  });
  // The product must list the new code first, because a sale with a code that isn't among its
  // `discounts_ids` is refused.
  await owner.set('service_product', { ...sandbag, id: product_id, discounts_ids: [discount_id] });
  await owner.set('assign_product', {
    client_id,
    product_id,
    custom_fields: { product_price: 15, discount_id },
  });
  // The half cent goes up. The earlier sale has been removed, so the first row is the new one.
  assert.equal((await owner.get('client_products', { client_id, page: 1 }))[0].product_price, 12.02);
});

it('a removed category or promo code disappears from all products', async () => {
  const [category] = await owner.get('service_categories', { service: 'product' });
  const [code] = (await owner.get('services_discount_promocodes')).product;
  // Counts the products that still refer to the category, the code or both.
  const mentions = async () =>
    (await owner.get('services_products')).filter(
      (product: { service_category_id: string; discounts_ids: string[] }) =>
        product.service_category_id === category.id || product.discounts_ids.includes(code.id),
    ).length;
  // Without a reference to begin with, the zero after the removal would prove nothing.
  assert.ok((await mentions()) > 0);
  await owner.remove('service_categories', category.id);
  await owner.remove('service_discount', code.id);
  assert.equal(await mentions(), 0);

  // A form that was open before the removal still sends them, and so might a code of another type.
  const [ofPackages] = (await owner.get('services_discount_promocodes')).package;
  // The first id no longer exists, and the second exists but belongs to packages. Neither may end
  // up on a product.
  const discounts_ids = [code.id, ofPackages.id];
  await owner.set('service_product', { name: 'Late', service_category_id: category.id, discounts_ids });
  assert.equal(await mentions(), 0);
  // `mentions` doesn't look for the package code, so the empty list is checked separately.
  assert.deepEqual(find(await owner.get('services_products'), 'name', 'Late')['discounts_ids'], []);
});

it('a promo code can exist only once per type of service', async () => {
  // Without overrides this adds SUMMER for products at 10%. Passing an id changes that code
  // instead.
  const save = (fields: object) =>
    owner.set('service_discount', {
      subscription_type: 'product',
      promocode: 'SUMMER',
      discount: 10,
      ...fields,
    });
  const { new_item_id: id } = await save({});
  assert.ok(id);
  // Upper and lower case and surrounding spaces don't make a code different.
  assert.ok((await save({ promocode: ' summer ' })).error);
  assert.ok((await save({ subscription_type: 'package' })).success);
  // A code must not count as a duplicate of itself when it is saved under its own id.
  assert.ok((await save({ id, discount: 20 })).success);
  const other = await save({ promocode: 'WINTER' });
  // This would rename WINTER to SUMMER, so the rule has to hold for changes as well as for new
  // codes.
  assert.ok((await save({ id: other.new_item_id })).error);
  const codes: readonly Row[] = (await owner.get('services_discount_promocodes')).product;
  // One entry is left, with the 20% of the accepted change. The refused saves have left no trace.
  assert.deepEqual(
    codes.filter(({ promocode }) => /^summer$/i.test(String(promocode))),
    [{ id, promocode: 'SUMMER', discount: 20 }],
  );
});

it('trainers with the services right can sort the catalogue', async () => {
  const staff = await service.visitor.signIn('staff@example.com');
  const ids = async () => (await owner.get('services_products')).map(({ id }: Row) => id);
  const before = await ids();
  // `toReversed` makes a copy, so `before` keeps the original order for the comparison after the
  // refused attempt.
  const wanted = before.toReversed();
  // A colleague has just removed the first one.
  const data = ['99999', ...wanted].map((id: string, at: number) => ({ id, order: at + 1 }));
  const sort = () => staff.set('service_sort_order', { name: 'products', category_id: '', data });

  // With these rights the trainer can read the products but not sort them.
  await allow('CLIENTS', 'CLIENTS_PACKAGES_MEMBERSHIPS');
  assert.equal((await staff.get('services_products')).length, before.length);
  assert.ok((await sort()).error);
  // The refusal must come before any order is written, or the list would be partly sorted.
  assert.deepEqual(await ids(), before);
  await allow('SERVICES');
  assert.ok((await sort()).success);
  // The unknown id 99999 took order 1 and is skipped. The others have 2, 3 and so on, which still
  // gives the wanted order.
  assert.deepEqual(await ids(), wanted);
});

it('active clients include only those whom the trainer can see', async () => {
  const count = async (visitor: Visitor) => {
    let all = 0;
    for (const mode of ['products', 'packages', 'memberships'])
      for (const { id, active_clients } of await visitor.get(`services_${mode}`)) {
        const holders = await visitor.get('service_active_clients', { mode, service_id: id });
        // Someone who holds the same item twice has two rows but is one active client, hence the
        // set of names.
        assert.equal(active_clients, new Set(holders.map(({ client_name }: Row) => client_name)).size, mode);
        all += active_clients;
      }
    return all;
  };
  await allow('SERVICES', 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO');
  const [all, own] = [await count(owner), await count(await service.visitor.signIn('staff@example.com'))];
  // An `own` of 0 would also be less than `all`, so the test requires that the trainer sees at
  // least one client.
  assert.ok(own > 0 && own < all, `${own} of ${all}`);
});

it('packages name the classes that only they can pay for', async () => {
  const { id } = find(await owner.get('services_packages'), 'name', '20-class pass');
  const [{ id: membership }] = await owner.get('services_memberships');
  // Next year's date keeps the classes in the future whenever the test is run.
  const date = `${new Date().getFullYear() + 1}-06-01`;
  const restriction = { restrict_booking_opts: 'package_membership', restrict_booking_package_ids: [id] };
  // Two classes with the same description must give a single name in the package's list.
  for (const time of ['07:00', '08:00'])
    await save(owner, newClass({ date, time, description: 'Passholders', ...restriction }));
  // This class has no restriction, so the package must not name it.
  await save(owner, newClass({ date }));
  const either = { ...restriction, restrict_booking_membership_ids: [membership] };
  await save(owner, newClass({ date, description: 'Members too', ...either }));
  const classes = async () => find(await owner.get('services_packages'), 'id', id)['classes'];
  assert.deepEqual(await classes(), ['Passholders']);
  // Without the membership, the package is the only way left to pay for the last class, which
  // therefore joins the list.
  await owner.remove('service_membership', membership);
  assert.deepEqual(await classes(), ['Passholders', 'Members too']);
});

it('a custom field missing from the form is removed for all clients', async () => {
  const [first, second] = await owner.get('clients');
  // The labels define the fields for all clients, while the values belong to the first client
  // alone.
  const save = (custom_field_label: object, custom_field: object) =>
    owner.set('client', {
      cid: first.id,
      first: first.first,
      last: first.last,
      custom_field_label,
      custom_field,
    });
  const { new_client } = await save({ 5: 'Shoe size', 6: 'Team' }, { 5: '42', 6: 'Red' });
  assert.deepEqual(new_client.custom_fields, {
    5: { label: 'Shoe size', value: '42' },
    6: { label: 'Team', value: 'Red' },
  });
  // Key 5 is left out, which removes the field, and key 6 gets a new label but keeps its value.
  await save({ 6: 'Squad' }, { 6: 'Red' });
  const { custom_fields } = await owner.get('client_info', { client_id: second.id });
  // The second client never had a value for key 6, so it reads as empty text instead of being
  // absent.
  assert.deepEqual(custom_fields, { 6: { label: 'Squad', value: '' } });
  // The form reuses the key of a removed field for a new one, which must start empty.
  await owner.set('client', { cid: second.id, custom_field_label: { 5: 'Allergies', 6: 'Squad' } });
  const { custom_fields: fields } = await owner.get('client_info', { client_id: first.id });
  // The first client once had '42' under key 5. It must not reappear as an allergy.
  assert.deepEqual(fields[5], { label: 'Allergies', value: '' });

  // This request has neither names nor custom fields. Unlike a form with a label missing, it must
  // leave both as they are.
  await owner.set('client', { cid: first.id, status: 'inactive' });
  const after = await owner.get('client_info', { client_id: first.id });
  assert.deepEqual(
    [after.status, after.first, after.custom_fields[6].value],
    ['inactive', first.first, 'Red'],
  );
});

it('a new category comes last, even after others were removed', async () => {
  const read = (): Promise<Row[]> => owner.get('service_categories', { service: 'workout' });
  // Only the last category stays. If the new order came from the number of categories, it could
  // sort before that one.
  for (const { id } of (await read()).slice(0, -1)) await owner.remove('service_categories', id);
  await owner.set('service_categories', { service: 'workout', name: 'Late' });
  assert.equal((await read()).at(-1)?.['name'], 'Late');
});
