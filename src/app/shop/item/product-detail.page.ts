/*
 * Page for buying a product: `type` selects the slot, title and terms that the inherited code
 * uses.
 */
import { Component } from '@angular/core';
import { STORE_ITEM, StoreItemPage } from './store-item.page';

@Component({
  selector: 'app-product-detail',
  imports: STORE_ITEM,
  templateUrl: './store-item.html',
  styleUrl: './store-item.css',
})
export default class ProductDetail extends StoreItemPage {
  protected readonly type = 'product';
}
