/*
 * Shows the products in the shared catalogue list, adding only the price to each row and passing
 * the page's enter event on.
 */
import { Component, viewChild } from '@angular/core';
import { PricePipe } from '@core/pipes/price.pipe';
import { BasePage } from '@core/page/base-page';
import { CatalogueListComponent } from '../catalogue-list/catalogue-list.component';

@Component({
  selector: 'app-services-product-list',
  imports: [CatalogueListComponent, PricePipe],
  template: `
    <app-catalogue-list type="product" notice="No products">
      <ng-template let-product>{{ product.product_price | price }}</ng-template>
    </app-catalogue-list>
  `,
})
export default class ServiceProductListPage extends BasePage {
  protected readonly list = viewChild.required(CatalogueListComponent);

  ngOnEnter(): Promise<void> {
    // The list doesn't load through this page otherwise, so the call must stay.
    return this.list().enter();
  }
}
