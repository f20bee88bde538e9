import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { PromoCodeModel } from '../promo-codes/promo-code.model';
import { ServiceSale } from './service-sale';

describe('selling a service', () => {
  const codes = signal([
    new PromoCodeModel({ id: '1', promocode: 'SPRING', discount: 15 }),
    new PromoCodeModel({ id: '2', promocode: 'FREE', discount: 100 }),
    new PromoCodeModel({ id: '3', promocode: 'OTHER', discount: 50 }),
  ]);

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] });
  });

  function sell(price: number | null): ServiceSale {
    const accepted = signal(['1', '2', 'gone']);
    return TestBed.runInInjectionContext(() => new ServiceSale(signal(price), accepted, codes));
  }

  it.each([
    [19.99, '', 19.99],
    [19.99, '1', 16.99],
    [0.1, '1', 0.09],
    [19.99, '2', 0],
    // A code that the service doesn't accept takes nothing off.
    [19.99, '3', 19.99],
    [null, '1', 0],
  ])('asks for %s with code "%s": %s', (price, code, cost) => {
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

  it('switches paying off once there is nothing to pay, until somebody switches it on again', () => {
    const sale = sell(20);
    sale.isMakePayment.set(true);
    sale.discountId.set('1');
    expect(sale.isMakePayment()).toBe(true);
    sale.discountId.set('2');
    expect(sale.isMakePayment()).toBe(false);
    sale.discountId.set('');
    expect(sale.isMakePayment()).toBe(false);
  });

  it('says what is owed without a payment, and that a top-up is owed by nobody', () => {
    const sale = sell(50);
    expect(sale.unpaidText()).toMatch(/50\.00 added to what is owed/);
    expect(sale.unpaidText(true)).toMatch(/50\.00 will be in credit once it is paid/);
    sale.isMakePayment.set(true);
    expect(sale.unpaidText(true)).toBe('');
  });

  it.each<[string, user: object, client: object, price: number, isOn: boolean]>([
    ['who has a card stored', {}, { force_clientpay_type: 'stripe' }, 20, true],
    ['who has nothing stored', {}, {}, 20, false],
    ['who gets it for nothing', {}, { force_clientpay_type: 'stripe' }, 0, false],
    ['from a trainer who takes no money', { trainer_id: '5' }, { force_clientpay_type: 'stripe' }, 20, false],
  ])('begins with paying at once for a client %s: %j %j %s', (_, user, client, price, isOn) => {
    TestBed.inject(StorageService).setUser(new UserModel(user));
    const sale = sell(price);
    sale.start(new ClientModel(client));
    expect(sale.isMakePayment()).toBe(isOn);
  });
});
