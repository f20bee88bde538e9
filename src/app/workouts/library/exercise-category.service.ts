import { Injectable } from '@angular/core';
import { CachedList } from '@core/data/cached-list';
import { ExerciseCategoryModel } from './exercise-category.model';

/** The parts of the body by which exercises are filed. */
@Injectable({ providedIn: 'root' })
export class ExerciseCategoryService extends CachedList<ExerciseCategoryModel> {
  protected readonly code = ExerciseCategoryModel.CODE;
  protected readonly record = ExerciseCategoryModel;
}
