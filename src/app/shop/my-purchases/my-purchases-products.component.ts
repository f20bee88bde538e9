/*
 * Shows the client's purchased products as cards, without tabs, as products have no active and
 * former halves. The parent passes both the rows and the list that loads them; the rows fill the
 * cards, while the list is combined with them into the part that the frame displays.
 */
import { Component, computed, input } from '@angular/core';
import type { ShownList } from '@core/data/shown-list';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ProductCardComponent } from '@app/catalogue/product-card/product-card.component';
import type { ProductModel } from '@app/catalogue/product.model';
import { partOf } from './holding-list';

@Component({
  selector: 'app-my-purchases-products',
  imports: [ListFrameComponent, ProductCardComponent],
  template: `
    <app-list-frame
      [list]="part()"
      skeleton="card"
      picture="assets/img/products_empty.svg"
      text="No products found"
      [isDisplayOnly]="true"
    >
      @for (product of items(); track product.id) {
        <app-product-card [product]="product" [price]="product.product_price" />
      }
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class MyPurchasesProducts {
  readonly items = input.required<readonly ProductModel[]>();
  /** The list that loads all purchases. */
  readonly list = input.required<ShownList>();
  /**
   * Hands over the items signal itself, not its current value, whereas the list is read here, so a
   * different list input builds a new part.
   */
  protected readonly part = computed(() => partOf(this.list(), this.items));
}
