/*
 * Pins the path and fields that each history call sends, without looking at replies. Every table
 * row holds the expected path, the expected fields and the call that should produce them. Methods
 * that send the same request appear in pairs with their ids swapped, '1', '2' against '2', '1', so
 * mixing up client and plan in one of them fails its row.
 */
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { WorkoutHistoryService } from './workout-history.service';

const DAY = '2024-03-05';
const client_id = '1';
const workout_id = '2';
const PLAN = { get_params: { client_id, workout_id } };
const RECORD = { client_id, workout_id, date_history: DAY };

describe('WorkoutHistoryService', () => {
  it.each<[string, object, (service: WorkoutHistoryService) => Observable<unknown>]>([
    ['get/get_workout_history_list', PLAN, (s) => s.getWorkoutHistoryList('1', '2')],
    ['get/get_workout_history_list', PLAN, (s) => s.getClientWorkoutHistory('2', '1')],
    [
      'get/get_workout_history_details',
      { get_params: RECORD },
      (s) => s.getWorkoutHistoryDetails('1', '2', DAY),
    ],
    [
      'get/get_workout_history_details',
      { get_params: RECORD },
      (s) => s.getClientWorkoutHistoryDetail('2', '1', DAY),
    ],
    ['get/get_previous_record', PLAN, (s) => s.getPreviousRecord('1', '2')],
    [
      'delete/delete_workout_history_details',
      { delete_id: RECORD },
      (s) => s.deleteRecordedHistory('1', '2', DAY),
    ],
    [
      'delete/delete_workout_history_details',
      { delete_id: RECORD },
      (s) => s.deleteClientWorkoutHistoryDetail('2', '1', DAY),
    ],
    [
      'get/client_pt_settings',
      { mode: 'other', fields: ['hide_watch_exercise_video'] },
      (s) => s.getMyPTSettings({ mode: 'other' }),
    ],
  ])('sends %s %j', (path, fields, call) => {
    // The last row passes only a mode, which shows that it replaces the default while the default
    // field list is still sent.
    expect(sentBy(WorkoutHistoryService, call)).toEqual([path, fields]);
  });
});
