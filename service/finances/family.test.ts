/*
 * Drives one running service through signed-in visitors and checks how a family's money, credits
 * and bookings behave while members share an account and after one is removed. Setup starts the
 * service with a fixed clock and signs in the business owner, and the tests share both. A test
 * creates a new family, makes changes as the owner, the mother or a child, and then reads
 * balances, lists, messages or documents back. Data from earlier tests stays in the service, so
 * totals over all accounts are compared with a starting figure taken in the same test. Most
 * removals take two steps: the first request reports what it would cost, and the second repeats
 * that figure or text to confirm it.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { addMoney } from '../../src/app/core/records/money.ts';
import { between, idsIn, newClass, save } from '../testing/events.ts';
import { pagesOf } from '../testing/pdf.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;

before(async () => {
  // Months count from 0, so this is 10 March 2026 at 08:00. Fixtures depend on it: bookings on 9
  // March are in the past, and those from 12 March on are upcoming.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  await owner.set('client_area_settings', {
    enable_class_booking: 1,
    signup_class_pay_options: 'optional_payment',
    client_allow_to_book_until: 0,
  });
});
after(() => service.close());

interface Family {
  readonly ida: string;
  readonly tom: string;
  readonly una: string;
  readonly mother: Visitor;
  /** The mother, signed in to a child's account. */
  readonly asTom: Visitor;
  readonly asUna: Visitor;
}

/**
 * Makes the email address of each family unique, because sign-in goes by email and the service is
 * shared by the tests.
 */
let families = 0;

/** A mother with two children, who share her email address. */
async function family(): Promise<Family> {
  const email = `ida${++families}@example.com`;
  const { new_id: ida } = await owner.set('client', {
    first: 'Ida',
    last: 'Moss',
    address: '1 Mill Lane',
    email,
    status: 'active',
    password: 'k4w9tz2m',
    is_not_suspended_account: 1,
  });
  // The children get no email or password here. They are reached through the mother's login.
  for (const first of ['Tom', 'Una'])
    await owner.set('add_family_account', { parent_client_id: ida, first, last: 'Moss' });
  // Looks the new children up in the family list by first name, since the replies to adding them
  // aren't used.
  const members: { id: string; first: string }[] = await owner.get('get_list_family_accounts', {
    client_id: ida,
  });
  const [tom = '', una = ''] = ['Tom', 'Una'].map((name) => members.find(({ first }) => first === name)?.id);
  // The three sign-ins use the same email and password, and only `family_client_id` decides whose
  // account is opened. The results keep the order of the ids.
  const [mother, asTom, asUna] = await Promise.all(
    [ida, tom, una].map((family_client_id) =>
      service.visitor.signIn(email, { password: 'k4w9tz2m', family_client_id }),
    ),
  );
  assert.ok(mother && asTom && asUna);
  return { ida, tom, una, mother, asTom, asUna };
}

interface Account {
  readonly client_id: string;
  readonly client_name: string;
  /**
   * A positive amount, as is `incredit`. A side that is absent counts as 0.
   */
  readonly owing?: number;
  readonly incredit?: number;
}
const accounts = (): Promise<Account[]> => owner.get('balances');
/**
 * Adds up accounts as one signed amount: credit is positive and debt negative. Rows with `owing:
 * 85` and `incredit: 5` give -80.
 */
const balanceIn = (rows: readonly Account[]) =>
  addMoney(...rows.flatMap(({ owing = 0, incredit = 0 }) => [incredit, -owing]));

/**
 * Dated the day before the service's clock, as payments are, so both already count in the
 * balances.
 */
const charge = (client_id: string, amount: number) =>
  owner.set('client_charge', { client_id, charge: amount, created: '2026-03-09', description: 'Class' });
const pay = (client_id: string, amount: number) =>
  owner.set('payment', { client_id, type: 'cash', amount, date: '2026-03-09' });
/**
 * Returns the whole reply, so that tests can read a refusal as well as a result. `owing_seen` and
 * `losses_seen` repeat the amount and the text of an earlier reply as confirmation; a first
 * request leaves them out.
 */
const remove = (
  visitor: Visitor,
  code: string,
  delete_id: string,
  owing_seen?: number,
  losses_seen?: string,
) => visitor.ask('delete', code, { delete_id, owing_seen, losses_seen });

/** The total of all balances, and the family's own balance. Checks that all pages agree on them. */
async function books({ ida, mother }: Family) {
  const rows = await accounts();
  // Only rows under the mother's id count here. An amount wrongly listed under a child would
  // change `all` but not `own`, and the tests compare both.
  const own = balanceIn(rows.filter(({ client_id }) => client_id === ida));
  const [report, online] = [
    await owner.get('clientsummary', { summary_client_id: ida }),
    await mother.get('payment_online'),
  ];
  // The owner's summary and the mother's payment page must both match the list of balances. A
  // missing figure becomes NaN and fails the comparison.
  for (const { amountdue, amountcredit } of [report, online])
    assert.equal(addMoney(Number(amountcredit), -Number(amountdue)), own);
  // Debts only: one client's credit must not reduce what the others owe in the owner's summary.
  const owing = addMoney(...rows.map((row) => row.owing ?? 0));
  assert.equal(Number((await owner.get('summary')).total_owing_reconciled), owing);
  return { all: balanceIn(rows), own };
}

it('charges and payments of family members count once, on the master account', async () => {
  const moss = await family();
  const start = await books(moss);
  await charge(moss.tom, 58.35);
  await charge(moss.una, 20);
  await charge(moss.ida, 0.1);
  await pay(moss.una, 8.45);
  // 58.35 + 20 + 0.1 - 8.45 = 70. The total of all accounts falls by the same 70, so nothing is
  // counted a second time under a child.
  assert.deepEqual(await books(moss), { all: addMoney(start.all, -70), own: -70 });
  // The names match children of any family, so this needs earlier tests to have left no Tom or Una
  // Moss with a row of their own.
  assert.deepEqual(
    (await accounts()).filter(({ client_name }) => /^(Tom|Una) Moss$/.test(client_name)),
    [],
  );

  const seen: { client_name: string; amount: number }[] = await moss.mother.get('client_transactions');
  // Sorting without a comparator compares the pairs as text, which puts "Una Moss,20" before "Una
  // Moss,8.45". Charges and payments both appear as positive amounts.
  assert.deepEqual(seen.map(({ client_name, amount }) => [client_name, amount]).sort(), [
    ['Ida Moss', 0.1],
    ['Tom Moss', 58.35],
    ['Una Moss', 20],
    ['Una Moss', 8.45],
  ]);
  const ofTom: { client_name: string }[] = await moss.asTom.get('client_transactions');
  assert.deepEqual(
    ofTom.map(({ client_name }) => client_name),
    ['Tom Moss'],
  );
  // A child may open these pages, but the amount due for the family must be absent from the reply.
  // The second entry has no request, so `request` is undefined there.
  for (const [code, request] of [
    ['clientsummary', { summary_client_id: moss.tom }],
    ['payment_online'],
  ] as const)
    assert.equal((await moss.asTom.get(code, request)).amountdue, undefined, code);
  // These two pages are refused to a child altogether, even for the child's own id.
  for (const code of ['past_clientpay_payments', 'recurring_payments'])
    assert.ok((await moss.asTom.get(code, { cid: moss.tom })).error, code);
  const listed = async (client: string) =>
    (await owner.get('transactions', { transaction_client_id: [client] })).length;
  // The mother's id lists the whole family: three charges and one payment. Tom's id lists only his
  // own charge.
  assert.deepEqual([await listed(moss.ida), await listed(moss.tom)], [4, 1]);

  await pay(moss.ida, 70);
  assert.deepEqual(await books(moss), start);
});

it('balances stay the same when a member leaves a family', async () => {
  const moss = await family();
  const start = await books(moss);
  await charge(moss.ida, 30);
  await charge(moss.tom, 100);
  await charge(moss.una, 45);
  await pay(moss.ida, 90);
  // 30 + 100 + 45 - 90 leaves 85 owed by the family.
  const before = { all: addMoney(start.all, -85), own: -85 };
  assert.deepEqual(await books(moss), before);

  // Clients can't remove a member if money is owed. The business has to confirm the current amount.
  const reply = await remove(moss.mother, 'delete_family_account', moss.tom);
  // The amount is the debt of the whole family, not the 100 that was charged for Tom.
  assert.match(String(reply.error), /^\$85\.00 is still owed, including for Tom Moss/);
  // Neither a missing amount nor a wrong one removes Tom. The reply gives the current 85 for the
  // owner to confirm.
  for (const seen of [undefined, 12]) {
    const { result } = await remove(owner, 'delete_family_account', moss.tom, seen);
    assert.equal(result.delete_family_account.owing, 85);
  }
  const { result } = await remove(owner, 'delete_family_account', moss.tom, 85);
  assert.deepEqual(result, { success: true });
  // Tom's 100 stays on the family's account, so his leaving changes neither the family's balance
  // nor the total.
  assert.deepEqual(await books(moss), before);
  const names = async () =>
    (await moss.mother.get('client_transactions')).map((row: { client_name: string }) => row.client_name);
  assert.ok((await names()).includes('Tom Moss'));

  // Removing the master account ends the family. The debt stays with its name, and the others start with a new
  // balance.
  const { success: paid } = await pay(moss.una, 5);
  // The mat costs the 5 that Una has just paid, so the family still owes 85 and the same amount
  // can be confirmed below. The payment and the invoice also give Una documents to check after the
  // removal.
  const bill = { type: 'product', id: null, description: 'Mat', charge: 5 };
  const { success: iid } = await owner.set('invoice', { client_id: moss.una, invoice_charges: [bill] });
  // The amount alone isn't enough for a master account. This request confirms 85 and gets back the
  // text of the losses, which the next one must repeat. Only Una is named, as Tom has already
  // left.
  const { losses } = (await remove(owner, 'client', moss.ida, 85)).result.client;
  assert.match(losses, /^<b>Una Moss<\/b> will no longer be in a family/);
  assert.deepEqual((await remove(owner, 'client', moss.ida, 85, losses)).result, { success: true });
  const rows = await accounts();
  assert.equal(balanceIn(rows), before.all);
  // Una may have no row at all, hence the optional access below. Either way she must owe nothing.
  const [ida, una] = [moss.ida, moss.una].map((id) => rows.filter(({ client_id }) => client_id === id));
  assert.deepEqual([ida?.[0]?.client_name, ida?.[0]?.owing, una?.[0]?.owing], ['Ida Moss', 85, undefined]);

  const receipt = await fetch(
    `${service.url}/pts/payments/downloadreceiptpdf?payment_id=${paid}&t=${owner.token}`,
  );
  const [page = ''] = await pagesOf(new Uint8Array(await receipt.arrayBuffer()));
  // Una made the payment, but it was on the family's account, so the receipt is still addressed to
  // Ida with the address kept from before her removal.
  assert.match(page, /Ida Moss[\s\S]*1 Mill Lane[\s\S]*Una Moss/);
  assert.match((await owner.get('invoice_history_view', { iid })).view, /Ida Moss.*1 Mill Lane/);
  // A removed client can still pay: the 85 brings the account that stayed in Ida's name to 0.
  await pay(moss.ida, 85);
  assert.equal(balanceIn((await accounts()).filter(({ client_id }) => client_id === moss.ida)), 0);
});

it("a family can't remove a child to get around the cancellation deadline", async () => {
  const moss = await family();
  const policy = { class_cancellation_policy: 3, class_cancellation_policy_type: 'days' };
  // With three days' notice, a class on 12 March at 15:00 could be cancelled until 9 March at
  // 15:00. It is now 10 March at 08:00, so the deadline has passed.
  await save(owner, newClass({ date: '2026-03-12', time: '15:00', ...policy, clients: [moss.tom] }));
  const { error } = await remove(moss.mother, 'delete_family_account', moss.tom);
  assert.match(String(error), /Tom Moss is booked for .*12 Mar 2026, 3:00 PM, and it's too late to cancel/);
  await remove(owner, 'delete_family_account', moss.tom);
});

it('removing a member shows the cost of unreconciled classes, even if credit covers it', async () => {
  const moss = await family();
  await pay(moss.ida, 50);
  await save(owner, newClass({ date: '2026-03-09', clients: [moss.tom] }));
  // The family can't pay this before it is charged.
  const { error } = await remove(moss.mother, 'delete_family_account', moss.tom);
  // The mother is refused even though the credit of 50 would cover the 20, while the owner is
  // asked to confirm it.
  assert.match(String(error), /^\$20\.00 hasn't been charged yet for Tom Moss's past bookings/);
  const reply = await remove(owner, 'delete_family_account', moss.tom);
  assert.match(String(reply.error), /^<b>\$20\.00<\/b> for past bookings will be paid from their balance\.$/);
  // The first request only reports the cost. The 20 is not taken until it is confirmed, which then
  // leaves 50 - 20 = 30.
  assert.equal((await books(moss)).own, 50);
  const { result } = await remove(owner, 'delete_family_account', moss.tom, 20);
  assert.deepEqual([result, (await books(moss)).own], [{ success: true }, 30]);
});

it("removing a child shows if the family's package renews itself", async () => {
  // The owner and a parent must get the same warning. Each pass needs a new family because it ends
  // with Tom's removal.
  for (const isParent of [false, true]) {
    const moss = await family();
    const [{ id: package_id }] = await owner.get('services_packages');
    // One credit at a price of 60: Tom's past class uses it up, and that sets off the renewal.
    const custom_fields = { count_classes: 1, count_sessions: 0, owing: 60, package_name: 'Single' };
    await owner.set('assign_package', { client_id: moss.ida, package_id, renew: 1, custom_fields });
    await save(owner, newClass({ date: '2026-03-09', clients: [moss.tom] }));
    const visitor = isParent ? moss.mother : owner;
    const reply = await remove(visitor, 'delete_family_account', moss.tom);
    assert.equal(
      reply.error,
      "Tom Moss's past bookings use the family's last credit. <b>Single</b> will then renew, and <b>$60.00</b> will be added to the amount owed.",
    );
    // Still only the 60 for the first package, so asking did not renew it. The confirmed removal
    // adds another 60, which makes 120.
    assert.equal((await books(moss)).own, -60);
    const { result } = await remove(visitor, 'delete_family_account', moss.tom, 60);
    assert.deepEqual([result, (await books(moss)).own], [{ success: true }, -120]);
  }
});

it('a parent can remove a child without paying for the renewal first', async () => {
  const moss = await family();
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 1, count_sessions: 0, owing: 60 };
  await owner.set('assign_package', { client_id: moss.ida, package_id, renew: 1, custom_fields });
  await save(owner, newClass({ date: '2026-03-09', clients: [moss.tom] }));
  // This charge is for Tom himself, and it is what stops the mother. In the test before, a debt of
  // 60 for the package alone didn't.
  await charge(moss.tom, 20);
  const { error } = await remove(moss.mother, 'delete_family_account', moss.tom, 60);
  // The 60 for the renewal is confirmed, but the 60 + 20 already owed has to be paid first.
  assert.match(String(error), /^\$80\.00 is still owed, including for Tom Moss/);
  await pay(moss.ida, 80);
  const { result } = await remove(moss.mother, 'delete_family_account', moss.tom, 60);
  // Paying 80 brought the balance to 0, so the -60 is the renewal alone. It may be owed after the
  // removal.
  assert.deepEqual([result, (await books(moss)).own], [{ success: true }, -60]);
});

it('removing a child cancels upcoming bookings and notifies the business', async () => {
  const moss = await family();
  const lesson = { is_class: false, cost: 40, time: '11:00', date: '2026-03-12', description: '' };
  const weekly = { repeat_type: 'weekly', repeat_end: '2026-04-12' };
  await save(owner, newClass({ ...lesson, ...weekly, clients: [moss.tom] }));
  const { id: shared } = await save(
    owner,
    newClass({ ...lesson, time: '13:00', clients: [moss.tom, moss.una] }),
  );
  // Other tests add classes in the same weeks, so this keeps only the shared session and those at
  // 11:00, a time that no other test uses.
  const loadEvents = async () =>
    (await between(owner, '2026-03-11', '2026-04-13')).filter(
      (event) => event.id === shared || event.date.endsWith('11:00:00'),
    );
  // Five weekly sessions, on 12, 19 and 26 March and 2 and 9 April, and the shared one.
  assert.equal((await loadEvents()).length, 6);
  await remove(moss.mother, 'delete_family_account', moss.tom);
  // Tom's own sessions disappear, while the shared one goes on with Una alone.
  assert.deepEqual((await loadEvents()).map(idsIn), [[moss.una]]);
  const [news] = await owner.get('messages_list', { type: 'inbox' });
  assert.match(JSON.stringify(news), /Tom Moss is no longer in the family/);
  const outbox = await (await fetch(`${service.url}/outbox`)).text();
  // `[^]` also matches line breaks. The cancelled session and the news about the family must come
  // in this order.
  assert.match(
    outbox,
    />Tom Moss is no longer booked for a session<[^]*?, 11:00 AM\nTom Moss is no longer in the family/,
  );
});

it("members can use the family's credits and card, and the master account is billed", async () => {
  const moss = await family();
  const klass = await save(owner, newClass({ date: '2026-03-12', time: '10:00', class_rate: 15 }));
  const [pack] = await owner.get('services_packages');
  await owner.set('assign_package', {
    client_id: moss.ida,
    package_id: pack.id,
    custom_fields: { ...pack, count_classes: 3, count_sessions: 0, owing: 0 },
  });
  // Gives the credits left and the bookings that use them. `schedule` is declared further down,
  // which works because this is first called after that line has run.
  const loadCredits = async () => {
    const [pack] = await owner.get('client_packages', { client_id: moss.ida });
    return [pack.count_classes_leave, await owner.get('get_package_schedule_data', schedule(pack.id))];
  };
  const schedule = (package_client_id: string) => ({ package_client_id, event_type: 'classes' });
  // Returns only the error, so undefined means that the booking succeeded.
  const book = async (visitor: Visitor, fields: object) =>
    (await visitor.set('client_do_class_booking', { event_id: klass.id, force_book: 1, ...fields })).error;

  // Tom is offered the package that was assigned to his mother. Both children then book with it,
  // so 3 - 2 = 1 credit is left.
  const { packages } = await moss.asTom.get('get_booking_permissions', { event_id: klass.id });
  const credit = { mode: 'deduct_package', client_package_id: packages[0].id };
  assert.equal(await book(moss.asTom, credit), undefined);
  assert.equal(await book(moss.asUna, credit), undefined);
  const [left, uses] = await loadCredits();
  assert.equal(left, 1);
  assert.match(uses.join(), /Tom Moss.*Una Moss/);
  await moss.asTom.set('client_cancel_class_booking', { event_id: klass.id });
  // Tom's cancellation returns his credit. Turning the nested arrays into text joins them with
  // commas, so the number comes first and Una's booking follows.
  assert.match(String(await loadCredits()), /^2,<b>12 Mar[^,]*, 10:00 AM<.b> Circuit, Una Moss$/);

  // A card added in a child's account belongs to the family.
  const card = { action: 'add', stripe_card_id: 'tok_Visa_4242_03_2031_a1' };
  assert.equal((await moss.asTom.set('manage_stripe', { client_id: moss.tom, ...card })).error, undefined);
  const { paymethod_data } = await moss.mother.get('client_load_paymethods');
  assert.equal(paymethod_data.card_data.ccnumber, '4242');
  assert.equal(await book(moss.asTom, { mode: 'pay_with_card' }), undefined);
  // The card payment covers the price of 15, so the family's balance doesn't move.
  assert.equal((await books(moss)).own, 0);

  // Only Tom's booking is billed, and to his mother. Una's was made with a credit and must not
  // appear.
  const [item, ...others] = await owner.get('client_invoice_events', { cid: moss.ida });
  assert.deepEqual([item.clients, item.cost, others.length], ['Tom Moss', 15, 0]);
  const [line] = await owner.get('invoice_items', { cid: moss.ida, events_ids: [item.id] });
  assert.match(line.description, /Tom Moss$/);

  // If a member leaves, the family keeps the money and credits for upcoming bookings.
  await remove(moss.mother, 'delete_family_account', moss.tom);
  // Tom's booking is gone but the 15 paid for it stays, now as credit for the family.
  assert.equal((await books(moss)).own, 15);
  await remove(moss.mother, 'delete_family_account', moss.una);
  // Una's credit comes back as well, so there are 3 again. Nothing follows the comma because the
  // list of uses is empty.
  assert.match(String(await loadCredits()), /^3,$/);
});

it("two children are offered a credit each, though it's the last one of each package", async () => {
  const { ida: client_id, tom, una, asTom } = await family();
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 1, count_sessions: 0, owing: 0 };
  // Two packages with one credit each: together they are enough for both children, but neither is
  // enough alone.
  for (let sold = 0; sold < 2; sold++)
    await owner.set('assign_package', { client_id, package_id, custom_fields });
  // 18:00 is also when a class from `newClass` starts if no time is given, so the class saved
  // below fits this request.
  const asked = { clients_ids: [tom, una], eventtype: 'class', event_date: '2026-03-12 18:00:00' };
  const offers = await owner.get('specify_service_to_deduct', asked);
  assert.notEqual(offers[tom].client_package_id, offers[una].client_package_id);

  // A child who has already paid doesn't need one.
  const { id: event_id } = await save(owner, newClass({ date: '2026-03-12' }));
  await owner.set('manage_stripe', { client_id, action: 'add', stripe_card_id: 'tok_Visa_4242_03_2031_a1' });
  await asTom.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
  const rest = await owner.get('specify_service_to_deduct', { ...asked, event_id });
  // Tom's card payment frees the credit that was first offered to him, so Una now gets that
  // package instead of the second one.
  assert.equal(rest[una].client_package_id, offers[tom].client_package_id);
});

it('if a class goes ahead after all, each of two children is told their own price', async () => {
  const { ida: client_id, tom, una, asTom } = await family();
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 2, count_sessions: 0, owing: 0 };
  await owner.set('assign_package', { client_id, package_id, custom_fields });
  const [{ id: client_package_id }] = await owner.get('client_packages', { client_id });
  const { id: event_id } = await save(owner, newClass({ date: '2026-03-12', clients: [tom, una] }));
  const subs = { [tom]: { client_package_id }, [una]: { client_package_id } };
  // Both children are to use the same package, which has exactly the two credits they need.
  await owner.set('save_subs', { event_id, subs });
  await owner.set('event_cancel', { event_id, uncancel: 0 });
  // The package has to go while the class is cancelled. When the class is restored, there are no
  // credits left to pay for it, and both bookings cost money.
  await owner.set('package_management', { package_client_id: client_package_id, mode: 'delete' });
  await owner.set('event_cancel', { event_id, uncancel: 1, notify: 1 });
  const [news] = await asTom.get('messages_list', { type: 'inbox' });
  // 20 is the price for Tom alone, not the 40 for both children.
  assert.match(news.body_message, /\$20\.00 is now due\.$/);
});

it('removing a master account shows the cost of bookings after its package renews', async () => {
  const { ida: client_id, tom } = await family();
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 2, count_sessions: 0, owing: 0 };
  // The expiry date is given in seconds, while `Date.UTC` returns milliseconds.
  const expiry_date_ts = Date.UTC(2026, 2, 18) / 1000;
  await owner.set('assign_package', { client_id, package_id, expiry_date_ts, renew: 1, custom_fields });
  // One class is before the package expires on 18 March and one after, when only a renewed package
  // could cover it. Both must be in the warning: 2 × 20 = 40.
  for (const date of ['2026-03-12', '2026-03-19']) await save(owner, newClass({ date, clients: [tom] }));
  const { error } = await remove(owner, 'client', client_id);
  assert.match(String(error), /^The family's bookings that use Ida Moss's credits will then cost \$40\.00\./);
});

it('removing a master account shows the cost of bookings that used its credits', async () => {
  const moss = await family();
  const { id: past } = await save(owner, newClass({ date: '2026-03-09', clients: [moss.tom] }));
  // Reconciled before the family has a package, so this class is charged in money, and the payment
  // of 20 settles it.
  await owner.set('finish_event_reconcile', { event_id: past });
  await pay(moss.ida, 20);
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 3, count_sessions: 0, owing: 0 };
  await owner.set('assign_package', { client_id: moss.ida, package_id, custom_fields });
  const [{ id: client_package_id }] = await owner.get('client_packages', { client_id: moss.ida });
  const { id: event_id } = await save(owner, newClass({ date: '2026-03-12', time: '17:00' }));
  const booked = { event_id, mode: 'deduct_package', client_package_id };
  assert.equal((await moss.asTom.set('client_do_class_booking', booked)).error, undefined);

  // The trainer adds the family to classes without choosing credits. Two are left, and the first pays for Ida's own class.
  await save(owner, newClass({ date: '2026-03-13', time: '09:00', clients: [moss.ida] }));
  const children = { clients: [moss.tom, moss.una] };
  await save(owner, newClass({ date: '2026-03-13', time: '17:00', ...children }));
  await save(owner, newClass({ date: '2026-03-14', time: '17:00', ...children }));

  const reply = await remove(owner, 'client', moss.ida);
  // Of the three credits, Tom's booking on 12 March takes one, Ida's class one, and a child's
  // place on 13 March the last. Ida's own class isn't counted, which leaves two children's
  // bookings at 20 each. The other places had no credit to lose.
  assert.match(
    String(reply.error),
    /^The family's bookings that use Ida Moss's credits will then cost \$40\.00\.<br\/>/,
  );
  const { owing, losses } = reply.result.client;
  assert.deepEqual((await remove(owner, 'client', moss.ida, owing, losses)).result, { success: true });
  // The past class was paid from Ida's account, so it can't be reopened once she is gone.
  const { error } = await owner.set('unreconcile_event', { event_id: past });
  assert.match(error, /the client who paid has been removed/);
  const billed = async (cid: string) =>
    (await owner.get('client_invoice_events', { cid })).map(({ date }: { date: string }) => date);
  const upcoming = ['12 Mar 2026', '13 Mar 2026', '14 Mar 2026'];
  // The past class stays on Ida's account. Tom, now independent, is billed for his three upcoming
  // ones, including the one he had booked with a credit.
  assert.deepEqual([await billed(moss.ida), await billed(moss.tom)], [['09 Mar 2026'], upcoming]);
});

it('a refund for a removed child names the class that was paid for', async () => {
  const moss = await family();
  const { id: event_id } = await save(owner, newClass({ date: '2026-03-09', clients: [moss.tom] }));
  await owner.set('finish_event_reconcile', { event_id });
  await owner.set('manage_stripe', {
    client_id: moss.ida,
    action: 'add',
    stripe_card_id: 'tok_Visa_4242_03_2031_a1',
  });
  const paid = { client_id: moss.tom, type: 'stripe', amount: 20, date: '2026-03-10' };
  // The id of the payment is `success`, or `new_id` if that is absent. `new_id` must come first in
  // the pattern, because the default reads it.
  const { new_id, success: id = new_id } = await owner.set('payment', paid);
  // Tom is removed before the refund, so the name of the class must still be found without him.
  await remove(owner, 'delete_family_account', moss.tom);
  const refund = await owner.set('payment_refund', { payment_id: id, end_sold: 'ask' });
  // Compares only these two fields, and the reply may hold others. The class was on 9 March, so it
  // counts as over.
  assert.partialDeepStrictEqual(refund, { sold: 'Circuit, Mon 9 Mar 2026, 6:00 PM', is_over: 1 });
});
