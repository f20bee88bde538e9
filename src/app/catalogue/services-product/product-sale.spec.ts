/*
 * Checks the cost of selling a product with a promo code, the codes on offer and the switch for
 * paying. The sale reads the product and codes from signals, so each test sets a value and reads
 * the result at once.
 */
import { signal } from '@angular/core';
import { ProductModel } from '../product.model';
import { PromoCodeModel } from '../promo-codes/promo-code.model';
import { ProductSale } from './product-sale';

describe('selling a product', () => {
  const codes = signal([
    new PromoCodeModel({ id: '1', promocode: 'SPRING', discount: 15 }),
    new PromoCodeModel({ id: '2', promocode: 'FREE', discount: 100 }),
    new PromoCodeModel({ id: '3', promocode: 'OTHER', discount: 50 }),
  ]);

  function sell(product_price: number | null) {
    // No code has the id "gone", so it must simply not be offered.
    const product = signal(new ProductModel({ id: '9', product_price, discounts_ids: ['1', '2', 'gone'] }));
    return { product, sale: new ProductSale(product, codes) };
  }

  // Costs are rounded to cents: 19.99 less 15% is 16.9915, giving 16.99, and 0.085 goes up to
  // 0.09.
  it.each([
    [19.99, '', 19.99],
    [19.99, '1', 16.99],
    [0.1, '1', 0.09],
    [19.99, '2', 0],
    // A code that the product doesn't accept takes nothing off.
    [19.99, '3', 19.99],
    [null, '1', 0],
  ])('asks for %s with code "%s": %s', (price, code, cost) => {
    const { sale } = sell(price);
    sale.discountId.set(code);
    expect(sale.cost()).toBe(cost);
  });

  it('offers only the codes that the product accepts', () => {
    expect(
      sell(1)
        .sale.codes()
        .map(({ fullStr }) => fullStr),
    ).toEqual(['SPRING (15%)', 'FREE (100%)']);
  });

  it('switches paying off once there is nothing to pay, until somebody switches it on again', () => {
    const { sale } = sell(20);
    sale.isMakePayment.set(true);
    sale.discountId.set('1');
    expect(sale.isMakePayment()).toBe(true);
    // The first code left 17 to pay, but this one leaves 0. Removing it brings the cost back to 20
    // without switching paying on again.
    sale.discountId.set('2');
    expect(sale.isMakePayment()).toBe(false);
    sale.discountId.set('');
    expect(sale.isMakePayment()).toBe(false);
  });
});
