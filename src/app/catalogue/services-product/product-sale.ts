import { type Signal, computed, linkedSignal, signal } from '@angular/core';
import { percentOff } from '@core/records/money';
import { typedNumber } from '@core/records/numbers';
import type { PromoCodeModel } from '../promo-codes/promo-code.model';
import type { ProductModel } from '../product.model';

/** What selling a product to a client adds to its form: the discount code, the price with it, and paying at once. */
export class ProductSale {
  readonly discountId = signal('');
  /** The codes that the product accepts, of those that the business has. */
  readonly codes: Signal<readonly PromoCodeModel[]>;
  readonly hasCodes: Signal<boolean>;
  readonly code: Signal<PromoCodeModel | undefined>;
  /** What the client owes: the price less the chosen code's discount, to the cent. */
  readonly cost: Signal<number>;

  constructor(product: Signal<ProductModel>, promoCodes: Signal<readonly PromoCodeModel[]>) {
    this.codes = computed(() => promoCodes().filter(({ id }) => id && product().discounts_ids.includes(id)));
    this.hasCodes = computed(() => promoCodes().length > 0 && product().discounts_ids.length > 0);
    this.code = computed(() => this.codes().find(({ id }) => id === this.discountId()));
    this.cost = computed(() =>
      percentOff(typedNumber(product().product_price) ?? 0, this.code()?.discount ?? 0),
    );
  }

  /** Whether to pay at once. Once there was nothing to pay it stays off until somebody switches it on. */
  readonly isMakePayment = linkedSignal<boolean, boolean>({
    source: () => this.cost() > 0,
    computation: (hasCost, before) => hasCost && (before?.value ?? false),
  });
}
