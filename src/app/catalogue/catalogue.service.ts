/*
 * Loads all items of one type and turns each row of the reply into a model. The type selects both
 * the request and the model class from one table, and `find` builds on the same request as the
 * lists.
 */
import { Injectable } from '@angular/core';
import { type Observable, lastValueFrom, map } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { requireFound } from '@core/data/merge.service';
import { rowsOf } from '@core/data/read-reply';
import { MembershipModel, ServiceMembershipModel } from './membership.model';
import { PackageModel, ServicePackageModel } from './package.model';
import { ProductModel } from './product.model';
import type { CategorizedType, ServiceType } from './service-cate.service';

/** The names used in titles and messages. */
export const KIND_TITLES: Readonly<Record<CategorizedType, string>> = {
  product: 'Product',
  membership: 'Membership',
  package: 'Package',
  workout: 'Workout',
};

/**
 * Each request must stay paired with the class that reads its rows. Workouts have a title above
 * but no entry here, so this service doesn't load them.
 */
const KINDS = {
  product: { request: ProductModel.GET_ALL_SERVICES_REQUEST, record: ProductModel },
  membership: { request: MembershipModel.GET_ALL_SERVICES_REQUEST, record: ServiceMembershipModel },
  package: { request: PackageModel.GET_ALL_SERVICES_REQUEST, record: ServicePackageModel },
};

/** Loads the products, packages or memberships of the catalogue. */
@Injectable({ providedIn: 'root' })
export class CatalogueService extends BaseDataService {
  getAll(type: ServiceType): Observable<readonly object[]> {
    const { request, record } = KINDS[type];
    return this.hapiGet(request, { all_items: 1 }).pipe(
      map((reply) => rowsOf(reply).map((row) => new record(row))),
    );
  }

  /** Returns the latest version of an item. */
  async find(type: ServiceType, id: string): Promise<object> {
    // Requests the whole list again and picks the item by its id, so this costs as much as loading
    // the list.
    const rows: readonly { readonly id?: string }[] = await lastValueFrom(this.getAll(type));
    return requireFound(
      rows.find((row) => row.id === id),
      type,
    );
  }
}
