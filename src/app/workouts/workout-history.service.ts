/*
 * Builds the requests that list, fetch and delete recorded workouts, and one that reads a training
 * setting. The methods that take the client first return the service's reply as it came. Those
 * that take the plan first delegate to them with the ids swapped back, and the two that read also
 * turn the payload into a model. Both ids are plain strings, so the compiler can't notice
 * arguments in the wrong order.
 */
import { Injectable } from '@angular/core';
import { map } from 'rxjs';
import { SettingsConstants } from '@core/constants/settings.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientModel as Client } from '@core/people/client.model';
import { WorkoutHistoryListModel, WorkoutHistoryRecordModel } from './workout-history.model';

/** The recorded workouts of a client's plan. */
@Injectable({ providedIn: 'root' })
export class WorkoutHistoryService extends BaseDataService {
  readonly getWorkoutHistoryList = (client_id: string, workout_id: string) =>
    this.hapiGet(Client.GET_WORKOUT_HISTORY_LIST_REQUEST, { get_params: { client_id, workout_id } });
  readonly getWorkoutHistoryDetails = (client_id: string, workout_id: string, date_history: string) =>
    this.hapiGet(Client.GET_WORKOUT_HISTORY_DETAILS_REQUEST, {
      get_params: { client_id, workout_id, date_history },
    });
  readonly getPreviousRecord = (client_id: string, workout_id: string) =>
    this.hapiGet(Client.GET_PREVIOUS_RECORD_REQUEST, { get_params: { client_id, workout_id } });
  readonly deleteRecordedHistory = (client_id: string, workout_id: string, date_history: string) =>
    this.hapiDelete(Client.DELETE_WORKOUT_HISTORY_DETAILS_REQUEST, { client_id, workout_id, date_history });

  // The same for the client's own planner, with the plan as first parameter.
  readonly getClientWorkoutHistory = (workout_id: string, client_id: string) =>
    this.getWorkoutHistoryList(client_id, workout_id).pipe(
      map((reply) => new WorkoutHistoryListModel(payloadOf(reply))),
    );
  readonly getClientWorkoutHistoryDetail = (workout_id: string, client_id: string, date_history: string) =>
    this.getWorkoutHistoryDetails(client_id, workout_id, date_history).pipe(
      map((reply) => new WorkoutHistoryRecordModel(payloadOf(reply))),
    );
  /**
   * Unlike the two reading methods above, this passes the reply on unmapped, so the caller has to
   * check the outcome itself.
   */
  readonly deleteClientWorkoutHistoryDetail = (workout_id: string, client_id: string, date_history: string) =>
    this.deleteRecordedHistory(client_id, workout_id, date_history);

  /**
   * `fields` is spread last, so the caller's entries win: { mode: 'other' } replaces 'pt' but
   * still asks for hide_watch_exercise_video. Passing an own `fields` list replaces the default
   * list instead of extending it.
   */
  readonly getMyPTSettings = (fields: ServerRecord = {}) =>
    this.hapiGet(SettingsConstants.CLIENT_CODE, {
      mode: 'pt',
      fields: ['hide_watch_exercise_video'],
      ...fields,
    }).pipe(map((reply) => payloadOf<ServerRecord>(reply)));
}
