import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { ListState, createSlice, sessionSlice } from '@core/state/slice';
import type { StoreVisit } from '@app/bookings/bookings.state';
import type { ServiceCategory } from '@app/catalogue/catalogue.state';
import type { ServiceType } from '@app/catalogue/service-cate.service';
import type {
  StoreItemModel,
  StoreMembershipModel,
  StorePackageModel,
  StoreProductModel,
} from './store-item.model';

/** What the service says of the store, beside its items. */
export interface StoreSettings {
  readonly noStoreAvailable?: boolean;
  /** What may be sold online, in the business's order. */
  readonly types?: readonly ServiceType[];
  /** The client has nothing stored to pay with. */
  readonly clientpay_is_empty?: boolean;
  readonly client_has_pay_method_connected?: boolean;
  readonly paypal_enabled?: boolean;
  /** The day on which every membership that is bought now has to begin; "" leaves it to the client. */
  readonly membership_enforce_start_date?: string;
}

/** The part of the store that has one kind of items. */
class StoreSection {
  readonly categories = new ListState<ServiceCategory>();
  /** The category that is open; `OTHER_CATEGORY_ID` for what has none. */
  readonly currentCategoryId = signal<string | null>(null);
}

/** The store that a client sees. */
class StoreState {
  readonly setting = signal<StoreSettings>({});
  /** All that is for sale, of every kind. `StoreService.items` has what this client is offered now. */
  readonly items = createSlice(ListState<StoreItemModel>, { timeRefresh: AppConstants.TIME_REFRESH_3MINS });
  readonly package = new StoreSection();
  readonly membership = new StoreSection();
  readonly product = new StoreSection();
  /** What the page of an item shows, with all that the client has chosen there. */
  readonly currentPackage = signal<StorePackageModel | null>(null);
  readonly currentMembership = signal<StoreMembershipModel | null>(null);
  readonly currentProduct = signal<StoreProductModel | null>(null);
  /** Set from the arrival out of a booking until the store is left for it, or entered by its own tab. */
  readonly visit = signal<StoreVisit | null>(null);
}

export const storeState = sessionSlice(() => new StoreState());
