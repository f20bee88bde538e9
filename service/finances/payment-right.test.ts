/*
 * Checks over a running service who may take, stop or give back card payments from outside the
 * finances. One service is opened for all tests, so sales, cancellations and bookings stay in
 * place and later steps build on them. The owner prepares records, and trainers with chosen rights
 * then send requests to change them. A refusal shows as the text in NOT_ALLOWED, and an accepted
 * request as an undefined error.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { TrainerConstants as Right } from '../../src/app/core/constants/trainer.constants.ts';
import { newClass, save } from '../testing/events.ts';
import { openService, trainerWith, type Visitor } from '../testing/service.ts';
import { TAKES_MONEY } from './rights.ts';

/* Everything outside the finances that charges or refunds a card. */

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let self: string;

before(async () => {
  // Months count from 0, so this is 10 March 2026, 8:00. The dates in the requests below are
  // chosen around this day.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  self = (await client.get('user_logined')).client_id;
});
after(() => service.close());

const NOT_ALLOWED = 'You are not allowed to do this.';
const RIGHTS = [
  Right.CLIENTS_PERMISSION,
  Right.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
  Right.CALENDAR_ALL_EDIT_PERMISSION,
];

it('changes to automatic payments require the right to take payments', async () => {
  const without = await trainerWith(service.visitor, RIGHTS);
  // Memberships are asked for client by client, so the lists of all clients are flattened into
  // one.
  const holdings: { id: string; client_id: string; clientpay_recurring_payment_id: string | null }[] = (
    await Promise.all(
      (await owner.get('clients')).map(({ id }: { id: string }) =>
        owner.get('client_memberships', { client_id: id }),
      ),
    )
  ).flat();
  // The test needs a membership that is paid automatically. If there were none, id would stay
  // undefined and the requests would name no membership.
  const { id, client_id = '' } =
    holdings.find((membership) => membership.clientpay_recurring_payment_id) ?? {};
  const periods: { id: string; from: string }[] = Object.values(
    await owner.get('membership_payment_periods', { membership_client_id: id }),
  );
  const recurring_item_id = periods.at(-1)?.id;
  const [membership] = await owner.get('services_memberships');
  const [card] = (await owner.set('manage_stripe', { client_id, action: 'get' })).cards;
  // Only builds the arguments for a request. As a tuple, they can be listed with the others below
  // or spread into a call.
  const manage = (mode: string, values: object = {}) =>
    ['membership_management', { mode, membership_client_id: id, ...values }] as const;
  // All of these must be refused without the right. The first is sent again by a trainer who has
  // it, so it has to be one that can succeed.
  const requests: readonly (readonly [code: string, request: object])[] = [
    manage('set_recurring_item_amount', { recurring_item_id, recurring_item_amount: 5 }),
    manage('edit_membership', { owing: 5, term_count: 30 }),
    manage('setup_recurring_payment'),
    manage('setup_recurring_payment', { remove_connection: 1 }),
    manage('pause', { pause_date_from: '2026-03-20', pause_date_to: '2026-04-20' }),
    manage('cancel'),
    manage('delete'),
    ['recurring_period', { membership_period_id: recurring_item_id, delete: 1, skip_charge: 1 }],
    [
      'assign_membership',
      {
        client_id,
        membership_id: membership.id,
        start_date: '2026-03-10',
        connect_rec_payment: 1,
        custom_fields: { owing: 5, term_count: 2, term_period: membership.term_period },
      },
    ],
    ['manage_stripe', { client_id, action: 'delete', card_id: card.id }],
  ];
  // The mode alone wouldn't tell which request failed, as one of them occurs twice, so the message
  // contains the whole request.
  for (const [code, request] of requests)
    assert.equal((await without.set(code, request)).error, NOT_ALLOWED, JSON.stringify(request));
  // Changing credits goes through the same code as the refused requests, but must pass. The right
  // is thus checked by kind of change, not for membership management as a whole.
  const credits = manage('set_credits', { event_type: 'classes', credits_count: 3 });
  assert.equal((await without.set(...credits)).error, undefined);

  // This trainer differs from the other one only by TAKES_MONEY, so nothing else can explain the
  // different outcome.
  const cashier = await trainerWith(service.visitor, [...RIGHTS, TAKES_MONEY]);
  const [price] = requests;
  assert.equal((await cashier.set(...(price ?? credits))).error, undefined);
});

it('selling or renewing a package by card requires the right to take payments', async () => {
  const without = await trainerWith(service.visitor, [...RIGHTS, Right.SERVICES_PERMISSION]);
  const [{ id: package_id, name: package_name }] = await owner.get('services_packages');
  const sale = { client_id: self, package_id, custom_fields: { package_name, owing: 50, count_sessions: 5 } };
  const renewal = { renew: 1, collect_pay_for_auto_renew: 1 };
  // Takes the first package in the client's list for the one just sold, so it relies on the latest
  // sale being listed first.
  const sold = async (more: object) => {
    assert.equal((await owner.set('assign_package', { ...sale, ...more })).error, undefined);
    return (await owner.get('client_packages', { client_id: self }))[0].id;
  };
  const manage = async (package_client_id: string, mode: string, values: object = {}) =>
    (await without.set('package_management', { package_client_id, mode, ...values })).error;

  // Both ways to involve the card are tried on their own: paying for the package now, and paying
  // for each renewal later.
  for (const paid of [{ collect_pay_now_for_package: 1 }, renewal])
    assert.equal((await without.set('assign_package', { ...sale, ...paid })).error, NOT_ALLOWED);
  const byCard = await sold(renewal);
  // Without credits, the package would be renewed and paid at once.
  for (const mode of ['renew', 'update_credits_count', 'cancel', 'delete'])
    assert.equal(await manage(byCard, mode, { event_type: 'sessions', credits_count: 0 }), NOT_ALLOWED);
  // The owner has to delete the package first, or there would be nothing to restore.
  await owner.set('package_management', { package_client_id: byCard, mode: 'delete' });
  assert.equal(await manage(byCard, 'restore'), NOT_ALLOWED);
  // This package got its last credit back after its renewal, so it doesn't renew itself again.
  for (const { id } of await owner.get('client_packages', { client_id: self, mode: 'active' }))
    await owner.set('package_management', { package_client_id: id, mode: 'cancel' });
  // The class uses up the only credit of the next package: booking takes it from 1 to 0, and
  // leaving the class gives it back.
  const { id: event_id } = await save(owner, newClass());
  const client_package_id = await sold({
    ...renewal,
    custom_fields: { package_name, owing: 50, count_classes: 1 },
  });
  const booked = { event_id, mode: 'deduct_package', client_package_id };
  assert.equal((await client.set('client_do_class_booking', booked)).success, true);
  // Saving the class with an empty list of clients takes the client off it.
  await owner.set('clients_event', { event_id, client_ids: [] });
  const more = { event_type: 'classes', credits_count: 2 };
  // The same change was refused for the package above, where it set the credits to 0. Here it sets
  // them to 2 and must be allowed.
  assert.equal(await manage(client_package_id, 'update_credits_count', more), undefined);
  const byHand = await sold({ renew: 0 });
  // The package itself doesn't renew by card, so what counts is the request: with card payment it
  // is refused, without it the renewal goes through.
  assert.equal(await manage(byHand, 'renew', renewal), NOT_ALLOWED);
  assert.equal(await manage(byHand, 'renew', { renew: 1 }), undefined);
  assert.equal(await manage(byHand, 'cancel'), undefined);
});

it('only offers staff without the right to take payments the changes to a package that they can make', async () => {
  const without = await trainerWith(service.visitor, [Right.CLIENTS_PERMISSION]);
  const [{ id: package_id }] = await owner.get('services_packages');
  const sale = { client_id: self, package_id, custom_fields: { owing: 50, count_sessions: 5 } };
  const inParts = { collect_pay_now_for_package_count: 3, collect_pay_now_for_package_period: 'Weekly' };
  // Pairs the terms of a sale with the error expected for changing it, where undefined means that
  // the change is allowed.
  const kinds = [
    [{}, undefined],
    [{ renew: 1, collect_pay_for_auto_renew: 1 }, NOT_ALLOWED],
    [inParts, NOT_ALLOWED],
  ] as const;
  for (const [terms, refusal] of kinds) {
    const { sold_id } = await owner.set('assign_package', { ...sale, is_again: 1, ...terms });
    // The order matters, as a package can only be restored once it is cancelled. Each change is
    // looked up in the list that shows the package at that point: active first, then history.
    for (const [change, mode] of Object.entries({ cancel: 'active', restore: 'history' })) {
      const request = { package_client_id: sold_id, mode: change };
      const held: readonly { id: string; payment_changes: readonly string[] }[] = await without.get(
        'client_packages',
        { client_id: self, mode },
      );
      // payment_changes names the changes that need the right to take payments, so one that is
      // named there isn't offered.
      const isOffered = !held.find(({ id }) => id === sold_id)?.payment_changes.includes(change);
      const { error } = await without.set('package_management', request);
      // The offer and the answer have to agree: either no error and offered, or NOT_ALLOWED and
      // not offered.
      assert.deepEqual([error, isOffered], [refusal, !refusal], JSON.stringify([change, terms]));
      // If the trainer was refused, the owner makes the change instead, so that the next round
      // finds the package cancelled.
      if (error) await owner.set('package_management', request);
    }
  }
});

it('staff without the right to take payments refund to the balance, not the card', async () => {
  // Positive if the client has credit, negative if the client owes something.
  const balance = async () => {
    const { amountcredit, amountdue } = await owner.get('clientsummary', { summary_client_id: self });
    return Number(amountcredit) - Number(amountdue);
  };
  const start = await balance();
  // Books a new class by card, has a trainer with these rights take the client off with a refund,
  // and returns the refund that was offered and how far the balance is from the start.
  const takenOff = async (permissions: readonly string[]) => {
    const { id: event_id } = await save(owner, newClass());
    const booked = await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
    assert.equal(booked.success, true);
    const trainer = await trainerWith(service.visitor, permissions);
    const { [self]: offer } = await trainer.get('event_booked_clients', { event_id });
    const off = { event_id, clients_ids: [self], refund_clients_ids: [self] };
    assert.equal((await trainer.set('event_cancel_booking_clients', off)).error, undefined);
    return [offer.message, (await balance()) - start];
  };
  const editor = Right.CALENDAR_ALL_EDIT_PERMISSION;
  // The refund to the card has to be tried first, as both results are compared with the same
  // start. It leaves the balance at 0, and the $20.00 kept as credit then raises it by 20.
  assert.deepEqual(await takenOff([editor, TAKES_MONEY]), ['Refund $20.00', 0]);
  assert.deepEqual(await takenOff([editor]), ['Refund $20.00 as account credit', 20]);
});

it('removing clients and seeing their packages requires the rights for that', async () => {
  const kept = await trainerWith(service.visitor, [
    Right.CLIENTS_PERMISSION,
    Right.CLIENTS_PREVENT_CHANGING_CLIENT_STATUS_PERMISSION,
  ]);
  const { new_id } = await owner.set('client', { first: 'Mia', last: 'Rossi', status: 'inactive' });
  assert.equal((await kept.remove('client', new_id)).error, NOT_ALLOWED);
  // The login reply lists the members of the family, of whom the second is to be removed.
  const { family_clients } = (
    await service.visitor.login({ email: 'family@example.com', password: 'korvanta-demo' })
  ).result;
  // Family members are removed by a request of their own, which has to refuse this trainer as
  // well.
  assert.equal((await kept.remove('delete_family_account', family_clients[1].client_id)).error, NOT_ALLOWED);

  const request = { clients_ids: [self], event_date: '2026-03-11', eventtype: 'class' };
  // Each trainer gets a single right, so the answer depends on that right alone.
  const canSee = async (permission: string) => {
    const trainer = await trainerWith(service.visitor, [permission]);
    return !(await trainer.ask('get', 'specify_service_to_deduct', request)).error;
  };
  assert.equal(await canSee(Right.CALENDAR_OWN_EDIT_PERMISSION), true);
  for (const right of [Right.MESSAGING_PERMISSION, Right.CALENDAR_ALL_RECONCILE_PERMISSION])
    assert.equal(await canSee(right), false);
});
