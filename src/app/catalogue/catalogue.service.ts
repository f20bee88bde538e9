import { Injectable, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { MembershipService } from '@app/packages/membership.service';
import { ServiceMembershipModel } from '@app/packages/membership.model';
import { ServicePackageModel } from '@app/packages/package.model';
import { PackageService } from '@app/packages/package.service';
import { ProductModel } from './product.model';
import { ProductService } from './product.service';
import type { ServiceType } from './service-cate.service';

/** What every kind of the catalogue is called in titles and messages. */
export const KIND_TITLES: Readonly<Record<ServiceType, string>> = {
  product: 'Product',
  membership: 'Membership',
  package: 'Package',
};

/** Reads what a kind of the catalogue has to sell. */
@Injectable({ providedIn: 'root' })
export class CatalogueService {
  readonly #services: Readonly<Record<ServiceType, { getAllServices(): Observable<Reply> }>> = {
    product: inject(ProductService),
    membership: inject(MembershipService),
    package: inject(PackageService),
  };
  readonly #records = {
    product: ProductModel,
    membership: ServiceMembershipModel,
    package: ServicePackageModel,
  };

  getAll(type: ServiceType): Observable<readonly object[]> {
    const record = this.#records[type];
    return this.#services[type]
      .getAllServices()
      .pipe(map((reply) => rowsOf(reply).map((row) => new record(row))));
  }
}
