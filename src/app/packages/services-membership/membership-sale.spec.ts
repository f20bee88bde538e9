/*
 * Checks when the sale of a membership offers automatic payments. Each row stores a user, builds a
 * membership with the given price, starts a sale with the client and reads `canLink`.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { ServiceMembershipModel } from '@app/catalogue/membership.model';
import { MembershipSale } from './membership-sale';

// The first row meets every condition. Each later one changes a single value of it: the payment
// method, the price, or the user.
it.each<[string, user: object, client: object, price: number, canLink: boolean]>([
  ['with a stored card', {}, { force_clientpay_type: 'stripe' }, 20, true],
  ['without a payment method', {}, {}, 20, false],
  ['who gets it for free', {}, { force_clientpay_type: 'stripe' }, 0, false],
  [
    "of a trainer who can't take payments",
    { trainer_id: '5' },
    { force_clientpay_type: 'stripe' },
    20,
    false,
  ],
])(
  'decides whether to offer automatic payments to a client %s: %j %j %s',
  (_, user, client, price, canLink) => {
    TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] });
    TestBed.inject(StorageService).setUser(new UserModel(user));
    const membership = signal(new ServiceMembershipModel({ payment_amount: price }));
    // `MembershipSale` calls `inject` in its field initializers, so a plain `new` outside an
    // injection context would throw.
    const sale = TestBed.runInInjectionContext(() => new MembershipSale(membership, signal([])));
    sale.start(new ClientModel(client));
    expect(sale.canLink()).toBe(canLink);
  },
);
