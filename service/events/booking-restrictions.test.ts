/*
 * Runs two scenarios against a freshly opened service, with requests sent as the owner and as a
 * client, to check how booking restrictions affect what is offered and how a booking is paid. The
 * first follows a package that is removed from sale while a client still holds it. The second
 * saves sessions from templates with different requirements and reads back what the client is
 * charged and whether that is paid with money. Both fix the clock, because the event dates are
 * written out.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';

interface Choice {
  readonly id: string;
  readonly text: string;
}

it('a class can require a package or membership that is no longer sold', async (t) => {
  // Months count from 0 here, so this is 10 March 2026 at 8:00, two days before the class below.
  const service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  t.after(() => service.close());
  const owner = await service.visitor.signIn('owner@example.com');
  const client = await service.visitor.signIn('aaliyah.brooks@example.com');
  const { client_id } = await client.get('user_logined');
  const sold = { name: 'Early Birds', count_classes: 10, total_cost: 0 };
  await owner.set('service_package', sold);
  const idOf = async (): Promise<string | undefined> =>
    (await owner.get('services_packages')).find(({ name }: { name: string }) => name === sold.name)?.id;
  const package_id = await idOf();
  const custom_fields = { owing: 0, count_sessions: 0, count_classes: 10 };
  // The client has to hold the package before it is removed, since only held packages stay on
  // offer afterwards.
  await owner.set('assign_package', { client_id, package_id, custom_fields });
  await owner.remove('service_package', package_id);
  assert.equal(await idOf(), undefined);

  const { packages } = await owner.get('booking_restrictions_data', {});
  // Comparing the whole filtered list also proves that the package is offered just once.
  const offered = packages.filter(({ id }: Choice) => id === package_id);
  assert.deepEqual(
    offered.map(({ text }: Choice) => text),
    ['Early Birds (no longer sold)'],
  );
  const restriction = {
    restrict_booking_opts: 'package_membership',
    restrict_booking_package_ids: [package_id],
  };
  const { id: event_id } = await save(owner, newClass({ date: '2026-03-12', ...restriction }));
  const { way_payment } = await client.get('get_booking_permissions', { event_id });
  // The ten class credits still count although the package can't be bought any more.
  assert.equal(way_payment.allow_package, 1);
});

it('a session is paid as its template requires, but at the price that the trainer enters', async (t) => {
  const service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  t.after(() => service.close());
  const owner = await service.visitor.signIn('owner@example.com');
  const { new_id: client_id } = await owner.set('client', { first: 'Ada', last: 'Low', status: 'active' });
  const [{ id: package_id }] = await owner.get('services_packages');
  await owner.set('assign_package', {
    client_id,
    package_id,
    custom_fields: { owing: 0, count_sessions: 5 },
  });
  // Books one session under the given requirement and returns its charge and whether money pays
  // for it. The template's rate of 85 differs from the entered 90, so the result shows which of
  // them was used.
  const paid = async (restrict_booking_opts: string, use_subscription: 0 | 1 = 0, subs = {}) => {
    const template = { name: restrict_booking_opts, rate: 85, duration_m: 60, restrict_booking_opts };
    await owner.set('service_session_template', template);
    const offers: { id: string; name: string }[] = await owner.get('sessiontemplates');
    // The requirement doubles as the name, so repeated calls with "payment_only" find a template
    // with the same terms.
    const session_type_id = offers.find(({ name }) => name === template.name)?.id;
    const session = {
      is_class: 0,
      date: '2026-03-09',
      session_type_id,
      cost: 90,
      clients: [client_id],
      use_subscription,
    } as const;
    const { id: event_id } = await save(owner, newClass(session));
    // Saving again at a price of 0 and then 90 checks that the charge follows each change and
    // doesn't stick at 0.
    for (const cost of [0, 90])
      await save(owner, newClass({ ...session, eid: event_id, time: '19:00', cost }));
    // `subs` holds choices by client id; the default leaves the session's own `use_subscription`
    // in force.
    await owner.set('save_subs', { event_id, subs });
    const { event_clients } = await owner.get('reconcile_event_data', { event_id });
    return [event_clients[0].charged, event_clients[0].pays_money];
  };
  assert.deepEqual(await paid('none'), [90, 0]);
  assert.deepEqual(await paid('payment_only'), [90, 1]);
  assert.deepEqual(await paid('payment_only', 1), [90, 0], 'The trainer has chosen credits');
  // An empty entry for the client overrides the session's choice of credits, so the 90 is paid
  // with money.
  assert.deepEqual(await paid('payment_only', 1, { [client_id]: {} }), [90, 1], 'but not for this client');
  assert.deepEqual(await paid('no_payment_free'), [90, 0]);
});
