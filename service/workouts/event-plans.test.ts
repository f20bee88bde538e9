/*
 * Checks that an event works with its own copies of plans: an edit in the library reaches them
 * only when the request asks for it, and a deleted plan stays with the event. The test is one long
 * story on a shared service and trainer, so later assertions rely on the calls before them.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;

before(async () => {
  // Months count from 0, so the clock stands at 10 March 2026, 8:00. That puts the event of 9
  // March in the past.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

it('changes the copies of events only if requested', async () => {
  const [event, past] = [await save(owner, newClass()), await save(owner, newClass({ date: '2026-03-09' }))];
  const exercises = { 1: [{ name: 'Squat' }] };
  const { workout_id } = await owner.set('qz_workout', { qz_workout_name: 'Before', exercises });
  const [{ id: other }] = await owner.get('workouts');
  const assign = { workout_ids: [workout_id, other], type: 'event', event_ids: [event.id, past.id] };
  assert.equal((await owner.set('assign_workout', assign)).success, true);

  // A function, so that the event is read anew after each change.
  const plans = async (): Promise<string[]> =>
    (await owner.get('event_workouts', { event_id: event.id })).map(({ name }: { name: string }) => name);
  const exercise = async () =>
    (await owner.get('workout_exercises', { get_params: { workout_id, event_id: event.id } }))[0].name;
  const change = (name: string, fields: object = {}) =>
    owner.set('qz_workout', {
      ...fields,
      qzworkout: { workout_id, qz_workout_name: name, exercises: { 1: [{ name }] } },
    });
  await change('Library');
  // The library now says 'Library', but the event still shows the name and exercise from the time
  // it was assigned.
  assert.deepEqual([(await plans())[0], await exercise()], ['Before', 'Squat']);
  const { events_assigned } = await owner.get('workout_assign_list', { get_params: { workout_id } });
  assert.match(events_assigned[event.id], /^Circuit, Tue 7 Jul 2026/);
  // Past events aren't listed, though the plan was assigned to both.
  assert.equal(events_assigned[past.id], undefined);
  await change('All', { edit_workout_template_sync_assigns: 1 });
  assert.deepEqual([(await plans())[0], await exercise()], ['All', 'All']);

  // The event keeps plans that are deleted from the library.
  await owner.remove('workout', workout_id);
  assert.equal((await owner.set('assign_workout', assign)).success, true);
  // The deleted plan is accepted because the event already has it; the unknown id below is in
  // neither place and fails.
  assert.equal((await plans()).length, 2);
  assert.ok((await owner.set('assign_workout', { ...assign, workout_ids: ['none'] })).error);
  const unassign = { mode: 'unassign', type: 'event', event_id: event.id };
  await owner.set('manage_workout', { ...unassign, workout_id: other });
  assert.deepEqual(await plans(), ['All']);
  const stranger = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT']);
  assert.ok((await stranger.set('manage_workout', { ...unassign, workout_id })).error);
  // The refused request must also have left the plans alone, not just returned an error.
  assert.deepEqual(await plans(), ['All']);
});
