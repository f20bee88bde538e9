/*
 * Holds the catalogue's lists as signals, with one state for each type. In ServiceListState, items
 * and categories load separately but share one object, and `categoryList` presents the categories
 * in the shape of a list of their own.
 */
import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { ListState, clientSlice, sessionSlice } from '@core/state/slice';
import type { ProductModel } from './product.model';
import type { ClassTemplateModel } from './templates/class-template.model';
import type { SessionTemplateModel } from './templates/session-template.model';

export interface ServiceCategory {
  readonly id: string;
  readonly name: string;
  readonly order?: number;
}

/** The packages, memberships or products of the catalogue. */
export class ServiceListState<T = unknown> {
  readonly items = signal<readonly T[]>([]);
  /**
   * The same signal as `categoryList.items`, so a change through either name is seen by both.
   */
  readonly categories = signal<readonly ServiceCategory[]>([]);
  /**
   * Null until a category is chosen. The list page doesn't load without it.
   */
  readonly currentCategoryId = signal<string | null>(null);
  readonly isInit = signal(false);
  readonly hasFailed = signal(false);
  readonly isInitCategories = signal(false);
  readonly lastestUpdateTime = signal(0);
  readonly lastestUpdateCategories = signal(0);
  /**
   * Shared with `categoryList`, so a new interval applies to items and categories alike.
   */
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
  /** The categories have their own loading state. */
  readonly categoryList = {
    items: this.categories,
    isInit: this.isInitCategories,
    hasFailed: signal(false),
    lastestUpdateTime: this.lastestUpdateCategories,
    timeRefresh: this.timeRefresh,
  };
}

/**
 * The names of the fields are also the type names by which CatalogueListComponent looks up its
 * slice, so they must match.
 */
class ServicesState {
  readonly package = new ServiceListState();
  readonly membership = new ServiceListState();
  readonly product = new ServiceListState<ProductModel>();
  /** Only the categories of workout plans. */
  readonly workout = new ServiceListState();
  readonly sessionTemplate = new ListState<SessionTemplateModel>();
  readonly classTemplate = new ListState<ClassTemplateModel>();
}

export const servicesState = sessionSlice(() => new ServicesState());

/** The products of the open client. */
export const clientProducts = clientSlice(() => new ListState<ProductModel>());
