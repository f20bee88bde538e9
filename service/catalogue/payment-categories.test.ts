/*
 * Checks what remains when a payment category or a template is removed while other records depend
 * on it. Each test opens its own service with the clock fixed at 10 March 2026, 8:00, and closes
 * it through `t.after`, also when an assertion fails.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { newClass, read, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';

it('a removed category stays on its payments, but not on products', async (t) => {
  const service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  t.after(() => service.close());
  const owner = await service.visitor.signIn('owner@example.com');
  // For a new category, `success` holds its id.
  const add = async (name: string) => (await owner.set('payment_category', { name })).success as string;
  const [used, unused] = [await add('Retreats'), await add('Books')];
  const rowOf = async (id: string) =>
    (await owner.get('payment_categories')).find((row: { id: string }) => row.id === id);
  const [{ id: client_id }] = await owner.get('clients');
  // The date is the day before the fixed clock's, since month 2 in `Date` is March.
  const payment = { client_id, date: '2026-03-09', amount: 20, type: 'cash', category_id: used };
  const { success: id } = await owner.set('payment', payment);
  const product = { name: 'Retreat', product_price: 20, payment_category_id: used };
  await owner.set('service_product', product);
  assert.deepEqual((await rowOf(used)).uses, { payments: 1, services: ['Retreat'] });

  for (const category of [used, unused]) await owner.remove('payment_category', category);
  // The category with a payment stays in the list, marked as removed. The one without any is gone.
  assert.deepEqual([(await rowOf(used)).is_removed, await rowOf(unused)], [1, undefined]);
  // The payment still counts, but the product has lost the category.
  assert.deepEqual((await rowOf(used)).uses, { payments: 1, services: [] });
  // Editing the payment doesn't remove it either.
  assert.equal((await owner.set('payment', { ...payment, id, notes: 'Bali' })).error, undefined);
  assert.equal((await owner.get('payment', { id })).category_id, used);
  // Adding the name again brings back the same id instead of a second entry, so the old payment
  // and new ones share one category.
  assert.equal(await add('Retreats'), used);
  assert.equal((await rowOf(used)).is_removed, 0);
});

it('events keep the name and payment category of a removed template', async (t) => {
  const service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  t.after(() => service.close());
  const owner = await service.visitor.signIn('owner@example.com');
  const client = await service.visitor.signIn('client@example.com');
  const [session] = await owner.get('sessiontemplates');
  const [template] = await owner.get('classtemplates');
  // `is_class: 0` makes this a session, so both kinds of template are covered.
  const { id } = await save(owner, newClass({ is_class: 0, session_type_id: session.id }));
  const { id: event_id } = await save(owner, newClass({ class_type_id: template.id }));
  await owner.remove('service_session_template', session.id);
  await owner.remove('service_class_template', template.id);

  const { session_template_name } = (await read(owner, id)) as { session_template_name?: string };
  assert.equal(session_template_name, session.name);
  // The class is booked after its template was removed, so the payment's category can't come from
  // the list of templates any more.
  await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
  const { client_id } = await client.get('user_logined');
  const payments: Record<string, string>[] = Object.values(await owner.get('payments'));
  const paid = payments.find((payment) => payment['client_id'] === client_id);
  assert.deepEqual([paid?.['notes'], paid?.['category_id']], ['Circuit', template.payment_category_id]);
});
