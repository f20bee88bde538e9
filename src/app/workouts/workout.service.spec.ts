/*
 * Tests the workout service at the point where it talks to the server. A table first compares the
 * path and fields of each request. The later tests spy on `hapiSet` and `hapiGet`, to prove that
 * nothing is sent or to supply an answer, and then look at the returned value or at the client's
 * stored summary.
 */
import type { Observable } from 'rxjs';
import { lastValueFrom, of } from 'rxjs';
import { TestBed } from '@angular/core/testing';
import { sentBy } from '@core/data/sent-by';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { clientSummary } from '@app/finances/finances.state';
import { WorkoutModel } from './workout.model';
import { WorkoutService } from './workout.service';

const sets = { names: ['Reps'], values: [['10']], records: {} };
/**
 * Saving rewrites this exercise: the type is sent as "Circuits/Rounds", the name is dropped, and
 * an empty note and an empty list of sub-exercises are added.
 */
const ROUND = { id: '5', type: 'CircuitsRounds', sets, exercises_count: 3, name: 'Plank' };
/**
 * The empty category id is turned into undefined before sending, so the expected request has no
 * category.
 */
const PLAN = new WorkoutModel({ id: '1', name: 'A', service_category_id: '', exercises: [ROUND] });
const BODY = { qz_workout_name: 'A', exercises: {} };

describe('WorkoutService', () => {
  it.each<[string, object, (service: WorkoutService) => Observable<unknown>]>([
    [
      'set/workout',
      {
        id: '1',
        name: 'A',
        edit_workout_template_sync_assigns: 0,
        exercises: [
          { id: '5', note: '', type: 'Circuits/Rounds', sets, exercises_count: 3, sub_exercises: [] },
        ],
      },
      (s) => s.updateWorkout(PLAN),
    ],
    ['set/qz_workout', BODY, (s) => s.updateOrCreateQz(BODY)],
    [
      'set/qz_workout',
      { edit_workout_template_sync_assigns: 1, qzworkout: { ...BODY, workout_id: '1' } },
      (s) => s.updateOrCreateQz({ ...BODY, workout_id: '1', edit_workout_template_sync_assigns: 1 }),
    ],
    [
      'set/qz_workout',
      { assigned_id: '7', qzworkout: { ...BODY, workout_id: '1' } },
      (s) => s.updateOrCreateQz({ ...BODY, workout_id: '1', assigned_id: '7' }),
    ],
    [
      'set/manage_workout',
      { mode: 'emailing_mass', emailing_mass_mode: 'all', workout_id: 1, clients: [2], body: 'Hi' },
      (s) => s.setEmailMass({ mode: 'all', workout_id: '1', clients: ['2'], body: 'Hi' }),
    ],
    ['get/training_rest_days', {}, (s) => s.getWorkoutTrainingRestDay()],
  ])('sends %s %j', (path, fields, call) => {
    // `toEqual` ignores properties that are undefined. The rows can therefore leave out optional
    // fields such as is_recurring, which the service puts into the request even when they aren't
    // set.
    expect(sentBy(WorkoutService, call)).toEqual([path, fields]);
  });

  it("rejects saving a plan whose exercises haven't been loaded", async () => {
    const service = TestBed.inject(WorkoutService);
    // The spy must be in place before the call, since the error reply comes from the service
    // itself and the check is that no request was made.
    const send = vi.spyOn(service, 'hapiSet');
    const reply = await lastValueFrom(service.updateWorkout(new WorkoutModel({ id: '1', name: 'A' })));
    expect(reply.error).toBeTruthy();
    expect(send).not.toHaveBeenCalled();
  });

  // Only a successful answer may mark the summary as stale. After an error nothing has changed, so
  // the stored one stays valid.
  it.each([
    [{ success: true }, true],
    [{ error: 'No' }, false],
  ])("reloads the client's summary after assigning a plan: %j", async (answer, isStale) => {
    const [service, state] = [TestBed.inject(WorkoutService), TestBed.inject(StateService)];
    const summary = state.of(clientSummary);
    for (const assign of [
      () => service.setWorkoutRecurring({ client_ids: ['1'] }),
      () => service.assign(['2'], 'workout', { client_ids: ['1'] }),
    ]) {
      // Marks the summary as fresh before each call. Otherwise the stale state left by the first
      // way of assigning would let the second pass without doing anything.
      summary.lastestUpdateTime.set(now());
      // The message names the key in `result` that holds the answer, here "code".
      vi.spyOn(service, 'hapiSet').mockReturnValue(of({ message: 'code', result: { code: answer } }));
      await lastValueFrom(assign());
      expect(state.isStale(summary)).toBe(isStale);
    }
  });

  it('lists the clients and events of a plan, and none if the service sends an array', async () => {
    const service = TestBed.inject(WorkoutService);
    const answer = (payload: object) =>
      vi
        .spyOn(service, 'hapiGet')
        .mockReturnValue(of({ message: 'workout_assign_list', result: { workout_assign_list: payload } }));
    // The ids are the keys of the maps, so the numeric keys 4 and 9 come back as the strings "4"
    // and "9". A client is an object, an event only its name.
    answer({ clients_assigned: { 4: { client_name: 'Ben' } }, events_assigned: { 9: 'Class' } });
    expect(await lastValueFrom(service.getWorkoutAssignList('1'))).toEqual({
      clients_assigned: [{ client_id: '4', client_name: 'Ben' }],
      events_assigned: [{ event_id: '9', event_name: 'Class' }],
      adapted_days: [],
    });
    // Without the check for arrays, the index "0" would be taken for a client's id. The missing
    // events also give an empty list.
    answer({ clients_assigned: [{ client_name: 'Ben' }] });
    expect(await lastValueFrom(service.getWorkoutAssignList('1'))).toEqual({
      clients_assigned: [],
      events_assigned: [],
      adapted_days: [],
    });
  });
});
