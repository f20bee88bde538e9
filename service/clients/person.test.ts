/*
 * Runs the client, family and note requests against a real service, signed in as the owner or as
 * trainers with fewer rights. The tests share one service and its data, and changes made by one
 * remain for the next, so their order matters: the first expects Daniel to be out of the trainer's
 * reach, and the second assigns him to that trainer.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { TrainerConstants as Right } from '../../src/app/core/constants/trainer.constants.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Person {
  readonly id: string;
  readonly first: string;
  readonly trainer_id: string;
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let people: Map<string, Person>;
before(async () => {
  // Months count from 0, so the clock stands at 8:00 on 10 March 2026.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  // Keyed by first name, so two clients with the same one would overwrite each other. The records
  // are a snapshot and don't follow later changes.
  people = new Map((await owner.get('clients')).map((client: Person) => [client.first, client]));
});
after(() => service.close());

const idOf = (first: string) => people.get(first)?.id ?? '';

it('shows trainers only the family members who are their own clients', async () => {
  const staff = await service.visitor.signIn('staff@example.com');
  const trainer_id = people.get('Priya')?.trainer_id;
  await owner.set('client', { cid: idOf('Grace'), trainer_id });
  const family: Person[] = await staff.get('get_list_family_accounts', { client_id: idOf('Grace') });
  assert.deepEqual(
    family.map(({ first }) => first),
    ['Grace'],
  );
  const member = { first: 'Ife', last: 'Okafor' };
  // The first round tries to add a member, the second to rename Samuel.
  for (const changes of [{}, { client_id: idOf('Samuel') }]) {
    const parent_client_id = idOf('Daniel');
    assert.ok((await staff.set('add_family_account', { parent_client_id, ...member, ...changes })).error);
  }
  assert.ok((await staff.remove('delete_family_account', idOf('Samuel'))).error);
});

it("changes no family members whom the trainer can't see", async () => {
  const staff = await service.visitor.signIn('staff@example.com');
  const { trainer_id } = await staff.get('user_logined');
  for (const first of ['Daniel', 'Grace']) await owner.set('client', { cid: idOf(first), trainer_id });
  // Takes Samuel away from the trainer, so that the status change below has one family member it
  // must leave alone.
  await owner.set('client', { cid: idOf('Samuel'), trainer_id: 0 });
  assert.ok((await staff.set('client', { cid: idOf('Daniel'), status: 'inactive' })).new_client);
  const statuses = new Map(
    (await owner.get('clients')).map(({ first, status }: Person & { status: string }) => [first, status]),
  );
  assert.deepEqual(
    ['Daniel', 'Grace', 'Samuel'].map((first) => statuses.get(first)),
    ['inactive', 'inactive', 'active'],
  );
});

it("requires rights for changing a client's status and for seeing amounts", async () => {
  const rights = [Right.CLIENTS_PERMISSION, Right.CLIENTS_PREVENT_CHANGING_CLIENT_STATUS_PERMISSION];
  const trainer = await trainerWith(service.visitor, rights);
  const cid = idOf('Hannah');
  // Refusals of `client` arrive in `errors`, as its `errorField` says, not in `error`.
  assert.ok((await trainer.set('client', { cid, status: 'inactive' })).errors);
  // The unchanged status is sent on purpose: it must not block saving the city.
  assert.ok((await trainer.set('client', { cid, status: 'active', city: 'Perth' })).new_client);
  const report = await trainer.get('clientsummary', { summary_client_id: cid });
  assert.ok(report.packages.length > 0);
  // The packages are still reported, just without the amounts.
  assert.deepEqual([report.total_paid, report.amountdue], [undefined, undefined]);
});

it("keeps a note's date, sorts by it, and restores a removed note", async () => {
  const client_id = idOf('Ben');
  const notes = () => owner.get('get_client_notes', { client_id });
  const { new_note } = await owner.set('client_note', {
    client_id,
    note_body: 'Squats',
    created_date: '2026-02-01',
  });
  assert.deepEqual(await notes(), [new_note]);
  assert.equal(new_note.created_date, '2026-02-01');
  await owner.remove('client_note', new_note.id);
  assert.deepEqual(await notes(), []);
  await owner.set('client_note_undo_deletion', { note_id: new_note.id, client_id });
  const earlier = { client_id, note_body: 'Forgotten', created_date: '2026-01-31' };
  const { new_note: added } = await owner.set('client_note', earlier);
  // The note added last comes second, as its date is a day earlier: the newest date is first,
  // whatever the order of adding.
  assert.deepEqual(await notes(), [new_note, added]);
});
