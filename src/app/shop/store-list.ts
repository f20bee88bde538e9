import { inject } from '@angular/core';
import type { Observable } from 'rxjs';
import { type ListSlice, PagedList } from '@core/data/paged-list';
import { StateService } from '@core/state/state.service';
import { storeState } from './shop.state';
import type { StoreItemModel } from './store-item.model';
import { StoreService } from './store.service';

/** The store for a page that shows some of it. All of it comes at once, and the pages share it. */
export function storeList<T extends StoreItemModel>(shown: () => readonly T[]): PagedList<T> {
  const [state, store] = [inject(StateService), inject(StoreService)];
  return new PagedList<T>({
    slice: () => state.of(storeState).items as unknown as ListSlice<T>,
    load: () => store.getClientData() as Observable<readonly T[]>,
    arrange: shown,
  });
}
