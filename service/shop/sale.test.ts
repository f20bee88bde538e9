/*
 * Sells a package and then a membership both ways and checks that the records match. The business
 * sells through the owner's requests, while the second client buys by calling storeItem on a
 * context of their own. After each pair, latestRecords reduces the two holdings, charges and
 * payments to comparable values. The clock stands at 10 March 2026, so both sales have the same
 * day.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { memberships, packages } from '../catalogue/package-records.ts';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { ledgerOf } from '../finances/ledger.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { storeItem } from './store-item.ts';

let service: Service;
let owner: Visitor;
let close: () => Promise<void>;
before(async () => {
  const opened = await openService({
    now: () => new Date(2026, 2, 10, 8),
    fill: (filled) => (service = filled),
  });
  owner = await opened.visitor.signIn('owner@example.com');
  close = opened.close;
});
after(() => close());

/** Two clients who pay by card and have no purchases. The business sells to the first, the second buys online. */
function twoClients(): [Context, Context] {
  const [business] = service.accounts.businesses.all();
  const as = (person: string) =>
    Context.as(service, { role: 'client', business: business?.id ?? '', person });
  const [sold, buying] = service.accounts
    .clients(business?.id ?? '')
    .where(({ force_clientpay_type }) => force_clientpay_type === 'stripe')
    .slice(-2)
    .map(({ id }) => as(id));
  assert.ok(sold && buying);
  return [sold, buying];
}

/** The latest purchase, charge and payment, without the ids and the seller. */
function latestRecords(context: Context, holding: object | undefined) {
  const { charges, payments } = ledgerOf(context, context.clientId ?? '');
  const withoutIds = (record: object | undefined): unknown =>
    JSON.parse(
      JSON.stringify(record, (key, value: unknown) => {
        // Returning undefined drops the key from the JSON, so these fields can differ between the
        // two sales.
        if (['sold_by', 'by_client', 'taken_from'].includes(key)) return undefined;
        // An id that is set becomes 'some' while a null or empty one stays, so a `discount_id` on
        // just one side still fails the comparison.
        return /(^|_)id$/.test(key) && value ? 'some' : value;
      }),
    );
  // A missing record makes JSON.parse throw, so two absent payments can't pass as equal.
  return [holding, charges.at(-1), payments.at(-1)].map(withoutIds);
}

it('the books are the same whether the business sells or the client buys', async () => {
  const [sold, buying] = twoClients();
  const today = dayOf(sold.now);
  // Without a term, expiryOf gives null in the store, which suits the owner's request below, as it
  // sends no expiry date.
  const pack = packages(sold)
    .all()
    .find(({ allow_purchase, package_term_count }) => allow_purchase && !package_term_count);
  const membership = memberships(sold)
    .all()
    .find(({ allow_purchase }) => allow_purchase);
  assert.ok(pack && membership);

  await owner.set('assign_package', {
    client_id: sold.clientId,
    package_id: pack.id,
    custom_fields: { ...pack, owing: pack.total_cost },
    collect_pay_now_for_package: 1,
  });
  storeItem(buying, { item_id: pack.id }).sellAndCollect();
  // The collection holds the packages of both clients in order of sale, so the store purchase is
  // last and the business's sale, made first, is before it.
  assert.deepEqual(
    latestRecords(buying, clientPackages(buying).all().at(-1)),
    latestRecords(sold, clientPackages(sold).all().at(-2)),
  );

  await owner.set('assign_membership', {
    client_id: sold.clientId,
    membership_id: membership.id,
    start_date: today,
    payment_category_id: membership.payment_category_id,
    custom_fields: { ...membership, owing: membership.payment_amount },
    connect_rec_payment: 1,
  });
  storeItem(buying, { item_id: membership.id, membership_start_date: today }).sellAndCollect();
  assert.deepEqual(
    latestRecords(buying, clientMemberships(buying).all().at(-1)),
    latestRecords(sold, clientMemberships(sold).all().at(-2)),
  );
});
