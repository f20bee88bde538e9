/*
 * Reads and changes the categories of the catalogue, and decides which page opens it. Opening goes
 * through `getServiceCategories`, which refreshes the shared slice of the type if it is too old,
 * and then `gotoServiceCategories`, which chooses between the page of categories and the list of
 * items. Both pages receive their input through the navigation state, and `onBackRoute` later
 * reads the client from it to find the way back.
 */
import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom, map } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { LoaderService } from '@core/feedback/loader.service';
import type { ClientModel } from '@core/people/client.model';
import { isExpriedTime, now } from '@core/records/clock';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { type ServiceCategory, servicesState } from './catalogue.state';
import { ServiceMembershipModel } from './membership.model';
import { ServicePackageModel } from './package.model';
import { ProductModel } from './product.model';

/** The types of items that are sold, each with its own list and categories. */
export type ServiceType = 'product' | 'package' | 'membership';

/** Everything with categories, which includes workout plans. */
export type CategorizedType = ServiceType | 'workout';

/** Categories, buyers and sorting of the catalogue, and the navigation into and out of it. */
@Injectable({ providedIn: 'root' })
export class ServiceCateService extends BaseDataService {
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);

  /**
   * Returns the rows without storing them. `loadCategories` is the variant that also updates the
   * shared state.
   */
  getAll(type: string): Observable<readonly ServiceCategory[]> {
    return this.hapiGet(ServiceConstants.SERVICE_CATEGORY_REQUEST, { service: type }).pipe(
      map(rowsOf<ServiceCategory>),
    );
  }

  /**
   * The type comes last, so it overrides a `service` among the fields.
   */
  addCategory(type: string, fields: ServerRecord): Observable<Reply> {
    return this.hapiSet(ServiceConstants.SERVICE_CATEGORY_REQUEST, { ...fields, service: type });
  }

  /**
   * Uses the same request as adding. The id marks the change as one to an existing category, and
   * no type is sent.
   */
  editCategory(id: string, fields: ServerRecord): Observable<Reply> {
    return this.hapiSet(ServiceConstants.SERVICE_CATEGORY_REQUEST, { ...fields, id });
  }

  removeCategory(id: string): Observable<Reply> {
    return this.hapiDelete(ServiceConstants.SERVICE_CATEGORY_REQUEST, id);
  }

  getActiveClients(type: ServiceType, serviceId: string): Observable<Reply> {
    return this.hapiGet(ServiceConstants.GET_ACTIVCE_CLIENTS, { mode: `${type}s`, service_id: serviceId });
  }

  /**
   * Positions start at 1: items a and b are sent with the orders 1 and 2. The "Other" category
   * exists just in the app, so its id is sent as an empty string. A null list is sent as an empty
   * one.
   */
  setServiceSortOrder(
    type: ServiceType,
    categoryId: string,
    items: readonly { readonly id?: string }[] | null,
  ): Observable<Reply> {
    return this.hapiSet(ServiceConstants.SET_SORT_ORDER, {
      name: `${type}s`,
      category_id: categoryId === ServiceConstants.OTHER_CATEGORY_ID ? '' : categoryId,
      data: (items ?? []).map(({ id }, index) => ({ id, order: index + 1 })),
    });
  }

  /**
   * If the request fails, the error leaves the method before the time is set, so the old
   * categories and their age stay as they were and the next opening can try again.
   */
  async loadCategories(type: ServiceType): Promise<readonly ServiceCategory[]> {
    const slice = this.state.of(servicesState)[type];
    slice.categories.set(await lastValueFrom(this.getAll(type)));
    slice.lastestUpdateCategories.set(now());
    slice.isInitCategories.set(true);
    return slice.categories();
  }

  /**
   * Opens the catalogue, starting with the categories if there are any. If a client is given, the chosen item
   * is sold to them.
   */
  async getServiceCategories(
    type: ServiceType,
    specialRoute: string,
    client?: ClientModel,
    force = false,
  ): Promise<void> {
    const slice = this.state.of(servicesState)[type];
    // `force` reloads even if the categories are still recent. The loader covers the request, and
    // navigation waits for it, as the next step depends on whether there are categories.
    if (force || isExpriedTime(slice.lastestUpdateCategories(), slice.timeRefresh())) {
      await this.#loader.during(() => this.loadCategories(type));
    }
    this.gotoServiceCategories(type, specialRoute, client);
  }

  /**
   * Uses the categories already in the state, without a request. Blank models replace those of an
   * item opened earlier.
   */
  gotoServiceCategories(type: ServiceType, specialRoute: string, client?: ClientModel): void {
    const slice = this.state.of(servicesState)[type];
    const state = {
      package: new ServicePackageModel(),
      membership: new ServiceMembershipModel(),
      product: new ProductModel(),
      client,
    };
    // The page of categories needs the type and the route of the list, to which it navigates after
    // a choice.
    if (slice.categories().length) {
      this.#navParams.state = { ...state, type, specialRoute };
      void this.#nav.navigateForward('/services-categories');
    } else {
      this.#navParams.state = state;
      // Without categories, the items are all under "Other", so this is selected before the list
      // opens.
      slice.currentCategoryId.set(ServiceConstants.OTHER_CATEGORY_ID);
      void this.#nav.navigateForward(`/${specialRoute}`);
    }
  }

  /** Returns to the services menu, or to the client if an item was being sold to one. */
  onBackRoute(type: ServiceType): void {
    // The client in the navigation state is the sign of a sale. For a package, the way back is
    // then `/clients-services/packages`.
    if (!this.#navParams.state?.['client']) {
      void this.#nav.navigateBack('/tabs/services');
      return;
    }
    void this.#nav.navigateBack(`/clients-services/${type}s`);
  }
}
