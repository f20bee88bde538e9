/*
 * Lists the products of a category as cards with a "Buy" button. Unlike the package and membership
 * lists it has its own template, while loading, filtering and navigation are inherited. The button
 * calls the inherited `open`, which stores the product through `choose` and then goes to its
 * details.
 */
import { Component } from '@angular/core';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { ProductCardComponent } from '@app/catalogue/product-card/product-card.component';
import type { StoreProductModel } from '../store-item.model';
import { StoreListPage } from './store-list.page';

/**
 * Rows are tracked by id, so Angular keeps a card's elements when a reload brings a new object for
 * the same product.
 */
@Component({
  selector: 'app-stores-product-list',
  imports: [ListFrameComponent, PageHeaderComponent, ProductCardComponent],
  template: `
    <app-page-header title="Products" [back]="back" />
    <app-list-frame
      [list]="list"
      skeleton="card"
      picture="assets/img/client_products_empty.svg"
      text="There are no products in this category"
      [refresh]="refresh"
    >
      @for (item of list.rows(); track item.id) {
        <app-product-card [product]="item" [price]="item.price">
          <button
            type="button"
            class="pill row-opener"
            [attr.aria-label]="'Buy ' + item.name"
            (click)="open(item)"
          >
            Buy
          </button>
        </app-product-card>
      }
    </app-list-frame>
  `,
  styleUrl: './store-list.css',
})
export default class StoreProductListPage extends StoreListPage<StoreProductModel> {
  protected readonly type = 'product';

  protected choose(item: StoreProductModel): void {
    // Fills the slot that the product's details page reads.
    this.store.currentProduct.set(item);
  }
}
