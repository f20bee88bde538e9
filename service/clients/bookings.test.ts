/*
 * Runs booking requests against one service that all the tests here share, with its clock stopped
 * at a fixed morning so that "upcoming" and "past" have exact borders. Each test signs in as the
 * owner, and where needed as a client, changes bookings through `set` or `save`, and reads the
 * lists back through `get`. Bookings made by one test stay for those after it, so the assertions
 * look for particular ids or compare two replies instead of counting events.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
// Months count from 0, so this is 08:00 local time on 10 March 2026. The dates and times of the
// classes below are chosen around it.
before(async () => {
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
});
after(() => service.close());

interface Event {
  readonly id: string;
  readonly is_class: 0 | 1;
  readonly event_settings: { readonly class_left_spaces: number };
  readonly event_clients: readonly { readonly client_id: string }[];
}

it('a full class rejects another client, but one client can replace another', async () => {
  const owner = await service.visitor.signIn('owner@example.com');
  const clients: { id: string }[] = await owner.get('clients');
  const upcoming = async (client_id: string | undefined): Promise<Event[]> =>
    Object.values(await owner.get('client_events_upcoming', { client_id, limit: 100 }));
  // An event that isn't a class doesn't count, even with no spaces left, as the refusal expected
  // below is about a class.
  const isFull = ({ is_class, event_settings }: Event) => is_class && event_settings.class_left_spaces === 0;

  // A class with several clients turns up once for each of them. The duplicates do no harm, as
  // `find` stops at the first match.
  const all = (await Promise.all(clients.map(({ id }) => upcoming(id)))).flat();
  const full = all.find(isFull);
  assert.ok(full);
  const booked = full.event_clients.map(({ client_id }) => client_id);
  const another = clients.find(({ id }) => !booked.includes(id))?.id;
  // The request carries the whole list of clients and replaces the old one. Whoever is left out
  // loses their place.
  const book = (client_ids: unknown[]) => owner.set('clients_event', { event_id: full.id, client_ids });
  const isIn = async () => (await upcoming(another)).some(({ id }) => id === full.id);

  // With 8 of 8 places taken, this asks for 9 and is refused. Leaving out the first client below
  // asks for 7 + 1 = 8, which fits.
  assert.equal((await book([...booked, another])).error, 'This class is full.');
  assert.equal(await isIn(), false);
  assert.equal((await book([...booked.slice(1), another])).success, true);
  assert.equal(await isIn(), true);
});

it("the summary shows a client's last and next booking", async () => {
  const me = await service.visitor.signIn('client@example.com');
  const owner = await service.visitor.signIn('owner@example.com');
  const { client_id } = await me.get('user_logined');
  // Keeps just the date of each booking, because the summary's bookings are compared as whole
  // objects. Cancelled ones don't count as last or next.
  const days = async (list: string) => {
    const events: { date: string; cancelled: 0 | 1 }[] = Object.values(
      await owner.get(list, { client_id, limit: 100 }),
    );
    return events.filter(({ cancelled }) => !cancelled).map(({ date }) => ({ date }));
  };
  const byDate = (one: { date: string }, other: { date: string }) => one.date.localeCompare(other.date);
  const { last_booking, next_booking } = await owner.get('clientsummary', { summary_client_id: client_id });

  // Without this check, a client with no bookings would pass, as both sides of the comparisons
  // below would be undefined.
  assert.ok(last_booking && next_booking);
  assert.deepEqual(last_booking, (await days('client_events_past')).sort(byDate).at(-1));
  assert.deepEqual(next_booking, (await days('client_events_upcoming')).sort(byDate)[0]);
});

it('a class is upcoming until it is over, for people who are late', async () => {
  const me = await service.visitor.signIn('client@example.com');
  const owner = await service.visitor.signIn('owner@example.com');
  const { client_id } = await me.get('user_logined');
  const today = { date: '2026-03-10', duration_mins: 45, clients: [client_id] };
  // 07:15 plus 45 minutes is 08:00, exactly now, which already counts as over. The class one
  // minute later ends at 08:01 and is still running.
  const over = await save(owner, newClass({ ...today, time: '07:15' }));
  const running = await save(owner, newClass({ ...today, time: '07:16' }));
  const lists: [visitor: Visitor, upcoming: string, past: string][] = [
    [owner, 'dashboard_events_upcoming', 'dashboard_events_past'],
    [owner, 'client_events_upcoming', 'client_events_past'],
    [me, 'clients_dashboard_events_upcoming', 'client_dashboard_events'],
  ];
  for (const [visitor, upcoming, past] of lists) {
    const idsIn = async (list: string) => Object.keys(await visitor.get(list, { client_id, page: 1 }));
    // Filtering the two new ids by what each list contains ignores all other events, and makes the
    // result independent of the list's order.
    const found = [await idsIn(upcoming), await idsIn(past)];
    assert.deepEqual(
      found.map((ids) => [over.id, running.id].filter((id) => ids.includes(id))),
      [[running.id], [over.id]],
      upcoming,
    );
  }
});

it('a class for which a client is only waiting leaves their list when it begins', async () => {
  const me = await service.visitor.signIn('client@example.com');
  const owner = await service.visitor.signIn('owner@example.com');
  const { client_id } = await me.get('user_logined');
  const other = (await owner.get('clients')).find(({ id }: { id: string }) => id !== client_id);
  // The other client takes the single place, so the client under test can only wait.
  const full = { date: '2026-03-10', class_max_number: 1, clients: [other.id] };
  const waitFor = async (time: string) => {
    const { id: class_id } = await save(owner, newClass({ ...full, time }));
    await owner.set('manage_waiting_list', { class_id, mode: 'add_client', client_id });
    return Object.hasOwn(await me.get('clients_dashboard_events_upcoming', { page: 1 }), class_id);
  };
  // At 08:00 the 07:45 class has begun and is gone from the list, while the 08:15 one is still
  // there. A booked client would keep seeing a running class.
  assert.deepEqual([await waitFor('07:45'), await waitFor('08:15')], [false, true]);
});
