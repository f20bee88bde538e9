/*
 * Tests the purchasing control together with its two child controls, on a signal that plays the
 * part of the parent's record. A helper sets the user's payment settings, creates the control and
 * returns functions that change the record, read whether it's on sale and fetch the warning. The
 * tests look at the record as well as the page, because the control writes to the record when an
 * item can't be sold.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ModalService } from '@core/feedback/modal.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import type { ServiceType } from '../service-cate.service';
import { ServicesPurchasingControl } from './services-purchasing-control.component';
import type { SoldItem } from './sold-item';

/**
 * On sale from the start, so a false afterwards shows that the control switched it off.
 */
const ITEM: SoldItem = {
  allow_purchase: true,
  allowDiscount: false,
  discounts_ids: [],
  allowLimitDisccountPerClient: false,
  allow_limit_discount: 0,
};

describe('ServicesPurchasingControl', () => {
  beforeEach(() => TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] }));

  async function open(user: object, type: ServiceType, item: Partial<SoldItem> = {}) {
    TestBed.inject(StateService).globalState.user.set(new UserModel(user));
    const fixture = TestBed.createComponent(ServicesPurchasingControl);
    const record = signal(ITEM);
    fixture.componentRef.setInput('service', record);
    // Builds on ITEM and not on the current record, so changes from earlier calls are lost unless
    // they're passed again.
    const set = async (changes: Partial<SoldItem>) => {
      record.set({ ...ITEM, ...changes });
      await fixture.whenStable();
    };
    // Both required inputs have values before set() first waits for rendering. Angular throws if a
    // required input is read without one.
    fixture.componentRef.setInput('type', type);
    await set(item);
    const page: HTMLElement = fixture.nativeElement;
    const isOffered = () => record().allow_purchase;
    // Clicks the label of the first field, which brings up the explanation if purchasing is
    // blocked. Gives '' if there's no warning.
    const reason = async () => {
      page.querySelector<HTMLElement>('app-field label')?.click();
      await fixture.whenStable();
      return page.querySelector('.warning')?.textContent?.trim() ?? '';
    };
    return { page, set, isOffered, reason };
  }

  it('allows online purchasing only if the item can be paid online', async () => {
    const none = {};
    const paypal = { has_paypal_clientpay: 1 };
    const other = { has_clientpay_no_paypal: 1 };
    const why = 'First you need to enable an online payment integration';
    const cases: [
      user: object,
      type: ServiceType,
      isFreeItem: boolean,
      isOffered: boolean,
      reason: string,
    ][] = [
      [none, 'product', false, false, why],
      [none, 'membership', false, false, why],
      [none, 'package', true, true, ''],
      [paypal, 'product', false, true, ''],
      [paypal, 'package', false, true, ''],
      [paypal, 'membership', false, false, ''],
      [paypal, 'membership', true, true, ''],
      [other, 'membership', false, true, ''],
    ];
    for (const [user, type, isFreeItem, isOffered, reason] of cases) {
      const control = await open(user, type, { isFreeItem });
      const name = JSON.stringify([user, type, isFreeItem]);
      expect(control.isOffered(), name).toBe(isOffered);
      expect(control.page.textContent?.includes('Discount/promo codes'), name).toBe(isOffered);
      // Comes last because it clicks on the page, which could change what the two checks above
      // look at.
      expect(await control.reason(), name).toBe(reason);
    }
  });

  it('switches off if the item gets a price, and never on by itself', async () => {
    const { set, isOffered, page } = await open({}, 'package', { isFreeItem: true });
    await set({ isFreeItem: false });
    expect(isOffered()).toBe(false);
    // Passes the current false along, since set() would otherwise bring back the true of ITEM. The
    // item is free again, so the switch can be used but stays off.
    await set({ isFreeItem: true, allow_purchase: isOffered() });
    expect(isOffered()).toBe(false);
    expect(page.querySelector('input')?.disabled).toBe(false);
  });

  it('offers upfront payment for memberships with an end and a price', async () => {
    const upFront = { upFrontPrice: 600 };
    const cases: [type: ServiceType, item: Partial<SoldItem>, isShown: boolean][] = [
      ['membership', upFront, true],
      ['membership', { ...upFront, allow_purchase: false }, false],
      ['membership', {}, false],
      ['package', upFront, false],
    ];
    for (const [type, item, isShown] of cases) {
      // With this payment setting memberships can be sold, so the control leaves allow_purchase as
      // the case sets it.
      const { page } = await open({ has_clientpay_no_paypal: 1 }, type, item);
      const text = 'Allow clients to pay upfront the full membership price 600.00?';
      expect(page.textContent?.includes(text), JSON.stringify([type, item])).toBe(isShown);
    }
  });
});
