/*
 * Shows a select with the promo codes of a sale and, once one is applied, the reduced price. It
 * keeps no state of its own: the select writes the chosen id to `discountId` of the sale, whose
 * `code` and `cost` signals then update the paragraph and the `hanging` class of the host. Without
 * accepted codes the select is left out.
 */
import { Component, input } from '@angular/core';
import { PricePipe } from '@core/pipes/price.pipe';
import { FORM } from '@core/ui/form';
import type { ServiceSale } from './service-sale';

/** Selects a promo code for a sale, and shows the discounted price. */
@Component({
  selector: 'app-sale-discount',
  imports: [FORM, PricePipe],
  template: `
    @if (sale().code()) {
      <p>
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
  styles: `
    /* Continues the row of the price directly above. */
    p {
      position: relative;
      padding: 0 var(--side) 13px 0;
      margin: -6px 0 0 var(--side);
      color: var(--text-2);
      font-size: 14px;
      line-height: 19px;
      text-align: right;
    }

    p::after {
      position: absolute;
      right: 0;
      bottom: 0;
      left: 0;
      height: var(--hairline);
      background: var(--line);
      content: '';
    }

    strong {
      color: var(--text);
    }

    app-field {
      --row-height: initial;
      --row-top: initial;
      --label-color: initial;
      --label-size: initial;
    }
  `,
  host: { '[class.hanging]': 'sale().code()' },
})
export class SaleDiscountComponent {
  /**
   * The parent creates and shares this object, so a choice made here also changes the amount that
   * the sale charges. The empty option sets the id to '', which matches no code and restores the
   * full price.
   */
  readonly sale = input.required<ServiceSale>();
  readonly priceLabel = input('Price');
}
