/*
 * Supplies a list code and a record class to `CachedList`, which provides the other behaviour; the
 * app shares one instance.
 */
import { Injectable } from '@angular/core';
import { CachedList } from '@core/data/cached-list';
import { ExerciseCategoryModel } from './exercise-category.model';

/** The body parts of older exercises. */
@Injectable({ providedIn: 'root' })
export class ExerciseCategoryService extends CachedList<ExerciseCategoryModel> {
  protected readonly code = ExerciseCategoryModel.CODE;
  protected readonly record = ExerciseCategoryModel;
}
