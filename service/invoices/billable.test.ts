/*
 * Tests what a client can be billed for, by calling a running service as its owner. The tests
 * share one service and one client, so they build on each other: each sale test removes its charge
 * at the end, and the last test counts on finding no items but its own. Dates depend on the fixed
 * clock set before the tests.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client_id: string;

before(async () => {
  // Months count from 0, so this is 10 March 2026, 20:00. The attended class at 18:00 that day has
  // begun, and those on the 11th and 12th are upcoming.
  service = await openService({ now: () => new Date(2026, 2, 10, 20) });
  owner = await service.visitor.signIn('owner@example.com');
  const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  client_id = String(new_client.id);
});
after(() => service.close());

const sell = async (kind: 'package' | 'product', fields: object) => {
  const [sold] = await owner.get(`services_${kind}s`);
  return owner.set(`assign_${kind}`, { client_id, [`${kind}_id`]: sold.id, ...fields });
};

async function attendClass(): Promise<void> {
  const values = { date: '2026-03-10', time: '18:00', class_rate: 30, clients: [client_id] };
  const { id: event_id } = await save(owner, newClass(values));
  await owner.set('finish_event_reconcile', { event_id });
}

/**
 * Each kind comes with a way to create one item that costs 30, so the same test can run for all
 * three.
 */
const SALES: readonly [kind: string, sell: () => Promise<unknown>][] = [
  ['packages', () => sell('package', { custom_fields: { count_sessions: 1, count_classes: 0, owing: 30 } })],
  ['products', () => sell('product', { custom_fields: { owing: 30 } })],
  ['events', attendClass],
];

for (const [kind, add] of SALES)
  it(`bills ${kind} at their corrected charge, and leaves them out once it is removed`, async () => {
    await add();
    // Asks the service again on each call, to see the effect of the last change. Rows hold their
    // amount as cost or price, possibly with a dollar sign, so it is turned into a number to
    // compare with the charge.
    const costs = async () => {
      const rows = await owner.get(`client_invoice_${kind}`, { client_id, invoiced_filter: 'all', page: 1 });
      return rows.map(({ cost, price }: Record<string, unknown>) =>
        Number(String(cost ?? price).replace('$', '')),
      );
    };
    const [charge] = await owner.get('transactions', { transaction_client_id: [client_id], page: 1 });
    assert.deepEqual(await costs(), [charge.amount]);
    const { charge_id, date: created, description } = charge;
    // Sends the charge's own date and description back, so that only the amount changes.
    await owner.set('client_charge', { charge_id, client_id, created, description, charge: 12.5 });
    assert.deepEqual(await costs(), [12.5]);
    await owner.remove('client_charge', charge_id);
    assert.deepEqual(await costs(), []);
  });

it('names the package that will pay for a class, unless the class is invoiced', async () => {
  // The package has credit for a single class and owes nothing, so it can cover just one of the
  // two classes.
  const credits = { package_name: 'Trial', count_sessions: 0, count_classes: 1, owing: 0 };
  await sell('package', { custom_fields: credits });
  for (const date of ['2026-03-11', '2026-03-12'])
    await save(owner, newClass({ date, class_rate: 30, clients: [client_id] }));
  const offered = (): Promise<{ id: string; covered_by?: string }[]> =>
    owner.get('client_invoice_events', { client_id, invoiced_filter: 'all' });
  const names = async () => (await offered()).map(({ covered_by }) => covered_by);
  // Upcoming classes are listed soonest first, so the credit goes to 11 March. Once that class is
  // invoiced, the credit moves on to 12 March.
  assert.deepEqual(await names(), ['Trial', undefined]);
  const [first] = await offered();
  const line = { type: 'event', id: first?.id, description: 'Circuit', charge: 30 };
  await owner.set('invoice', { client_id, invoice_charges: [line] });
  assert.deepEqual(await names(), [undefined, 'Trial']);
});
