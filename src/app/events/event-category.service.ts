/*
 * Gives pages the categories of events, all of them or those of classes or sessions alone, and
 * sends changes to them. Lists are read through getAll, and the lookups by id then work on a list
 * that the caller has already loaded.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import type { Reply } from '@core/data/reply';
import { EventCategoryModel } from './event-category.model';

@Injectable({ providedIn: 'root' })
export class EventCategoryService extends CachedList<EventCategoryModel> {
  protected readonly code = EventCategoryModel.CODE;
  protected readonly record = EventCategoryModel;
  protected override readonly defaultEntry = EventCategoryModel.NO_ASSIGNED_CATEGORY;

  /** All categories, or only those of classes (true) or sessions (false). */
  override async getAll(isClass?: boolean): Promise<readonly EventCategoryModel[]> {
    const all = await super.getAll();
    // Compared with undefined because false is a choice too: it asks for the categories of
    // sessions.
    return isClass === undefined ? all : all.filter(({ is_class }) => is_class === isClass);
  }

  override async getAllWithDefault(isClass?: boolean): Promise<readonly EventCategoryModel[]> {
    // The default entry has no is_class, so it is added after filtering, which would drop it.
    return this.withDefault(await this.getAll(isClass));
  }

  setCategory(category: EventCategoryModel): Observable<Reply> {
    return this.hapiSet(EventCategoryModel.CATEGORY_REQUEST, category);
  }

  deleteCategory({ id }: EventCategoryModel): Observable<Reply> {
    return this.hapiDelete(EventCategoryModel.CATEGORY_REQUEST, id);
  }

  getColorById(categories: readonly EventCategoryModel[], id: string | null | undefined): string {
    // An empty colour falls back to the default, as an unknown id does. An empty name is kept
    // below.
    return this.getById(categories, id)?.color || EventCategoryModel.DEFAULT_COLOR;
  }

  getAllClassCategories(): Promise<readonly EventCategoryModel[]> {
    return this.getAll(true);
  }

  getNameById(categories: readonly EventCategoryModel[], id: string | null | undefined): string {
    return this.getById(categories, id)?.name ?? EventCategoryModel.NO_ASSIGNED_CATEGORY.name;
  }
}
