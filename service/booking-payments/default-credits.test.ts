/*
 * Tests that clients are told in advance how they will really pay for their classes: with a
 * package, a membership or money. Each case adds a client with two booked classes, prepares
 * credits or bookings, and compares what the client reads with the expected result. The clock then
 * moves past both classes, the trainer reconciles them with the suggested credits, and the client
 * has to read the same result again. All cases share one service, so each has its own client and
 * sets the clock back first.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { demoPassword } from '../demo/logins.ts';
import { byDate } from '../events/event-record.ts';
import { idsIn, newClass, read, save, unchangedEvent } from '../testing/events.ts';
import type { Event } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * The service reads this each time it asks for the time, so assigning another day moves its clock,
 * always to 8 PM.
 */
let today = '2026-03-10';
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
before(async () => {
  service = await openService({ now: () => new Date(`${today}T20:00:00`) });
});
after(() => service.close());

/** A client with two upcoming classes, both booked by the business. */
interface Booked {
  readonly id: string;
  readonly own: Visitor;
  readonly classes: readonly [first: string, second: string];
  /**
   * Sells the client a package or membership from the current day on. A count of -1 means
   * unlimited classes. The fields in `more` are added last, so they can replace those of the sale.
   */
  readonly sell: (kind: 'package' | 'membership', count_classes: number, more?: object) => Promise<string>;
}

interface Choice {
  readonly id: string;
  readonly credits: readonly Record<string, string>[];
  /**
   * The index of the suggested credit in `credits`. If there is none at that index, the booking is
   * paid with money.
   */
  readonly suggested: number;
}

/**
 * The start of 13 March in UTC, in seconds. A package that ends then still covers the class of 12
 * March, but not the one of 13 March unless it is renewed.
 */
const expiry_date_ts = Date.UTC(2026, 2, 13) / 1000;

/**
 * Adds the members one by one, then returns the ids of the whole family except the client's own.
 */
async function addFamily(id: string, ...names: readonly string[]): Promise<readonly string[]> {
  for (const first of names)
    await owner.set('add_family_account', { parent_client_id: id, first, last: 'Low' });
  const family: { id: string }[] = await owner.get('get_list_family_accounts', { client_id: id });
  return family.map((member) => member.id).filter((member) => member !== id);
}

/**
 * Each case gives what the client should read for the first and the second class, and a step that
 * runs after both have been booked.
 */
const cases: Readonly<
  Record<string, readonly [read: readonly string[], prepare: (one: Booked) => Promise<unknown>]>
> = {
  'without a credit': [['$20', '$20'], async () => undefined],
  'with one credit': [['Package', '$20'], ({ sell }) => sell('package', 1)],
  'with unlimited classes': [['Membership', 'Membership'], ({ sell }) => sell('membership', -1)],
  'with unlimited classes, if one class only takes money and one requires a package': [
    ['$20', '$20'],
    async ({ classes, sell }) => {
      await sell('membership', -1);
      for (const [at, restrict_booking_opts] of ['payment_only', 'package_membership'].entries())
        await save(owner, unchangedEvent(await read(owner, classes[at] ?? ''), { restrict_booking_opts }));
    },
  ],
  'with a last credit that renews the package': [
    ['Package', 'Package'],
    ({ sell }) => sell('package', 1, { renew: true }),
  ],
  'with a package that expires before the second class': [
    ['Package', '$20'],
    ({ sell }) => sell('package', 4, { expiry_date_ts }),
  ],
  'with a package that is renewed before the second class': [
    ['Package', 'Package'],
    ({ sell }) => sell('package', 4, { expiry_date_ts, renew: true }),
  ],
  'with a credit that a family member needs earlier': [
    ['$20', '$20'],
    async ({ id, sell }) => {
      // The family shares this one credit. The member's class on 11 March comes before both of the
      // client's, so it takes the credit and leaves $20 for each of the others.
      await sell('package', 1);
      await save(owner, newClass({ date: '2026-03-11', clients: await addFamily(id, 'Ben') }));
    },
  ],
  'with both a package and a membership, of which the trainer can choose': [
    ['Membership', 'Package'],
    async ({ sell }) => {
      await sell('membership', 1);
      await sell('package', 1);
    },
  ],
  'with a package and a membership that the family uses up in the first class': [
    ['Membership', '$20'],
    async ({ id, classes: [event_id], sell }) => {
      // Two credits meet three people in the first class: the client gets the membership, and the
      // package goes to the family. Nothing is left for the second class, which costs $20.
      await sell('membership', 1);
      await sell('package', 1);
      const client_ids = [id, ...(await addFamily(id, 'Ben', 'Cleo'))];
      await owner.set('clients_event', { event_id, client_ids });
    },
  ],
  'with the last credit of a package that renews, after choosing to pay later': [
    ['$20', '$20'],
    async ({ id, own, classes, sell }) => {
      // The business's bookings are removed first, so that the clients can book the same classes
      // themselves and choose to pay later. The package is sold only after that, and doesn't
      // change their choice.
      for (const event_id of classes) {
        await owner.set('clients_event', { event_id, client_ids: [] });
        const { error } = await own.set('client_do_class_booking', { event_id, mode: '' });
        assert.equal(error, undefined, id);
      }
      await sell('package', 1, { renew: true });
    },
  ],
  'with one credit, if the first class was paid online': [
    ['$20', 'Package'],
    async ({ id, own, classes: [event_id], sell }) => {
      // The client books this class again with a card. As it is already paid, the credit sold
      // afterwards is free for the second class.
      await owner.set('clients_event', { event_id, client_ids: [] });
      await owner.set('manage_stripe', {
        client_id: id,
        action: 'add',
        stripe_card_id: 'tok_Visa_4242_03_2031_a1',
      });
      const { error } = await own.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
      assert.equal(error, undefined);
      await sell('package', 1);
    },
  ],
  'with one credit, if the first class is cancelled': [
    ['$0', 'Package'],
    async ({ classes: [event_id], sell }) => {
      // A cancelled class costs nothing and needs no credit, so the only one goes to the second
      // class.
      await sell('package', 1);
      await owner.set('event_cancel', { event_id, uncancel: 0 });
    },
  ],
};

describe('clients read how they will pay for classes that the business booked', () => {
  for (const [name, [expected, prepare]] of Object.entries(cases))
    it(name, async () => {
      today = '2026-03-10';
      owner = await service.visitor.signIn('owner@example.com');
      // Case names are unique, so each client gets an own address to sign in with: 'with one
      // credit' becomes 'with.one.credit'.
      const email = `${name.replaceAll(/\W+/g, '.')}@example.com`;
      const person = { first: 'Ada', last: 'Low', status: 'active', email, password: demoPassword };
      const { new_id: id } = await owner.set('client', { ...person, is_not_suspended_account: 1 });
      const own = await service.visitor.signIn(email);
      const book = async (date: string) => (await save(owner, newClass({ date, clients: [id] }))).id;
      const classes = [await book('2026-03-12'), await book('2026-03-13')] as const;
      const sell = async (kind: 'package' | 'membership', count_classes: number, more: object = {}) => {
        const [service_] = await owner.get(`services_${kind}s`);
        const terms = {
          owing: 90,
          term_count: 4,
          term_period: '7',
          count_classes,
          count_classes_period: '7',
        };
        const custom_fields = { ...terms, count_sessions: 0, count_sessions_period: '7' };
        const sale = {
          client_id: id,
          [`${kind}_id`]: service_.id,
          start_date: today,
          custom_fields,
          ...more,
        };
        return owner.set(`assign_${kind}`, sale);
      };
      await prepare({ id, own, classes, sell });

      const paid = (events: Record<string, Event>) =>
        classes.map((event_id) => {
          // Events are looked up by id, so their order in the answer doesn't matter. A missing one
          // gives '$undefined', which fails the comparison.
          const event = events[event_id];
          const spot = event?.event_clients.find(({ client_id }) => client_id === id);
          if (spot?.client_package_name) return 'Package';
          return spot?.client_membership_name ? 'Membership' : `$${event?.cost}`;
        });
      const credits = () => owner.get('client_packages', { client_id: id, mode: 'active' });
      // Working out how the client will pay must not use up anything, so the credits are compared
      // before and after reading the classes.
      const untouched = await credits();
      assert.deepEqual(paid(await own.get('clients_dashboard_events_upcoming', { page: 1 })), expected);
      assert.deepEqual(await credits(), untouched);
      // The trainer reads what the booking has used so far.
      const seen = await read(owner, classes[1]);
      assert.deepEqual([idsIn(seen), seen.event_clients[0]?.client_package_name], [[id], '']);

      // They pay what they have read if the trainer changes nothing.
      today = '2026-03-14';
      const past: Event[] = Object.values(await owner.get('dashboard_events_past', { page: 1 }));
      const held = past.filter(({ description }) => description === 'Circuit').sort(byDate);
      // The classes are reconciled from the earliest on, and the choices are read anew for each. A
      // credit used for one class is thus gone when the next one gets its suggestion, which is the
      // order that the forecast assumes.
      for (const { id: event_id } of held) {
        const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id });
        // One payer for each spot in the class, so family members are settled along with the
        // client. Without a suggested credit both ids are undefined.
        const payers = Object.fromEntries(
          finish_data.choices.map(({ id: spot, credits, suggested }: Choice) => [
            spot,
            {
              client_package_id: credits[suggested]?.['client_package_id'],
              membership_owing_id: credits[suggested]?.['client_membership_id'],
            },
          ]),
        );
        assert.equal((await owner.set('finish_event_reconcile', { event_id, payers })).error, undefined);
      }
      assert.deepEqual(paid(await own.get('client_dashboard_events', { page: 1 })), expected);
    });
});
