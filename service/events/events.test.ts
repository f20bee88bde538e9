import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Event {
  readonly id: string;
  readonly date: string;
  readonly description: string;
  readonly cost: number;
  readonly trainer_id: string | null;
  readonly cancelled: 0 | 1;
  readonly repeat_type: string;
  readonly class_max_number: number;
  readonly in_waiting_list_count: number;
  readonly event_clients: readonly { readonly client_id: string; readonly charged: number }[];
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let clients: readonly string[];
let now = new Date(2026, 2, 10, 8);

before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  clients = (await owner.get('clients')).map(({ id }: { id: string }) => id);
});
after(() => service.close());

/** A class on Tuesdays in summer, far from what the demo has, unless something else is said. */
const newClass = (values: object = {}) => ({
  date: '2026-07-07',
  time: '18:00',
  is_class: true,
  duration_hours: 0,
  duration_mins: 45,
  description: 'Circuit',
  class_rate: 20,
  class_max_number: 12,
  trainer_id: null,
  clients: clients.slice(0, 3),
  ...values,
});

async function save(values: object, visitor = owner): Promise<Event> {
  const { errors, new_events, new_ids } = await visitor.set('event', values);
  assert.equal(errors, undefined);
  return new_events[new_ids];
}

const between = async (calendar_from: string, calendar_to: string, visitor = owner): Promise<Event[]> =>
  Object.values(await visitor.get('calendar_events', { calendar_from, calendar_to, trainer_ids: [] }));

const circuits = async (description = 'Circuit') =>
  (await between('2026-07-01', '2026-09-01'))
    .filter((event) => event.description === description)
    .sort((one, other) => one.date.localeCompare(other.date));

const idsIn = ({ event_clients }: Event) => event_clients.map(({ client_id }) => client_id);

/** What the page sends when it saves an event as it is. */
const asRead = (event: Event, changes: object = {}) => ({
  ...newClass(),
  eid: event.id,
  description: event.description,
  date: event.date.slice(0, 10),
  time: event.date.slice(11, 16),
  clients: idsIn(event),
  ...changes,
});

describe('a series', () => {
  it('keeps one moved occurrence apart from what is changed in all later ones', async () => {
    const first = await save(
      newClass({ description: 'Apart', repeat_type: 'weekly', repeat_end: '2026-08-04', repeat_days: [2] }),
    );
    const series = () => circuits('Apart');
    assert.deepEqual(
      (await series()).map(({ date }) => date),
      ['07', '14', '21', '28'].map((day) => `2026-07-${day} 18:00:00`).concat('2026-08-04 18:00:00'),
    );

    const [, second, third] = await series();
    assert.ok(second && third);
    await save(asRead(third, { date: '2026-07-23', time: '07:30', clients: clients.slice(0, 2) }));
    await save(asRead(second, { class_rate: 25, editmode: 'all', not_update_future_clients: false }));
    const changed = await series();
    assert.deepEqual(
      changed.map(({ date, cost, event_clients }) => `${date.slice(5, 16)} ${cost} ${event_clients.length}`),
      ['07-07 18:00 20 3', '07-14 18:00 25 3', '07-23 07:30 25 2', '07-28 18:00 25 3', '08-04 18:00 25 3'],
    );

    // All later ones an hour later and on Wednesdays: the one that was moved by itself keeps its day.
    await save(asRead(second, { date: '2026-07-15', time: '19:00', class_rate: 25, editmode: 'all' }));
    assert.deepEqual(
      (await series()).map(({ date }) => date.slice(5, 16)),
      ['07-07 18:00', '07-15 19:00', '07-23 19:00', '07-29 19:00', '08-05 19:00'],
    );
    assert.equal(first.repeat_type, 'weekly');
  });
});
