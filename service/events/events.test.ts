/*
 * Runs a weekly class through three saves against a real service and checks which occurrences each
 * save reaches. The owner first edits one occurrence alone, then twice edits an earlier one
 * together with all later ones. The series is read again after each step, as every save may change
 * several events.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { asRead, between, newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let clients: readonly string[];
/**
 * Months count from 0, so this is 10 March 2026, 08:00, and the whole series in July and August is
 * still ahead.
 */
const now = new Date(2026, 2, 10, 8);

before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  clients = (await owner.get('clients')).map(({ id }: { id: string }) => id);
});
after(() => service.close());

const named = async (description: string) =>
  (await between(owner, '2026-07-01', '2026-09-01')).filter((event) => event.description === description);

describe('a series', () => {
  it('keeps one moved occurrence apart from what is changed in all later ones', async () => {
    // Tuesdays from 7 July to 4 August give five classes.
    const first = await save(
      owner,
      newClass({
        clients: clients.slice(0, 3),
        description: 'Apart',
        repeat_type: 'weekly',
        repeat_end: '2026-08-04',
        repeat_days: [2],
      }),
    );
    const series = () => named('Apart');
    assert.deepEqual(
      (await series()).map(({ date }) => date),
      ['07', '14', '21', '28'].map((day) => `2026-07-${day} 18:00:00`).concat('2026-08-04 18:00:00'),
    );

    const [, second, third] = await series();
    assert.ok(second && third);
    // Moves only the class of 21 July, to a Thursday morning, and drops its third client.
    await save(owner, asRead(third, { date: '2026-07-23', time: '07:30', clients: clients.slice(0, 2) }));
    await save(owner, asRead(second, { class_rate: 25, editmode: 'all', not_update_future_clients: false }));
    const changed = await series();
    assert.deepEqual(
      changed.map(({ date, cost, event_clients }) => `${date.slice(5, 16)} ${cost} ${event_clients.length}`),
      ['07-07 18:00 20 3', '07-14 18:00 25 3', '07-23 07:30 25 2', '07-28 18:00 25 3', '08-04 18:00 25 3'],
    );

    // All later ones an hour later and on Wednesdays: the one that was moved by itself keeps its day.
    await save(owner, asRead(second, { date: '2026-07-15', time: '19:00', class_rate: 25, editmode: 'all' }));
    // The moved class keeps 23 July but takes 19:00 like the others, which shift from 14 to 15
    // July and so on.
    assert.deepEqual(
      (await series()).map(({ date }) => date.slice(5, 16)),
      ['07-07 18:00', '07-15 19:00', '07-23 19:00', '07-29 19:00', '08-05 19:00'],
    );
    assert.equal(first.repeat_type, 'weekly');
  });
});
