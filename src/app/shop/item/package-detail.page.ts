/*
 * Page for buying a package: `type` selects the slot, title and terms that the inherited code
 * uses.
 */
import { Component } from '@angular/core';
import { STORE_ITEM, StoreItemPage } from './store-item.page';

@Component({
  selector: 'app-package-detail',
  imports: STORE_ITEM,
  templateUrl: './store-item.html',
  styleUrl: './store-item.css',
})
export default class PackageDetail extends StoreItemPage {
  protected readonly type = 'package';
}
