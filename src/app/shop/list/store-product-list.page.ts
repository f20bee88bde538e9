import { Component } from '@angular/core';
import type { StoreProductModel } from '../store-item.model';
import { STORE_LIST, StoreListPage } from './store-list.page';

@Component({
  selector: 'app-stores-product-list',
  imports: STORE_LIST,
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
        <div class="card-row">
          @if (item.photo) {
            <img class="card-photo" [src]="item.photo" alt="" loading="lazy" />
          }
          <div class="card-body">
            <h2 class="card-title" [plain]="item.name"></h2>
            <div class="price">
              {{ item.price | price }}
              @if (item.description) {
                <ion-icon
                  class="tip"
                  name="information-circle-outline"
                  aria-label="Description"
                  [helpTip]="item.description"
                />
              }
            </div>
          </div>
          <button
            type="button"
            class="pill row-opener"
            [attr.aria-label]="'Buy ' + item.name"
            (click)="open(item)"
          >
            Buy
          </button>
        </div>
      }
    </app-list-frame>
  `,
  styleUrl: './store-list.css',
})
export default class StoreProductListPage extends StoreListPage<StoreProductModel> {
  protected readonly type = 'product';

  protected choose(item: StoreProductModel): void {
    this.store.currentProduct.set(item);
  }
}
