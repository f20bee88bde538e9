import { Injectable, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { findIn } from '@core/data/merge.service';
import { RefusedRead, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { markup } from '@core/records/markup';
import { firstOf } from '@core/records/texts';
import { ExerciseStaticDataModel } from './exercise-options.model';
import { ExerciseModel } from './exercise.model';

const FIRST_PAGE = { limit: 20, offset: 0 } as const;

interface Search {
  readonly page?: number;
  readonly searchTerm?: string;
  readonly id?: string;
}

/** The library of exercises, of the older and the newer kind, and what the business adds to it. */
@Injectable({ providedIn: 'root' })
export class ExerciseService extends BaseDataService {
  /** The options that were loaded last. */
  readonly staticData = signal(new ExerciseStaticDataModel());

  /** Older exercises, of a `category_id` or by what is searched in `search`. */
  readonly getAll = (fields: ServerRecord = {}) =>
    this.hapiGet(ExerciseModel.CODE, { ...FIRST_PAGE, ...fields });
  readonly getCustomExercises = (fields: ServerRecord = {}) =>
    this.hapiGet(ExerciseModel.CUSTOM_EXERCISES_REQUEST, { ...FIRST_PAGE, ...fields });
  /** One of the business's own as it is by now. */
  readonly findCustomExercise = (id: string | null) => {
    return findIn(this.getCustomExercises({ limit: 100_000 }), ExerciseModel, id, 'exercise');
  };
  readonly getExerciseDetails = (id: string) => this.hapiGet(ExerciseModel.EXERCISE_DETAILS_REQUEST, { id });

  readonly editExerciseVideoLink = ({ id, video_link }: ExerciseModel) =>
    this.#manageVideo({ mode: 'edit', exercise_id: id, video_link });
  readonly deleteExerciseVideoLink = ({ id }: ExerciseModel) =>
    this.#manageVideo({ mode: 'delete', exercise_id: id });

  readonly saveCustomExercise = (exercise: ExerciseModel) =>
    this.hapiSet(ExerciseModel.CUSTOM_EXERCISE_SAVE_REQUEST, exercise);
  /** Also for the business's exercises of the newer kind. */
  readonly deleteCustomExercise = (id: string | null) =>
    this.hapiDelete(ExerciseModel.CUSTOM_EXERCISE_SAVE_REQUEST, id);

  /** What has to be said before an own exercise is removed: which plans have it. Markup, "" for none. */
  async usesOf(id: string | null): Promise<string> {
    const rows = rowsOf<{ readonly plans?: readonly string[] }>(
      await lastValueFrom(this.getQzExercises({ id: id ?? '' })),
    );
    const plans = rows.at(0)?.plans ?? [];
    return plans.length
      ? markup`<br>These plans have it, and keep no more than its name: <b>${firstOf(plans).join(', ')}</b>.`
      : '';
  }

  readonly getMeasurementTypes = () =>
    this.getStorageData<Readonly<Record<string, string>>>(
      ExerciseModel.MEASUREMENT_TYPE_REQUEST,
      AppConstants.TIME_REFRESH_60MINS,
    );
  readonly getDefaultMeasurementValues = () =>
    this.getStorageData<ServerRecord>(
      ExerciseModel.DEFAULT_MEASUREMENT_VALUES_REQUEST,
      AppConstants.TIME_REFRESH_60MINS,
    );

  /** A page of newer exercises, or the one that an id names. */
  readonly getQzExercises = ({ page = 1, searchTerm, id }: Search = {}) => {
    const search_term = id ? { exercise_id: id } : searchTerm || undefined;
    return this.hapiGet(ExerciseModel.QZ_CODE, { get_params: { page, search_term } });
  };
  /** Those that have the option `category` in the list `section`. */
  readonly getQzExercisesByCategory = (params: { readonly section: string; readonly category: string }) =>
    this.hapiGet(ExerciseModel.QZ_CODE, { get_params: params });
  readonly setQzExercise = (exercise: object) => this.hapiSet(ExerciseModel.QZ_SET_CODE, exercise);

  /** With `isForced` the service is asked, and the phone keeps what it says. */
  async getStaticData(isForced = false): Promise<ExerciseStaticDataModel> {
    const period = isForced ? 0 : AppConstants.TIME_REFRESH_15MINS;
    const data = await this.getStorageData<object>(ExerciseModel.STATIC_DATA, period);
    // An editor without options would save an exercise that has none.
    if (!data) throw new RefusedRead();
    const options = new ExerciseStaticDataModel(data);
    this.staticData.set(options);
    return options;
  }

  #manageVideo(request: ServerRecord) {
    return this.hapiSet(ExerciseModel.MANAGE_EXERCISE_VIDEO_REQUEST, request);
  }
}
