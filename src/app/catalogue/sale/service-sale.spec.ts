/*
 * Checks the arithmetic and the payment switch of a sale without a server. `sell` builds a sale
 * from a price and three shared codes, and the tests then set its signals or call `start` and read
 * the results.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { PromoCodeModel } from '../promo-codes/promo-code.model';
import { ServiceSale } from './service-sale';

describe('ServiceSale', () => {
  const codes = signal([
    new PromoCodeModel({ id: '1', promocode: 'SPRING', discount: 15 }),
    new PromoCodeModel({ id: '2', promocode: 'FREE', discount: 100 }),
    new PromoCodeModel({ id: '3', promocode: 'OTHER', discount: 50 }),
  ]);

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] });
  });

  // The sale calls `inject` while it is constructed, so it needs an injection context. The
  // accepted id 'gone' has no matching code, which shows that such ids are ignored.
  function sell(price: number | null): ServiceSale {
    const accepted = signal(['1', '2', 'gone']);
    return TestBed.runInInjectionContext(() => new ServiceSale(signal(price), accepted, codes));
  }

  // 15% off 19.99 is 16.9915, rounded to 16.99, and 15% off 0.1 is 0.085, rounded up to 0.09. A
  // null price counts as 0.
  it.each([
    [19.99, '', 19.99],
    [19.99, '1', 16.99],
    [0.1, '1', 0.09],
    [19.99, '2', 0],
    // The service doesn't accept this code, so there is no discount.
    [19.99, '3', 19.99],
    [null, '1', 0],
  ])('reduces a price of %s with code "%s" to %s', (price, code, cost) => {
    const sale = sell(price);
    sale.discountId.set(code);
    expect(sale.cost()).toBe(cost);
  });

  it('offers only the codes that the service accepts', () => {
    expect(
      sell(1)
        .codes()
        .map(({ fullStr }) => fullStr),
    ).toEqual(['SPRING (15%)', 'FREE (100%)']);
  });

  // The price goes from 20 to 17 with the first code, which leaves payment on, then to 0 with the
  // second, which switches it off.
  it("switches payment off if nothing is due, and doesn't switch it back on", () => {
    const sale = sell(20);
    sale.isMakePayment.set(true);
    sale.discountId.set('1');
    expect(sale.isMakePayment()).toBe(true);
    sale.discountId.set('2');
    expect(sale.isMakePayment()).toBe(false);
    sale.discountId.set('');
    expect(sale.isMakePayment()).toBe(false);
  });

  // The patterns leave out the currency sign, so they don't depend on the currency setting.
  it('says what an unpaid sale or a top-up does to the balance', () => {
    const sale = sell(50);
    expect(sale.unpaidText()).toMatch(/50\.00 charged to the client's balance/);
    expect(sale.unpaidText(true)).toMatch(/Once paid, .*50\.00 will be added to the client's balance/);
    sale.isMakePayment.set(true);
    expect(sale.unpaidText(true)).toBe('');
  });

  it.each<[string, user: object, client: object, price: number, isOn: boolean]>([
    ['with a stored card', {}, { force_clientpay_type: 'stripe' }, 20, true],
    ['without a payment method', {}, {}, 20, false],
    ['with nothing to pay', {}, { force_clientpay_type: 'stripe' }, 0, false],
    [
      'of a trainer without the payment right',
      { trainer_id: '5' },
      { force_clientpay_type: 'stripe' },
      20,
      false,
    ],
  ])('chooses whether to pay immediately for a client %s: %j %j %s', (_, user, client, price, isOn) => {
    // The user must be set before `sell`, because the sale reads the trainer's payment right once,
    // during construction.
    TestBed.inject(StorageService).setUser(new UserModel(user));
    const sale = sell(price);
    sale.start(new ClientModel(client));
    expect(sale.isMakePayment()).toBe(isOn);
  });
});
