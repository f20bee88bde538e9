import { Component, input } from '@angular/core';
import { PricePipe } from '@core/pipes/price.pipe';
import { FORM } from '@core/ui/form';
import type { ServiceSale } from './service-sale';

/** The choice of a discount code for a sale, and what the service costs with it. */
@Component({
  selector: 'app-sale-discount',
  imports: [FORM, PricePipe],
  template: `
    @if (sale().code()) {
      <p class="form-note">
        {{ priceLabel() }}: <strong>{{ sale().cost() | price }}</strong> with discount applied
      </p>
    }
    @if (sale().hasCodes()) {
      <app-field label="Discount code" [isShort]="true" [isSelect]="true">
        <select [(ngModel)]="sale().discountId">
          <option value="">Choose discount code</option>
          @for (code of sale().codes(); track code.id) {
            <option [value]="code.id">{{ code.fullStr }}</option>
          }
        </select>
      </app-field>
    }
  `,
})
export class SaleDiscountComponent {
  readonly sale = input.required<ServiceSale>();
  readonly priceLabel = input('Price');
}
