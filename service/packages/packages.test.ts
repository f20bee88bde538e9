/*
 * Tests packages and memberships through a whole service with a clock that the tests move. Most
 * steps are requests by the owner, while credits are taken, moved and given back by calling the
 * functions directly on the same records. No test starts the daily work itself: after the day is
 * changed, the next request is expected to show renewals, charges and payments up to that day. The
 * service and its records are shared by all tests, so each test gets new clients, and whatever
 * else it changes must be put back if later tests depend on it.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, it } from 'node:test';
import type { Service } from '../core/context.ts';
import { omit } from '../core/values.ts';
import { charges } from '../finances/ledger.ts';
import { firstOwner } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { creditsFor, giveBackCredit, moveCredit, takeCredit } from './pay-with-credits.ts';
import { clientMemberships, clientPackages, isRunning } from './records.ts';
import { renewalOf } from './renewal.ts';

/**
 * The service's clock reads this variable whenever it needs the time, so assigning another day
 * moves the whole service to it.
 */
let today = '2026-03-10';
let records: Service;
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/** A client with a stored card. `client_id` has none. */
let payer: string;
let client_id: string;
let discount_id: string;
let packageCode: string;

before(async () => {
  service = await openService({
    // Without a time zone in the text, this is 9 in the morning in local time, so the local date
    // equals the chosen day.
    now: () => new Date(`${today}T09:00:00`),
    // Keeps the records that the service works on, so that tests can read or change them without a
    // request.
    fill: (filled) => {
      records = filled;
    },
  });
  owner = await service.visitor.signIn('owner@example.com');
  const codes = await owner.get('services_discount_promocodes');
  // This code is for memberships and the one added below is for packages. Both take off 15
  // percent, but one test relies on a package refusing the code for memberships.
  discount_id = codes.membership.find(({ discount }: { discount: number }) => discount === 15).id;
  const code = { subscription_type: 'package', promocode: 'SPRING15', discount: 15 };
  packageCode = (await owner.set('service_discount', code)).new_item_id;
});
after(() => service.close());

/** New clients for each test, so that nothing else is on their account. */
beforeEach(async () => {
  // Tests leave the clock wherever they moved it, so it has to go back before the new clients are
  // added.
  today = '2026-03-10';
  const add = async (first: string) =>
    (await owner.set('client', { first, last: 'Test', status: 'active' })).new_client;
  // The answer holds either the new client or just its id, and both forms are reduced to the id.
  [client_id, payer] = [await add('Ada'), await add('Card')].map((client) => client.id ?? client) as [
    string,
    string,
  ];
  const context = ownerContext();
  // Setting the type on the record is enough to make the client count as having a stored card.
  // Tests set it to null to take the card away again.
  context.clients.change(payer, { force_clientpay_type: 'stripe' });
});

const ownerContext = () => firstOwner(records);

/**
 * The smallest event that a credit can be used for. The default day is two days after the day on
 * which each test starts.
 */
const sessionOf = (id: string, date = '2026-03-12 10:00:00') =>
  ({ id, date, is_class: 0, description: '', session_type_id: '' }) as const;

type Row = Readonly<Record<string, unknown>> & { readonly id: string };

/**
 * Gives two amounts as one text: what has been charged and what has been paid. The first isn't a
 * balance: after a charge of 20 is paid in full, the text is "20.00 20.00".
 */
const money = async (id = client_id) => {
  const { owing_reconciled, total_paid } = await owner.get('clientsummary', { summary_client_id: id });
  return `${owing_reconciled} ${total_paid}`;
};
const loadHoldings = (code: string, mode = 'active', id = client_id): Promise<Row[]> =>
  owner.get(code, { client_id: id, mode, page: 1 });
/**
 * Passes if the answer has an error, whatever its words, and shows the request if there is none.
 */
const refused = async (code: string, request: object) => {
  const { error } = await owner.set(code, request);
  assert.ok(error, JSON.stringify(request));
};

describe('packages', () => {
  // Sells the Spring package to the client without a card, unless told otherwise. The first
  // argument replaces fields of the request, and the second replaces fields of the sale itself,
  // such as price and credits.
  const assign = async (values: object = {}, custom: object = {}) => {
    const [service] = (await owner.get('services_packages')).filter(({ name }: Row) => name === 'Spring');
    return owner.set('assign_package', {
      client_id,
      package_id: service.id,
      expiry_date_ts: null,
      renew: false,
      custom_fields: {
        package_name: 'Spring',
        package_description: '',
        count_sessions: 2,
        count_classes: 0,
        owing: 199.95,
        discount_id: packageCode,
        ...custom,
      },
      ...values,
    });
  };
  // Acts on the client's first active package, or on the first one in the history if none is
  // active, which is how a cancelled package can be restored. An id among the values takes
  // precedence over the one found here.
  const manage = async (mode: string, values: object = {}) => {
    const [row] = [
      ...(await loadHoldings('client_packages')),
      ...(await loadHoldings('client_packages', 'history')),
    ];
    return owner.set('package_management', { package_client_id: row?.id, mode, ...values });
  };

  before(async () => {
    // The package has a term count of 0, so its sale gets no expiry date from a term. Tests that
    // need one pass it themselves.
    const template = {
      name: 'Spring',
      total_cost: 199.95,
      count_sessions: 2,
      count_classes: 0,
      package_term_count: 0,
      package_term_period: '7',
      discounts_ids: [packageCode],
      allow_purchase: 1,
    };
    assert.equal((await owner.set('service_package', template)).success, true);
  });

  it('are charged once, and removed and restored together with their charge', async () => {
    assert.equal((await assign()).success, true);
    const [row] = await loadHoldings('client_packages');
    // 199.95 less 15 percent is 169.9575, which is rounded to 169.96.
    assert.deepEqual([row?.['owing'], await money()], [169.96, '169.96 0.00']);
    const [holder] = await owner.get('service_active_clients', {
      mode: 'packages',
      service_id: row?.['package_id'],
    });
    assert.deepEqual([holder.cost, holder.sessions, holder.classes], ['$169.96', '2 left from 2', '']);

    await manage('cancel');
    // Cancelling ends the package but keeps its charge, while deleting takes the charge away too.
    assert.equal(await money(), '169.96 0.00');
    await manage('delete');
    // Deleting and restoring are each sent twice, as a repeated request must not remove or add the
    // charge a second time.
    await manage('delete');
    assert.equal(await money(), '0.00 0.00');
    assert.equal((await loadHoldings('client_packages', 'history'))[0]?.['deleted'], 1);
    await manage('restore');
    await manage('restore');
    assert.equal(await money(), '169.96 0.00');

    const [{ charge_id }] = await owner.get('transactions', { transaction_client_id: [client_id] });
    // The charge is corrected from 169.96 to 75.55. Deleting and restoring afterwards must bring
    // back the corrected amount, not the price of the sale.
    await owner.set('client_charge', { charge_id, client_id, created: today, charge: 75.55 });
    for (const mode of ['delete', 'restore']) await manage(mode);
    assert.equal(await money(), '75.55 0.00');
  });

  it('expire on the chosen day in any season', async () => {
    // Months count from 0 here, so 6 is July. The request holds midnight UTC in seconds, and it
    // must become 1 July although the sale is in March, when the local offset can differ.
    await assign({ expiry_date_ts: Date.UTC(2026, 6, 1) / 1000 });
    assert.equal((await loadHoldings('client_packages'))[0]?.['expiry_date'], '2026-07-01');
    // The expiry date is exclusive: the package can still be used on 30 June and has ended on 1
    // July.
    today = '2026-06-30';
    assert.equal((await loadHoldings('client_packages')).length, 1);
    today = '2026-07-01';
    assert.equal((await loadHoldings('client_packages')).length, 0);
    assert.equal((await loadHoldings('client_packages', 'history'))[0]?.['type'], 'finished');
  });

  for (const what of ['removed from the catalogue', 'sold by an older version'])
    it(`that last a month renew on the same day of each month: ${what}`, async () => {
      const term = { package_term_count: 1, package_term_period: '30' };
      await owner.set('service_package', { name: 'Monthly', total_cost: 90, count_classes: 4, ...term });
      const [monthly] = (await owner.get('services_packages')).filter(({ name }: Row) => name === 'Monthly');
      const expiry_date_ts = Date.UTC(2026, 3, 10) / 1000;
      // Month 3 is April, so the package expires one month after the sale. The discount is cleared
      // because the default code belongs to the other package.
      await assign({ package_id: monthly.id, expiry_date_ts, renew: true }, { discount_id: undefined });
      if (what === 'sold by an older version') {
        const held = clientPackages(ownerContext());
        // Drops the term from the remembered terms, so that the renewal has to manage without it.
        // In the other case the term is remembered, but the catalogue no longer has the package.
        for (const { id, comes_again = {} } of held.where(({ package_id }) => package_id === monthly.id))
          held.change(id, { comes_again: omit(comes_again, 'term') });
      } else await owner.remove('service_package', monthly.id);
      const ends = [];
      // The loop assigns the shared clock itself. Each day is the one on which the package
      // expires, so each request finds its renewal.
      for (today of ['2026-04-10', '2026-05-10', '2026-06-10'])
        ends.push((await loadHoldings('client_packages'))[0]?.['expiry_date']);
      // Adding 30 days would also lead from 10 April to 10 May, but then to 9 June, as May has 31
      // days. The second date is therefore the one that proves that months are counted.
      assert.deepEqual(ends, ['2026-05-10', '2026-06-10', '2026-07-10']);
    });

  it('use a credit for each booking, return it if cancelled, and renew at full price', async () => {
    await assign({ client_id: payer, renew: true, collect_pay_for_auto_renew: 1 });
    const event = (id: string) =>
      ({
        id,
        date: '2026-03-12 10:00:00',
        is_class: 0,
        description: `No. <${id}>`,
        session_type_id: '',
      }) as const;
    // Takes the credit twice for the same event, which must use up just one.
    const take = (id: string) => {
      const context = ownerContext();
      const [credit] = creditsFor(context, payer, event(id));
      assert.ok(credit);
      takeCredit(context, payer, credit, event(id));
      takeCredit(context, payer, credit, event(id));
      return credit;
    };
    const left = async () =>
      (await loadHoldings('client_packages', 'active', payer)).map((row) => row['count_sessions_leave']);

    const credit = take('1');
    assert.deepEqual(await left(), [1]);
    giveBackCredit(ownerContext(), credit, event('1'));
    // Giving a credit back is repeated as well: the package must return to 2 credits, not 3.
    giveBackCredit(ownerContext(), credit, event('1'));
    assert.deepEqual(await left(), [2]);
    // The package has sessions but no classes, so it offers nothing for a class.
    assert.deepEqual(creditsFor(ownerContext(), payer, { ...event('3'), is_class: 1 }), []);
    // A credit can't be used by a client who doesn't hold the package, even if its id is known.
    assert.throws(() => takeCredit(ownerContext(), client_id, credit, event('1')));

    take('1');
    const lines = { package_client_id: credit.client_package_id, event_type: 'sessions' };
    // The description is escaped for display, while the bold date is markup that the service adds
    // itself.
    assert.deepEqual(await owner.get('get_package_schedule_data', lines), [
      '<b>12 Mar 2026, 10:00 AM</b> No. &lt;1&gt;',
    ]);
    take('2');
    // The second booking uses the last credit, so the 2 shown here belong to the renewal.
    assert.deepEqual(await left(), [2]);
    // The sale at 169.96 and the renewal at the full 199.95 make 369.91. Just the renewal is taken
    // from the card.
    assert.equal(await money(payer), '369.91 199.95');

    await assign({ expiry_date_ts: Date.UTC(2026, 2, 13) / 1000 });
    today = '2026-03-13';
    assert.equal((await loadHoldings('client_packages')).length, 0);
    // Asks on 13 March, when the package has expired. It must still pay for a session on the 12th,
    // but not for one on the 13th.
    const offered = (date: string) => creditsFor(ownerContext(), client_id, { ...event('4'), date }).length;
    assert.deepEqual([offered('2026-03-12 10:00:00'), offered('2026-03-13 10:00:00')], [1, 0]);
  });

  const useCredit = (id: string) => {
    const [credit] = creditsFor(ownerContext(), client_id, sessionOf(id));
    assert.ok(credit);
    takeCredit(ownerContext(), client_id, credit, sessionOf(id));
    return credit;
  };
  // What happens to a renewal before the old package gets its credit back. Left untouched, it is
  // undone; after each of the other changes it has to stay, as undoing it would lose a correction,
  // a booking or an invoiced item.
  const renewed: Readonly<Record<string, (id: string) => unknown>> = {
    untouched: () => undefined,
    'charged less': async (item_id) => {
      // The charge is found by the renewal's id, so the first sale keeps its amount.
      const [charge] = charges(ownerContext()).where((other) => other.item_id === item_id);
      const corrected = { charge_id: charge?.id, client_id, created: today, charge: 99 };
      assert.ok((await owner.set('client_charge', corrected)).success);
    },
    // Both credits of the old package are used by now, so this one comes from the renewal.
    used: () => useCredit('3'),
    corrected: (package_client_id) =>
      owner.set('package_management', {
        package_client_id,
        mode: 'update_credits_count',
        event_type: 'sessions',
        credits_count: 12,
      }),
    invoiced: async (id) => {
      const [item] = await owner.get('invoice_items', { cid: client_id, packages_ids: [id] });
      const days = { invoice_date: '2026-03-10 08:00:00', due_date: '2026-03-24' };
      const invoice_charges = [{ ...item, charge: item.cost }];
      await owner.set('invoice', { client_id, ...days, tax_deduct_type: 'inclusive', invoice_charges });
    },
  };
  for (const [what, change] of Object.entries(renewed)) {
    const isUndone = what === 'untouched';
    it(`${isUndone ? 'undo' : 'keep'} a renewal that is ${what} if a credit is returned`, async () => {
      // The renewal is paid by hand, as one with planned payments would stay in any case.
      await assign({ renew: true });
      const before = await money();
      useCredit('1');
      // With 2 credits in the package, this booking uses the last one and makes it renew.
      const last = useCredit('2');
      const [next] = await loadHoldings('client_packages');
      await change(next?.id ?? '');
      const after = await money();
      giveBackCredit(ownerContext(), last, sessionOf('2'));
      const renews = (await loadHoldings('client_packages')).map(({ renew }) => renew);
      // Undone, the old package is the only one left and renews again, and the charges are as
      // before. Otherwise both are active, but just the renewal goes on renewing, and the charges
      // stay as they were.
      assert.deepEqual([renews, await money()], isUndone ? [[1], before] : [[1, 0], after]);
    });
  }

  const byCard = { renew: true, collect_pay_for_auto_renew: 1 };
  // Each row holds the words for the title, the terms of the sale, the steps before restoring, and
  // the expected renewal flag and number of payments afterwards.
  for (const [what, terms, modes, renewal] of [
    ['by card', byCard, ['cancel'], [1, 1]],
    ['by card', byCard, ['cancel', 'delete'], [1, 1]],
    ['by hand', { renew: true }, ['cancel'], [1, 0]],
    ['only if they did before', {}, ['cancel'], [0, 0]],
  ] as const)
    it(`renew ${what} if restored after ${modes.join(' and ')}`, async () => {
      await assign(terms);
      for (const mode of modes) await manage(mode);
      const [cancelled] = await loadHoldings('client_packages', 'history');
      // Cancelling switches the renewal off in the row, so restoring has to know from elsewhere
      // that it was on. The note must announce it beforehand.
      assert.equal(cancelled?.['renew'], 0);
      assert.equal(String(cancelled['restore_note']).startsWith('It will renew again'), renewal[0] === 1);
      await manage('restore');
      const [restored] = await loadHoldings('client_packages');
      assert.deepEqual([restored?.['renew'], restored?.['renewal_payments']], renewal);
    });

  it('renew in as many payments as before after renewals were off or paid by hand', async () => {
    await assign({
      renew: true,
      reccuring_payment_for_package_count: 4,
      reccuring_payment_for_package_period: 'Weekly',
    });
    // Switches the renewal on or off and returns how many payments the next one would have.
    // Without the last argument it is paid by hand.
    const renewsIn = async (renew: boolean, collect_pay_for_auto_renew?: boolean) => {
      assert.ok((await manage('renew', { renew, collect_pay_for_auto_renew })).success);
      return (await loadHoldings('client_packages'))[0]?.['renewal_payments'];
    };
    // Switching off shows 0 payments, but switching on again by card brings back the 4 from the
    // sale.
    assert.deepEqual([await renewsIn(false), await renewsIn(true, true)], [0, 4]);
    assert.deepEqual([await renewsIn(false), await renewsIn(true), await renewsIn(false)], [0, 0, 0]);
    for (const mode of ['cancel', 'restore']) await manage(mode);
    // The 4 payments must also survive a spell of paying by hand followed by cancelling and
    // restoring.
    assert.equal(await renewsIn(true, true), 4);
  });

  for (const [how, spares] of [
    ['renewed', 0],
    ['passed their renewal on', 1],
  ] as const)
    it(`don't renew twice if they are restored after they have ${how}`, async () => {
      await assign({ renew: true });
      // With another package of the same kind that has credits, the used-up one hands its renewal
      // over instead of being sold again.
      for (let spare = 0; spare < spares; spare++) await assign();
      for (const id of ['1', '2']) useCredit(id);
      const [{ id: package_client_id } = {}] = await loadHoldings('client_packages', 'history');
      // The id is passed on purpose: without it the request would go to an active package, not to
      // the one that has ended.
      await manage('restore', { package_client_id });
      const renewing = (await loadHoldings('client_packages')).filter(({ renew }) => renew);
      // The restored package must not renew as well, or the client would be charged twice for what
      // was one renewal.
      assert.equal(renewing.length, 1);
      assert.notEqual(renewing[0]?.id, package_client_id);
    });

  it('say before their last credit what the renewal costs and how it is paid', async () => {
    const split = { reccuring_payment_for_package_count: 3, reccuring_payment_for_package_period: 'Weekly' };
    // Each case has the type of the stored payment method, the terms of the sale and the expected
    // words. Planned payments without a stored method are announced as added to the amount owed,
    // and no renewal gives no text.
    const cases: [string | null, object, string | undefined][] = [
      ['stripe', { collect_pay_for_auto_renew: 1 }, 'taken from the stored credit card'],
      ['gocardless', { collect_pay_for_auto_renew: 1 }, 'taken from the stored bank account'],
      ['stripe', split, 'taken from the stored credit card, in 3 weekly payments'],
      [null, { collect_pay_for_auto_renew: 1 }, 'added to the amount owed'],
      ['stripe', {}, 'added to the amount owed'],
      ['stripe', { renew: false }, undefined],
    ];
    for (const [type, terms, payment] of cases) {
      await assign({ client_id: payer, renew: true, ...terms }, { count_sessions: 1 });
      // The type is changed after the sale, so the text has to follow what is stored when it is
      // asked for.
      ownerContext().clients.change(payer, { force_clientpay_type: type });
      const [sold] = clientPackages(ownerContext()).where((one) => one.client_id === payer && isRunning(one));
      assert.ok(sold);
      const renewal = renewalOf(ownerContext(), sold, false);
      assert.equal(renewal?.payment, payment);
      // Removed so that the next case finds its own package as the first running one.
      clientPackages(ownerContext()).remove(sold.id);
    }
  });

  it('renew only when others of the same kind have no credits left', async () => {
    const rows = async () =>
      (await loadHoldings('client_packages')).map((row) => [row['count_sessions_leave'], row['renew']]);
    await assign({ renew: true });
    await assign();
    const before = await money();
    // Uses up the first package. The second still has credits, so it takes over the renewal and
    // nothing is charged.
    for (const id of ['1', '2']) useCredit(id);
    assert.deepEqual([await rows(), await money()], [[[2, 1]], before]);
    // Now no credits are left in either, so the package is sold again: one row with 2 credits,
    // which will renew too, and a higher amount charged.
    for (const id of ['3', '4']) useCredit(id);
    assert.deepEqual(await rows(), [[2, 1]]);
    assert.notEqual(await money(), before);
  });

  it('all renew when they expire, e.g. those of two children, but only one for a single client', async () => {
    // Gives the first client a family, so two equal packages on the account can be meant for two
    // people.
    await owner.set('add_family_account', { parent_client_id: payer, first: 'Tim', last: 'Test' });
    const terms = { renew: true, expiry_date_ts: Date.UTC(2026, 3, 10) / 1000 };
    for (const id of [payer, payer, client_id, client_id]) await assign({ ...terms, client_id: id });
    today = '2026-04-10';
    const datesOf = async (id: string) =>
      (await loadHoldings('client_packages', 'active', id)).map((row) => row['expiry_date']);
    // The packages ran for 31 days, from 10 March to 10 April. They have no term in months, so the
    // renewals also get 31 days and end on 11 May.
    assert.deepEqual(await datesOf(payer), ['2026-05-11', '2026-05-11']);
    // For a client without a family, one of the two renewals is enough.
    assert.deepEqual(await datesOf(client_id), ['2026-05-11']);
  });

  const stored = "paid from the client's stored payment method.";
  // Each row has how the renewal is paid, the value sent for it, the note on the package itself
  // and the end of the note on the package that takes the renewal over.
  for (const [how, collected, ownNote, passedOn] of [
    ['by card', 1, `Renewals are ${stored}`, stored],
    ['by hand', 0, '', 'paid by hand.'],
  ] as const)
    it(`show the terms of a renewal paid ${how} that they took over, until it is undone`, async () => {
      // Without a discount the renewal costs the same as the sale, so the package's own note
      // doesn't need to repeat its name and price.
      const sold = { package_name: 'Ten', owing: 150, count_sessions: 1, discount_id: null };
      await assign({ client_id: payer, renew: true, collect_pay_for_auto_renew: collected }, sold);
      const notes = async () =>
        (await loadHoldings('client_packages', 'active', payer)).map((row) => [
          ...[row['name'], row['renew'], row['text_for_collect_pay_for_auto_renew']],
        ]);
      const ten = ['Ten', 1, ownNote];
      assert.deepEqual(await notes(), [ten]);
      // Fetched before the free package is sold, so that the credit is sure to come from the first
      // one.
      const [credit] = creditsFor(ownerContext(), payer, sessionOf('1'));
      assert.ok(credit);
      await assign({ client_id: payer }, { package_name: 'Trial', owing: 0, count_sessions: 1 });
      takeCredit(ownerContext(), payer, credit, sessionOf('1'));
      // The free package takes over the renewal but not the price: its note has to name the other
      // package and its $150.00.
      assert.deepEqual(await notes(), [['Trial', 1, `Renews as <b>Ten</b> for <b>$150.00</b>, ${passedOn}`]]);
      giveBackCredit(ownerContext(), { ...credit, client_id: payer }, sessionOf('1'));
      // Giving the credit back returns the renewal to the first package and clears the note of the
      // other. Sorting makes the result independent of the order in which the rows are listed.
      assert.deepEqual((await notes()).sort(), [ten, ['Trial', 0, '']]);
    });

  it("pay for past bookings when their client is removed, and don't renew", async () => {
    await assign({ renew: true }, { count_sessions: 1 });
    // The session lies one day in the past and hasn't been settled yet, so the credit is still
    // unused when the client is removed.
    await save(owner, newClass({ is_class: false, date: '2026-03-09', cost: 80, clients: [client_id] }));
    const { result } = await owner.ask('delete', 'client', { delete_id: client_id });
    // The credit covers the session, so its cost of 80 isn't added. The package is used up by
    // that, but the 199.95 of a renewal must not be added either.
    assert.equal(result.client.owing, 169.96);
  });

  it('pay for past bookings of the family when its master account is removed', async () => {
    await assign({}, { count_sessions: 1 });
    await owner.set('add_family_account', { parent_client_id: client_id, first: 'Tim', last: 'Test' });
    const family: Row[] = await owner.get('get_list_family_accounts', { client_id });
    const child = family.find(({ first }) => first === 'Tim')?.id;
    const session = { is_class: false, cost: 80, clients: [child] };
    // The credit pays for the earlier session, even if it was added later.
    const open = await save(owner, newClass({ ...session, date: '2026-03-09' }));
    const paid = await save(owner, newClass({ ...session, date: '2026-03-08' }));
    // 169.96 is what the master account owes for the package. Its one credit can pay for just one
    // of the child's two sessions.
    assert.equal((await owner.removeClient(client_id, 169.96)).result.success, true);
    const settled = async (event_id: string) => {
      const { event_clients } = await owner.get('reconcile_event_data', { event_id });
      return [event_clients[0].is_reconciled, event_clients[0].charged];
    };
    // The session on the 8th is settled at no charge, while that on the 9th stays open at its
    // price of 80.
    assert.deepEqual(
      [await settled(paid.id), await settled(open.id)],
      [
        [1, 0],
        [0, 80],
      ],
    );
    assert.equal(await money(child), '0.00 0.00');
    const attendance = await owner.get('get_event_clients_attendance', { event_id: paid.id });
    // The package is gone together with its client, so the title has to do without its name.
    assert.equal(attendance.clients[0].reconcile_title, 'with 1 credit from a deleted package');
    // Otherwise the child would have to pay for it again.
    assert.match(
      (await owner.set('unreconcile_event', { event_id: paid.id })).error,
      /client who paid has been removed/,
    );
  });

  it('collect only the unpaid part of a renewal from a new card', async () => {
    const store = (force_clientpay_type: string | null) =>
      ownerContext().clients.change(payer, { force_clientpay_type });
    const expiry_date_ts = Date.UTC(2026, 2, 13) / 1000;
    // The package expires on 13 March and its renewal is to be paid by card, but the card is taken
    // away before that day.
    await assign({ client_id: payer, renew: true, collect_pay_for_auto_renew: 1, expiry_date_ts });
    store(null);
    today = '2026-03-13';
    // The sale at 169.96 and the renewal at 199.95 are both charged, and nothing could be
    // collected.
    assert.equal(await money(payer), '369.91 0.00');
    // 300 in cash covers the sale and 130.04 of the renewal, which leaves 69.91.
    await owner.set('payment', { client_id: payer, amount: 300, type: 'cash', date: '2026-03-13 10:00:00' });
    store('stripe');
    today = '2026-03-14';
    // The card is charged 69.91, which brings the payments to exactly 369.91. Collecting the whole
    // instalment of 199.95 would take too much.
    assert.equal(await money(payer), '369.91 369.91');
  });

  it("list the bookings that they won't pay for once they are changed or cancelled", async () => {
    await assign({}, { count_classes: 2 });
    const [held] = await loadHoldings('client_packages');
    const clients = [client_id];
    const { id: event_id } = await save(owner, newClass({ date: '2026-03-12', clients }));
    // Links the class on the 12th to the package, which therefore pays for it already. The later
    // class is just booked.
    await owner.set('save_subs', { event_id, subs: { [client_id]: { client_package_id: held?.id } } });
    await save(owner, newClass({ date: '2026-03-19', clients }));
    const ask_booked = 1;
    // One class credit instead of 2 is enough for the class on the 12th, but not for the one on
    // the 19th.
    const edited = { ...held, package_name: 'Spring', count_classes: 1, expiry_date: null, ask_booked };
    // Four ways of ending or reducing the package, asked one after the other. Each answer has to
    // list the class on the 19th, which would lose its credit.
    const replies = [
      await manage('cancel', { ask_booked }),
      await manage('set_expiry_date', { expiry_date: '2026-03-18', ask_booked }),
      await manage('update_credits_count', { event_type: 'classes', credits_count: 1, ask_booked }),
      await owner.set('update_client_package', edited),
    ];
    for (const { booked } of replies) assert.deepEqual(booked, ['Circuit, Thu 19 Mar 2026, 6:00 PM']);
    // With the question switched off, the cancellation goes through although a booking is
    // affected.
    assert.equal((await manage('cancel', { ask_booked: 0 })).success, true);
  });

  it('list the bookings after their renewal if they are no longer renewed', async () => {
    await assign({ renew: true, expiry_date_ts: Date.UTC(2026, 2, 18) / 1000 }, { count_classes: 2 });
    for (const date of ['2026-03-12', '2026-03-19', '2026-04-02'])
      await save(owner, newClass({ date, clients: [client_id] }));
    // The package ends on 18 March, so it still pays for the class on the 12th. The two later ones
    // counted on the renewal.
    const later = ['Circuit, Thu 19 Mar 2026, 6:00 PM', 'Circuit, Thu 2 Apr 2026, 6:00 PM'];
    assert.deepEqual((await manage('renew', { renew: 0, ask_booked: 1 })).booked, later);
  });

  it('show the name that they were given for a client', async () => {
    await assign({}, { package_name: 'Welcome back' });
    const [sold] = await loadHoldings('client_packages');
    assert.equal(sold?.['package_name'], 'Welcome back');
    await owner.set('update_client_package', { ...sold, package_name: 'Ten with Sofia', expiry_date: null });
    const [renamed] = await loadHoldings('client_packages');
    // Renaming changes the name for this client, while the original name stays that of the
    // catalogue.
    assert.deepEqual([renamed?.['package_name'], renamed?.['original_name']], ['Ten with Sofia', 'Spring']);
  });

  it('reject invalid changes', async () => {
    await assign();
    const before = await loadHoldings('client_packages');
    for (const [mode, values] of [
      ['set_expiry_date', { expiry_date: '2026-03-10' }],
      ['set_expiry_date', { expiry_date: 'soon' }],
      ['nonsense', {}],
    ] as const)
      assert.ok((await manage(mode, values)).error, JSON.stringify([mode, values]));
    await refused('update_client_package', { ...before[0], package_name: '' });
    // The discount exists, but it is one for memberships.
    assert.ok((await assign({}, { discount_id })).error);
    // Collecting at once needs a stored payment method, which this client doesn't have.
    assert.ok((await assign({ collect_pay_now_for_package: 1 })).error);
    // The rejected requests must leave no trace, neither in the package nor in the account.
    assert.deepEqual(await loadHoldings('client_packages'), before);
    assert.equal(await money(), '169.96 0.00');
  });
});

describe('memberships', () => {
  // Sells four weeks at 20 each from today on, with one session a week and unlimited classes, for
  // which the number is -1. The arguments work as for packages: first the request, then the terms
  // of the sale.
  const assign = async (values: object = {}, custom: object = {}) => {
    const [service] = await owner.get('services_memberships');
    return owner.set('assign_membership', {
      client_id,
      membership_id: service.id,
      start_date: today,
      payment_category_id: '',
      custom_fields: {
        membership_name: 'Gold for Ada',
        membership_description: '',
        term_count: 4,
        term_period: '7',
        owing: 20,
        count_sessions: 1,
        count_sessions_period: '7',
        count_classes: -1,
        count_classes_period: '7',
        excluded_timeframes: [],
        ...custom,
      },
      ...values,
    });
  };
  // Looks for an active membership first and then in the history, so tests can keep using it after
  // the membership has ended.
  const first = async (id = client_id) => {
    const [row] = [
      ...(await loadHoldings('client_memberships', 'active', id)),
      ...(await loadHoldings('client_memberships', 'history', id)),
    ];
    assert.ok(row);
    return row;
  };
  const manage = async (mode: string, values: object = {}, id = client_id) =>
    owner.set('membership_management', { membership_client_id: (await first(id)).id, mode, ...values });
  const periods = async (id = client_id): Promise<Row[]> =>
    Object.values(
      await owner.get('membership_payment_periods', { membership_client_id: (await first(id)).id }),
    );
  /** The amount and status of each period. */
  const periodSummary = async (id = client_id) =>
    (await periods(id))
      .map((period) => {
        const words = ['failed', 'paid', 'pending', 'completed', 'deleted', 'is_paused_period'];
        return [period['amount'], ...words.filter((word) => period[word])].join(' ');
      })
      .join(', ');

  it('are charged period by period, and end with the last one', async () => {
    // 20.01 less 15 percent is 17.0085, rounded to 17.01. The excluded timeframe is the third of
    // the four weeks.
    await assign({}, { discount_id, owing: 20.01, excluded_timeframes: ['3'] });
    assert.equal(await money(), '17.01 0.00');
    assert.equal(await periodSummary(), '17.01, 17.01, 17.01 deleted, 17.01');
    today = '2026-03-16';
    // The first week runs from the 10th up to the 17th, so nothing is added on the 16th.
    assert.equal(await money(), '17.01 0.00');
    today = '2026-04-06';
    // 6 April is in the fourth week. With the third one skipped, three weeks at 17.01 make 51.03.
    assert.equal(await money(), '51.03 0.00');
    await owner.set('recurring_period', { membership_period_id: (await periods()).at(-1)?.id, delete: 1 });
    assert.equal(await money(), '34.02 0.00');
    // Removing the last week takes its charge away, but doesn't end the membership early.
    assert.equal((await first())['type'], 'active');
    const { memberships } = await owner.get('clientsummary', { summary_client_id: client_id });
    // The end date is 7 April and exclusive, so people are shown the 6th as the last day.
    assert.equal(memberships[0].duration, 'until 06 Apr, 2026');
    today = '2026-04-07';
    assert.deepEqual([(await first())['type'], (await first())['end_date']], ['finished', '2026-04-07']);
    await manage('delete');
    assert.equal(await money(), '0.00 0.00');
  });

  it('match the account after a price change, a pause, resuming and cancelling', async () => {
    await assign({}, { unlimited_membership: 1 });
    const terms = { term_count: 0, unlimited_membership: true, start_date: today };
    await manage('edit_membership', { ...terms, owing: 25 });
    // The running period keeps its price.
    assert.equal(await money(), '20.00 0.00');
    assert.equal((await first())['owing'], 25);

    today = '2026-03-18';
    // The second week began on 17 March at the new price: 20 and 25 make 45.
    assert.equal(await money(), '45.00 0.00');
    // Skips the ended week and the running one. The next two are those from 24 March and from 31
    // March.
    const [, , next, second] = await periods();
    await manage('set_recurring_item_amount', { recurring_item_id: next?.id, recurring_item_amount: 10 });
    await owner.set('recurring_period', { membership_period_id: second?.id, delete: 1, skip_charge: 0 });
    // Joining without a separator puts a comma between the parts but no space, unlike the summary
    // itself.
    assert.equal((await periodSummary()).split(', ').slice(0, 5).join(), '20 completed,25,10,25 deleted,25');

    // Pausing from and to the same period pauses exactly that week. It is still ahead, so the
    // membership isn't paused yet and just shows the planned dates.
    await manage('pause', { set_pause_dates: true, pause_from_id: next?.id, pause_to_id: next?.id });
    const planned = await first();
    assert.deepEqual(
      [planned['is_paused'], planned['pause_date_from'], planned['pause_date_to']],
      [0, next?.['period_start'], next?.['period_end']],
    );
    assert.match(await periodSummary(), /^20 completed, 25, 10 is_paused_period, 25 deleted, 25,/);
    today = '2026-03-25';
    const paused = await first();
    // Inside the paused week no classes are left, although they are otherwise unlimited, and its
    // 10 isn't charged.
    assert.deepEqual(
      [paused['type'], paused['count_classes_leave'], await money()],
      ['paused', 0, '45.00 0.00'],
    );
    await manage('resume');
    assert.equal((await first())['type'], 'active');
    // A period that began during the pause stays free.
    assert.match(await periodSummary(), /10 is_paused_period, 25 deleted, 25,/);
    today = '2026-04-08';
    // 8 April is in the fifth week. The third was paused and the fourth skipped, so just 25 is
    // added to the 45.
    assert.equal(await money(), '70.00 0.00');

    await manage('cancel');
    today = '2026-06-01';
    assert.equal(await money(), '70.00 0.00');
    // A cancelled membership can't be resumed as if it were paused.
    assert.ok((await manage('resume')).error);
    const request = { membership_client_id: (await first()).id, event_type: 'sessions' };
    const { is_unlimited_period, renew_periods } = await owner.get('get_membership_schedule_data', request);
    // The weeks that had begun before the cancellation are kept, including the paused and the
    // skipped one: those from 10, 17, 24 and 31 March and 7 April.
    assert.deepEqual([is_unlimited_period, renew_periods.length], [0, 5]);
  });

  // Tells how many credits a booking on each day could use, with 0 if nothing is offered. It takes
  // none, so it can be asked repeatedly.
  const leftOn = (days: readonly string[], is_class: 0 | 1 = 0) =>
    days.map(
      (day) => creditsFor(ownerContext(), client_id, { ...sessionOf('', day), is_class })[0]?.left ?? 0,
    );

  // Each row has the number sold, the numbers entered one after another, the credits expected on
  // three days and the day from which there are fewer. Months begin on the 10th, so on 15 April
  // the running one ends on 10 May. More credits count at once, fewer from the next month on, and
  // past months keep theirs. In the last row credits are weekly but paid monthly: the first credit
  // week that begins after 10 May starts on the 12th.
  for (const [what, before, counts, left, fewerFrom, terms = {}, day = '2026-04-15'] of [
    ['fewer from the next month on', 8, [4], [8, 8, 4], '2026-05-10'],
    ['more at once', 8, [10], [8, 10, 10], null],
    ['the earlier number again', 8, [4, 8], [8, 8, 8], null],
    ['fewer, but more than first entered', 8, [4, 6], [8, 8, 6], '2026-05-10'],
    ['more after all', 8, [4, 10], [8, 10, 10], null],
    ['fewer after more', 8, [10, 4], [8, 10, 4], '2026-05-10'],
    ['unlimited at once', 8, [4, -1], [8, -1, -1], null],
    ['a limit from the next month on', -1, [4], [-1, -1, 4], '2026-05-10'],
    ['fewer a month if paid weekly', 8, [4], [8, 8, 4], '2026-05-10', { term_period: '7' }, '2026-05-06'],
    ['fewer a week after a paid month', 2, [1], [2, 2, 1], '2026-05-12', { count_sessions_period: '7' }],
  ] as const)
    it(`give ${what} when the number of credits is changed`, async () => {
      const monthly = { term_period: '30', count_sessions_period: '30', count_classes_period: '30' };
      const custom = { unlimited_membership: 1, count_sessions: before, count_classes: 3 };
      await assign({}, { ...custom, ...monthly, ...terms });
      today = day;
      // Classes go from 3 to 2 in each case, so changes to the sessions are shown not to affect
      // them.
      await manage('set_credits', { event_type: 'classes', credits_count: 2 });
      for (const credits_count of counts)
        await manage('set_credits', { event_type: 'sessions', credits_count });
      // One day each in the month that has ended, in the running one and in the next.
      const days = ['2026-04-09', '2026-05-09', '2026-05-13'];
      assert.deepEqual([leftOn(days), leftOn(days, 1)], [left, [3, 3, 2]]);
      assert.partialDeepStrictEqual(await first(), {
        count_sessions: counts.at(-1),
        fewer_sessions_from: fewerFrom,
        count_classes: 2,
        fewer_classes_from: '2026-05-10',
      });
    });

  it('are invoiced with the credits that each period had', async () => {
    await assign({}, { count_sessions: 8 });
    today = '2026-03-11';
    await manage('set_credits', { event_type: 'sessions', credits_count: 4 });
    today = '2026-03-17';
    const rows: Row[] = await owner.get('client_invoice_memberships', { client_id, page: 1 });
    // The first week was sold with 8 credits, and the reduction on its second day applies from the
    // following week. An invoice must show both numbers, not the latest one twice.
    assert.deepEqual(rows.map(({ sessions }) => sessions).sort(), ['4', '8']);
  });

  it('give fewer credits from the start if the number is corrected on the day of the sale', async () => {
    // Starts a week before the day of the sale, so one week has already ended when the number is
    // corrected.
    await assign({ start_date: '2026-03-03' }, { count_sessions: 40 });
    await manage('set_credits', { event_type: 'sessions', credits_count: 4 });
    // A correction on the day of the sale also reaches the week that has ended. The usual rule
    // would leave that week at 40.
    assert.deepEqual(leftOn(['2026-03-03', '2026-03-10']), [4, 4]);
  });

  it('give another number of credits from the start if they have yet to begin', async () => {
    await assign({ start_date: '2026-03-20' }, { count_sessions: 2 });
    await manage('set_credits', { event_type: 'sessions', credits_count: 1 });
    // No credits can have been used before the start, so the lower number applies to the first
    // week as well.
    assert.deepEqual(leftOn(['2026-03-20', '2026-03-27']), [1, 1]);
  });

  it('keep credits for another month until that month ends, also if it began on the 31st', async () => {
    await assign(
      { start_date: '2026-01-31' },
      { term_period: '30', count_sessions: 2, count_sessions_period: '30' },
    );
    // Sets the rules for keeping unused credits directly on the record: they are kept, but just
    // for one more period.
    clientMemberships(ownerContext()).change(String((await first())['id']), {
      is_accumulate_membership: 1,
      is_accumulate_membership_has_expire: 1,
      accumulate_membership_expire_periods: 1,
    });
    // The months begin on 31 January, 28 February and 31 March. On 30 March the 2 credits kept
    // from the first month add to the 2 of the second. On the 31st the first month's credits are
    // gone, which would come too early if the month were taken to end on the 28th or 30th.
    assert.deepEqual(leftOn(['2026-03-30', '2026-03-31']), [4, 2]);
  });

  it('pay for a moved session with a credit of its new week, or of its old one if none is left', async () => {
    await assign();
    const { id: membership_client_id } = await first();
    const booking = { client_id, client_package_id: null, client_membership_id: membership_client_id };
    // There is one credit a week, so the two sessions use up the weeks from 10 March and from 17
    // March.
    takeCredit(ownerContext(), client_id, booking, sessionOf('1', '2026-03-12'));
    takeCredit(ownerContext(), client_id, booking, sessionOf('2', '2026-03-19'));
    const request = { membership_client_id, event_type: 'sessions' };
    // Each row has the new day of the first session, the credits left in three weeks and the
    // sessions listed under each week. On the 20th and 21st the new week's credit is already used
    // by the other session, so the old week goes on paying. On the 26th there is a free one, and
    // the old week gets its credit back.
    for (const [day, left, listed] of [
      ['2026-03-20', [0, 0, 1], [['20'], ['19'], []]],
      ['2026-03-21', [0, 0, 1], [['21'], ['19'], []]],
      ['2026-03-26', [1, 0, 0], [[], ['19'], ['26']]],
    ] as const) {
      moveCredit(ownerContext(), booking, sessionOf('1', day));
      assert.deepEqual(leftOn(['2026-03-12', '2026-03-19', '2026-03-26']), left);
      const { renew_periods } = await owner.get('get_membership_schedule_data', request);
      // Reduces the formatted events of a week to their days in March, such as "19".
      const days = renew_periods.map(
        ({ used_events_f }: Row) => String(used_events_f).match(/\d\d(?= Mar)/g) ?? [],
      );
      assert.deepEqual(days.slice(0, 3), listed);
    }
  });

  it('use all credits of the new week if a session with several family members is moved', async () => {
    await assign({}, { count_sessions: 2 });
    const { id: client_membership_id } = await first();
    await owner.set('add_family_account', { parent_client_id: client_id, first: 'Tim', last: 'Test' });
    const family: Row[] = await owner.get('get_list_family_accounts', { client_id });
    const ids = [client_id, family.find((member) => member['first'] === 'Tim')?.id ?? ''];
    const bookings = ids.map((id) => ({ client_id: id, client_package_id: null, client_membership_id }));
    // Takes credits for the first members of the family, as many as the count says, each with a
    // booking of their own for the same session.
    const take = (id: string, day: string, count: number) => {
      for (const booking of bookings.slice(0, count))
        takeCredit(ownerContext(), booking.client_id, booking, sessionOf(id, day));
    };
    take('1', '2026-03-12', 2);
    take('2', '2026-03-19', 1);
    // The new week has 2 credits, and the other session uses one. One of the two moved bookings
    // gets the last credit, and the other keeps that of the old week.
    for (const booking of bookings) moveCredit(ownerContext(), booking, sessionOf('1', '2026-03-20'));
    // Leaving both bookings on the old week would give 0 and 1 here instead.
    assert.deepEqual(leftOn(['2026-03-12', '2026-03-19']), [1, 0]);
  });

  it('are paid by card if they are linked, and a failed period is paid once', async () => {
    const linked = { client_id: payer, connect_rec_payment: true };
    // A membership can't be linked to a card if the client has none.
    assert.ok((await assign({ connect_rec_payment: true })).error);
    await assign(linked);
    assert.equal(await money(payer), '20.00 20.00');
    // Taking the card away makes the payment for the second week fail on 17 March.
    ownerContext().clients.change(payer, { force_clientpay_type: null });
    today = '2026-03-17';
    assert.equal(await periodSummary(payer), '20 paid completed, 20 failed, 20, 20');
    const item_id = (await periods(payer))[1]?.id;
    await refused('retry_charge', { item_id });
    const terms = { term_count: 4, unlimited_membership: false, start_date: '2026-03-10' };
    await manage('edit_membership', { ...terms, owing: 15 }, payer);
    // The new price applies to weeks that have yet to begin. The failed one has begun and stays at
    // 20.
    assert.equal(await periodSummary(payer), '20 paid completed, 20 failed, 15, 15');
    ownerContext().clients.change(payer, { force_clientpay_type: 'stripe' });
    // Retrying a period that was skipped since restores it.
    await owner.set('recurring_period', { membership_period_id: item_id, delete: 1, skip_charge: 1 });
    assert.match(await periodSummary(payer), /, 20 failed deleted,/);
    // The retry collects the 20 of that week, not the new price of 15, and the week is no longer
    // skipped.
    assert.equal((await owner.set('retry_charge', { item_id })).success, '$20.00 has been paid');
    // Once it is paid, another retry must not collect it again.
    await refused('retry_charge', { item_id });
    assert.equal(await money(payer), '40.00 40.00');
    assert.equal(await periodSummary(payer), '20 paid completed, 20 paid completed, 15, 15');
  });

  it('keep the amount of a corrected charge even if its period still has the old one', async () => {
    await assign();
    const [charge] = charges(ownerContext()).where((other) => other.client_id === client_id);
    // Changes the charge behind the service's back, so the period still says 20 and the two
    // disagree.
    charges(ownerContext()).change(charge?.id, { amount: 12.5 });
    today = '2026-03-11';
    assert.equal(await money(), '12.50 0.00');
    // A change of credits has nothing to do with the price, and must not write the period's 20
    // back to the charge.
    await manage('set_credits', { event_type: 'classes', credits_count: 3 });
    assert.equal(await money(), '12.50 0.00');
  });

  it('keep the amount of a corrected charge on later days and on invoices', async () => {
    await assign();
    const [row] = (await owner.get('transactions', { transaction_client_id: [client_id], page: 1 })) as Row[];
    const charge = { charge_id: row?.id, client_id, created: '2026-03-10 00:00:00', description: 'Less' };
    await owner.set('client_charge', { ...charge, charge: 12.5 });
    // The costs on the list of what can be invoiced, which must agree with the account.
    const billed = async (): Promise<string> =>
      (await owner.get('client_invoice_memberships', { client_id, invoiced_filter: 'all', page: 1 }))
        .map(({ cost }: Row) => cost)
        .join();
    assert.deepEqual([await money(), await billed()], ['12.50 0.00', '$12.50']);
    today = '2026-03-11';
    const [, next] = await periods();
    await owner.set('recurring_period', { membership_period_id: next?.id, delete: 1, skip_charge: 1 });
    // Skipping the next week and changing the credits both touch the membership while its first
    // charge is corrected. The 12.50 has to survive both, and the period shows it too.
    await manage('set_credits', { event_type: 'classes', credits_count: 3 });
    assert.deepEqual([await money(), await periodSummary()], ['12.50 0.00', '12.5, 20 deleted, 20, 20']);
    await owner.remove('client_charge', row?.id);
    today = '2026-03-12';
    // A charge that was removed must not come back on the next day, although its week is still
    // running.
    assert.deepEqual([await money(), await billed()], ['0.00 0.00', '']);
  });

  it('collect only the unpaid part of the running period when they are linked', async () => {
    // Whatever was paid in cash, the account must end up with 20 paid in total. After 5.50 in
    // cash, 14.50 is left for the card.
    for (const [cash, taken] of [
      [0, '20.00'],
      [20, '20.00'],
      [5.5, '20.00'],
    ] as const) {
      // Each round needs a client of its own, as the new clients for a test are added before the
      // test and not before each round.
      const { new_client } = await owner.set('client', { first: 'Late', last: 'Card', status: 'active' });
      const id = String(new_client.id ?? new_client);
      await assign({ client_id: id });
      if (cash)
        await owner.set('payment', {
          client_id: id,
          amount: cash,
          type: 'cash',
          date: '2026-03-10 10:00:00',
        });
      ownerContext().clients.change(id, { force_clientpay_type: 'stripe' });
      // Sent twice, as linking again must not collect the running week again.
      for (let time = 0; time < 2; time++)
        await manage('setup_recurring_payment', { payment_category_id: '' }, id);
      assert.equal(await money(id), `20.00 ${taken}`, `after ${cash} in cash`);
      today = '2026-03-17';
      // The cash was for the first week, so the second one is collected in full.
      assert.equal(await money(id), '40.00 40.00');
      // Sets the clock back so that the next client's membership also starts on 10 March.
      today = '2026-03-10';
    }
  });

  it('reject invalid changes', async () => {
    await assign();
    const before = [await first(), await periods()];
    // Leaves out the third week and takes the fourth as the last, so that the pause below can end
    // before it begins.
    const [running, next, , last] = await periods();
    const terms = { term_count: 4, owing: 20, unlimited_membership: false, start_date: today };
    for (const [mode, values] of [
      ['edit_membership', { ...terms, term_count: 0 }],
      ['edit_membership', { ...terms, start_date: '2026-03-20' }],
      ['set_start_date', { start_date: '' }],
      ['pause', { set_pause_dates: true, pause_from_id: last?.id, pause_to_id: next?.id }],
      ['setup_recurring_payment', { payment_category_id: '' }],
      ['set_recurring_item_amount', { recurring_item_id: '0', recurring_item_amount: 5 }],
      // A missing or invalid amount must not make it free.
      ...['', null, 'abc', -50, 1e10].flatMap((amount) => [
        [
          'set_recurring_item_amount',
          { recurring_item_id: next?.id, recurring_item_amount: amount },
        ] as const,
        ['edit_membership', { ...terms, owing: amount }] as const,
      ]),
    ] as const)
      assert.ok((await manage(mode, values)).error, JSON.stringify([mode, values]));
    // The running week isn't skipped, so there is nothing to restore. Nor has it failed, so there
    // is nothing to retry.
    await refused('recurring_period', { membership_period_id: running?.id, delete: 0 });
    await refused('retry_charge', { item_id: running?.id });
    // A period code that doesn't exist, no weeks at all, and far too many of them.
    for (const custom of [{ term_period: '9' }, { term_count: 0 }, { term_count: 1e9 }])
      assert.ok((await assign({}, custom)).error, JSON.stringify(custom));
    // A year with swapped digits is still a well-formed date, but would start the membership in
    // the third century.
    assert.ok((await assign({ start_date: '0206-03-10' })).error);
    assert.deepEqual([await first(), await periods()], before);
    assert.equal(await money(), '20.00 0.00');
  });

  it('paid in advance cover the original periods, but none added later', async () => {
    // Uses a membership from the records the service was opened with, as the one sold by the
    // helper isn't paid in advance.
    const [prepaid] = clientMemberships(ownerContext()).where(({ upfront_paid }) => upfront_paid === 1);
    assert.ok(prepaid);
    const { client_id: id, owing, start_date, term_count } = prepaid;
    const terms = { owing, start_date, unlimited_membership: false, term_count: term_count + 1 };
    assert.ok((await manage('edit_membership', terms, id)).success);
    const paid = (await periods(id)).map((period) => period['paid']);
    // With one week or month more than was paid for, the last original period is still paid and
    // the added one isn't.
    assert.deepEqual(paid.slice(-2), [1, 0]);
  });

  it("can be linked in the provider's form, and warn about payments that continue", async () => {
    // Switches the payment provider of the whole business, not just of this test's client.
    const at = (payment_gateway: string) =>
      records.accounts.businesses.change(ownerContext().business.id, { payment_gateway });
    // The warning matters if payments have to be changed elsewhere as well: 1 means that the
    // business has to be told.
    const warns = async () => {
      const id = (await first()).id;
      const answer = await owner.get('checking_before_edit_membership', { membership_client_id: id });
      return answer.need_also_change_payment_message;
    };
    const provider = ownerContext().business.payment_gateway ?? '';
    try {
      at('debitsuccess');
      await assign();
      const { id: membership_client_id, membership_id: service_id } = await first();
      const offer = async () => {
        const holders: Row[] = await owner.get('service_active_clients', { mode: 'memberships', service_id });
        return holders.find(({ id }) => id === membership_client_id)?.['recurring_connected'];
      };
      const card = { mode: 'creditcard', name: 'Ada', ccnumber: '4242', exp_month: '1', exp_year: '2030' };
      const form = { client_id, action: 'add', membership_client_id, ...card };
      assert.ok((await owner.set('manage_debitsuccess', form)).success);
      const { clientpay_debitsuccess_schedule_id: schedule } = await first();
      const { success } = await owner.set('manage_debitsuccess', { client_id, action: 'get' });
      assert.ok(schedule);
      const [sent] = Object.values<Row>(success.ds_schedules);
      // The provider's schedule carries the last day, 6 April, while the membership's own end date
      // is the exclusive 7 April.
      assert.deepEqual([sent?.['ds_id'], sent?.['end_date'], await warns()], [schedule, '06 Apr 2026', 0]);
      today = '2026-03-17';
      // Two weeks are charged by 17 March, and one of them has been paid.
      assert.equal(await money(), '40.00 20.00');

      at('paysmart');
      assert.equal(await warns(), 0);
      const away = { action: 'disconnect_membership', client_id, membership_client_id };
      assert.ok((await owner.set('manage_paysmart', away)).success);
      // Disconnecting removes the link but not the membership, so the warning now appears.
      assert.deepEqual([(await first())['clientpay_connected'], await offer(), await warns()], [0, '', 1]);
    } finally {
      // All tests share the business, so its provider has to be put back even if an assertion
      // above fails.
      at(provider);
    }
  });

  it('can only be changed by the business, and seen by their own client and family', async () => {
    await assign();
    const client = await service.visitor.signIn('client@example.com');
    const { client_id: self } = await client.get('user_logined');
    const [own] = await loadHoldings('client_memberships', 'active', self);
    // True if the periods may be seen. Only the error counts, not what the answer holds.
    const ask = async (id?: string) =>
      (await client.ask('get', 'membership_payment_periods', { membership_client_id: id })).error ===
      undefined;
    const other = (await first()).id;
    assert.deepEqual([await ask(own?.id), await ask(other)], [true, false]);
    // Makes this client a family member of the one who holds the membership, which is enough to
    // see it.
    ownerContext().clients.change(self, { parent_family_account_id: client_id });
    assert.equal(await ask(other), true);
    // This client belongs to the shared records, so the family link must not outlast the test.
    ownerContext().clients.change(self, { parent_family_account_id: null });
    const cancel = { membership_client_id: own?.id, mode: 'cancel' };
    // Seeing a membership doesn't include changing it: a client can't even cancel their own.
    assert.ok((await client.set('membership_management', cancel)).error);
  });

  it('preview their periods', async () => {
    const get_params = { start_date: '2026-01-31', term_count: 2, term_period: '30' };
    // Each period ends on the day the next one begins. February has no 31st, so the first month
    // ends on the 28th, but the next goes on to 31 March: months are counted from the first start,
    // not from the shortened end.
    assert.deepEqual(await owner.get('generate_recurring_periods', { get_params }), {
      1: { from: '2026-01-31', to: '2026-02-28' },
      2: { from: '2026-02-28', to: '2026-03-31' },
    });
  });
});
