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

/** Settings of the store. */
export interface StoreSettings {
  readonly noStoreAvailable?: boolean;
  /** Item types sold online, in the business's order. */
  readonly types?: readonly ServiceType[];
  /** Whether the client has no stored payment method. */
  readonly clientpay_is_empty?: boolean;
  readonly client_has_pay_method_connected?: boolean;
  readonly paypal_enabled?: boolean;
  /** The day on which all new memberships start, or "" if clients can choose. */
  readonly membership_enforce_start_date?: string;
}

/** The packages, memberships or products of the store. */
class StoreSection {
  readonly categories = new ListState<ServiceCategory>();
  /** The open category, or `OTHER_CATEGORY_ID` for items without one. */
  readonly currentCategoryId = signal<string | null>(null);
}

class StoreState {
  readonly setting = signal<StoreSettings>({});
  /** All items for sale. Use `StoreService.items` for those offered to this client now. */
  readonly items = createSlice(ListState<StoreItemModel>, { timeRefresh: AppConstants.TIME_REFRESH_3MINS });
  readonly package = new StoreSection();
  readonly membership = new StoreSection();
  readonly product = new StoreSection();
  /** The items open on the details pages, with the client's choices. */
  readonly currentPackage = signal<StorePackageModel | null>(null);
  readonly currentMembership = signal<StoreMembershipModel | null>(null);
  readonly currentProduct = signal<StoreProductModel | null>(null);
  /** The booking that the client came from. Null after returning to it, or after opening the store from its tab. */
  readonly visit = signal<StoreVisit | null>(null);
}

export const storeState = sessionSlice(() => new StoreState());
