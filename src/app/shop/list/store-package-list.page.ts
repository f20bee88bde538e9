/*
 * Lists the packages of a category, and supplies the expiry text and the slot for the chosen
 * package.
 */
import { Component } from '@angular/core';
import type { StorePackageModel } from '../store-item.model';
import { STORE_LIST, StoreListPage } from './store-list.page';

@Component({
  selector: 'app-stores-package-list',
  imports: STORE_LIST,
  templateUrl: './store-service-list.html',
  styleUrl: './store-list.css',
})
export default class StorePackageListPage extends StoreListPage<StorePackageModel> {
  protected readonly type = 'package';
  protected readonly title = 'Packages';
  protected readonly noun = 'packages';
  /**
   * Empty for every package. The membership list uses the same template file and returns a text
   * such as `/month` here.
   */
  protected readonly periodOf: (item: StorePackageModel) => string = () => '';

  protected termOf({ expiry_date }: StorePackageModel): string {
    // Packages without an expiry date get no text at all.
    return expiry_date ? `Expiry date: ${expiry_date}` : '';
  }

  protected choose(item: StorePackageModel): void {
    this.store.currentPackage.set(item);
  }
}
