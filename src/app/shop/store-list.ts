import { inject } from '@angular/core';
import type { Observable } from 'rxjs';
import { type ListSlice, PagedList } from '@core/data/paged-list';
import { StateService } from '@core/state/state.service';
import { storeState } from './shop.state';
import type { StoreItemModel } from './store-item.model';
import { StoreService } from './store.service';

/** A list of some of the store's items. All pages share the same data, which loads in one request. */
export function storeList<T extends StoreItemModel>(shown: () => readonly T[]): PagedList<T> {
  const [state, store] = [inject(StateService), inject(StoreService)];
  return new PagedList<T>({
    slice: () => state.of(storeState).items as unknown as ListSlice<T>,
    load: () => store.getClientData() as Observable<readonly T[]>,
    arrange: shown,
  });
}
