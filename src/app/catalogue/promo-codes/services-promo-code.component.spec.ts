/*
 * Tests the add and edit popup for promo codes through its page, with the modal, the service and
 * the toasts replaced by mocks. A helper types both values and presses the main button, and the
 * tests then check the marked fields, the calls to the service and what the popup returns. The
 * tests share the mocks, so those for closing, saving and error toasts are reset before each one.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { type Observable, of } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { ToastService } from '@core/feedback/toast.service';
import { PromoCodeModel } from './promo-code.model';
import { PromoCodeService } from './promo-code.service';
import { ServicesPromoCodeComponent } from './services-promo-code.component';

const replyWith = (payload: object): Reply => ({
  message: 'service_discount',
  result: { service_discount: payload },
});

describe('ServicesPromoCodeComponent', () => {
  const dismiss = vi.fn();
  const save = vi.fn<(code: PromoCodeModel, type: string) => Observable<Reply>>();
  const find = vi.fn<(type: string, id: string) => Promise<PromoCodeModel>>();
  const danger = vi.fn();

  beforeEach(() => {
    for (const spy of [dismiss, save, danger]) spy.mockReset();
    // Saving succeeds unless a test says otherwise, and 7 is the id that a new code gets.
    save.mockReturnValue(of(replyWith({ success: true, new_item_id: '7' })));
    TestBed.configureTestingModule({
      providers: [
        { provide: IonModalToken, useValue: { dismiss } },
        { provide: PromoCodeService, useValue: { save, find } },
        { provide: ToastService, useValue: { danger, info: vi.fn() } },
      ],
    });
  });

  // Fills the inputs by position: first the code, then the discount. Returns one flag per field in
  // that order, true if it's marked as wrong. Without a third argument, it adds a new code.
  async function fill(promocode: string, discount: string, promoCode = new PromoCodeModel()) {
    const fixture = TestBed.createComponent(ServicesPromoCodeComponent);
    fixture.componentRef.setInput('serviceType', 'product');
    fixture.componentRef.setInput('promoCode', promoCode);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    [promocode, discount].forEach((text, index) => {
      const field = page.querySelectorAll('input')[index];
      field.value = text;
      field.dispatchEvent(new Event('input'));
      field.dispatchEvent(new Event('blur'));
    });
    page.querySelector<HTMLElement>('footer .main')?.click();
    await fixture.whenStable();
    return [...page.querySelectorAll('app-field')].map((field) => field.classList.contains('wrong'));
  }

  it('requires a code and a discount of up to 100%', async () => {
    const cases: [promocode: string, discount: string, wrong: [boolean, boolean]][] = [
      ['SPRING', '100', [false, false]],
      ['SPRING', '12.5', [false, false]],
      ['SPRING', '100.5', [false, true]],
      ['SPRING', '0', [false, true]],
      ['SPRING', '-5', [false, true]],
      ['SPRING', '', [false, true]],
      [' ', '10', [true, false]],
      ['', '', [true, true]],
    ];
    for (const [promocode, discount, wrong] of cases) {
      // Forgets the calls of the previous case but keeps the return value, which mockReset() would
      // drop.
      save.mockClear();
      const name = `${promocode} ${discount}`;
      expect(await fill(promocode, discount), name).toEqual(wrong);
      expect(save.mock.calls.length, name).toBe(wrong.includes(true) ? 0 : 1);
    }
    // The mock isn't cleared inside the loop, so this counts one message for each of the six cases
    // with a wrong field.
    expect(danger).toHaveBeenCalledTimes(6);
  });

  it('returns the saved code, including the id of a new one', async () => {
    await fill('SPRING', '15');
    const code = { id: '3', promocode: 'SPRING', discount: 15 };
    // The reread code has a 20% discount, while the user changes just the name from SPRING to
    // AUTUMN. The typed 15 equals the opened value, so the merge takes 20, and both changes end up
    // in the result.
    find.mockResolvedValue(new PromoCodeModel({ ...code, discount: 20 }));
    await fill('AUTUMN', '15', new PromoCodeModel(code));
    expect(dismiss.mock.calls.map(([{ promoCode }]) => [promoCode.id, promoCode.fullStr])).toEqual([
      ['7', 'SPRING (15%)'],
      ['3', 'AUTUMN (20%)'],
    ]);
  });

  it('stays open if the service refuses the code', async () => {
    save.mockReturnValue(of(replyWith({ error: 'This promo code already exists.' })));
    await fill('SPRING', '15');
    expect(dismiss).not.toHaveBeenCalled();
    expect(danger).toHaveBeenCalledWith('This promo code already exists.');
  });
});
