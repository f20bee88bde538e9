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

/** The exercises of the older and newer library, and the business's own. */
@Injectable({ providedIn: 'root' })
export class ExerciseService extends BaseDataService {
  readonly staticData = signal(new ExerciseStaticDataModel());

  /** Older exercises by `category_id` or `search`. */
  readonly getAll = (fields: ServerRecord = {}) =>
    this.hapiGet(ExerciseModel.CODE, { ...FIRST_PAGE, ...fields });
  readonly getCustomExercises = (fields: ServerRecord = {}) =>
    this.hapiGet(ExerciseModel.CUSTOM_EXERCISES_REQUEST, { ...FIRST_PAGE, ...fields });
  /** The latest version of one of the business's own exercises. */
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
  /** Also deletes the business's exercises for newer plans. */
  readonly deleteCustomExercise = (id: string | null) =>
    this.hapiDelete(ExerciseModel.CUSTOM_EXERCISE_SAVE_REQUEST, id);

  /**
   * A warning before deleting an exercise, listing the plans that use it. Markup, or "" if there are none.
   */
  async usesOf(id: string | null): Promise<string> {
    const rows = rowsOf<{ readonly plans?: readonly string[] }>(
      await lastValueFrom(this.getQzExercises({ id: id ?? '' })),
    );
    const plans = rows.at(0)?.plans ?? [];
    return plans.length
      ? markup`<br>It is used in <b>${firstOf(plans).join(', ')}</b>. There, its name will stay, but not its video or instructions.`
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

  /** A page of newer exercises, or the one with this id. */
  readonly getQzExercises = ({ page = 1, searchTerm, id }: Search = {}) => {
    const search_term = id ? { exercise_id: id } : searchTerm || undefined;
    return this.hapiGet(ExerciseModel.QZ_CODE, { get_params: { page, search_term } });
  };
  /** Newer exercises that have the option `category` in the list `section`. */
  readonly getQzExercisesByCategory = (params: { readonly section: string; readonly category: string }) =>
    this.hapiGet(ExerciseModel.QZ_CODE, { get_params: params });
  readonly setQzExercise = (exercise: object) => this.hapiSet(ExerciseModel.QZ_SET_CODE, exercise);

  /** Uses the options stored on the phone if they are recent, unless `isForced`. */
  async getStaticData(isForced = false): Promise<ExerciseStaticDataModel> {
    const period = isForced ? 0 : AppConstants.TIME_REFRESH_15MINS;
    const data = await this.getStorageData<object>(ExerciseModel.STATIC_DATA, period);
    // Without the options, the editor would save exercises without any.
    if (!data) throw new RefusedRead();
    const options = new ExerciseStaticDataModel(data);
    this.staticData.set(options);
    return options;
  }

  #manageVideo(request: ServerRecord) {
    return this.hapiSet(ExerciseModel.MANAGE_EXERCISE_VIDEO_REQUEST, request);
  }
}
