import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { type Reply, stripList } from '@core/data/reply';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { MembershipService } from '@app/packages/membership.service';
import { ServiceMembershipModel } from '@app/packages/membership.model';
import { ServicePackageModel } from '@app/packages/package.model';
import { PackageService } from '@app/packages/package.service';
import { ProductModel } from './product.model';
import { ProductService } from './product.service';
import { ServiceCateService, type ServiceType } from './service-cate.service';

/** What every kind of the catalogue is called in titles and messages. */
export const KIND_TITLES: Readonly<Record<ServiceType, string>> = {
  product: 'Product',
  membership: 'Membership',
  package: 'Package',
};

/** Loads a kind's catalogue into its slice, where the categories page, the lists and the editors find it. */
@Injectable({ providedIn: 'root' })
export class CatalogueService {
  readonly #state = inject(StateService);
  readonly #categories = inject(ServiceCateService);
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

  async loadItems(type: ServiceType): Promise<void> {
    const slice = this.#state.servicesState[type];
    slice.hasFailed.set(false);
    try {
      const rows = stripList(await lastValueFrom(this.#services[type].getAllServices()));
      const items = rows.map((row) => new this.#records[type](row));
      slice.items.set(items as never[]);
      slice.isNoItem.set(items.length === 0);
      slice.isInit.set(true);
      slice.lastestUpdateTime.set(now());
    } catch (error) {
      slice.hasFailed.set(true);
      throw error;
    }
  }

  /** Loads categories and catalogue side by side. */
  async reload(type: ServiceType): Promise<void> {
    await Promise.all([this.#categories.loadCategories(type), this.loadItems(type)]);
  }
}
