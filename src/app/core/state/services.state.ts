/*
 * Holds the catalogue's lists and, separately, those of the store, so that loading or buying in
 * the store leaves the catalogue's rows alone. The store adds the chosen item to each of its
 * lists.
 */
import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import type { ProductModel } from '@app/catalogue/product.model';
import type { ClassTemplateModel } from '@app/catalogue/templates/class-template.model';
import type { SessionTemplateModel } from '@app/catalogue/templates/session-template.model';
import { BaseState, ListState, ServiceListState, createSlice } from './slice';

export class ServicesState {
  readonly package = new ServiceListState();
  readonly membership = new ServiceListState();
  readonly product = new ServiceListState<ProductModel>();
  readonly sessionTemplate = new ListState<SessionTemplateModel>();
  readonly classTemplate = new ListState<ClassTemplateModel>();
}

/** A kind of the store, with the item that is being bought. */
export class StoreListState extends ServiceListState {
  readonly currentItem = signal<unknown>(null);
}

export class StoreState extends BaseState {
  readonly package = new StoreListState();
  readonly membership = new StoreListState();
  readonly product = new StoreListState();
  readonly isForceUpdate = signal(false);
}

/**
 * `createSlice` sets only the signals of StoreState itself, so the three minutes don't reach the
 * lists inside, which keep the interval they were constructed with.
 */
export function createStoreState(): StoreState {
  return createSlice(StoreState, { timeRefresh: AppConstants.TIME_REFRESH_3MINS });
}
