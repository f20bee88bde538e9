/*
 * Tests which selected ids the promo code selection returns when it is closed in two ways: by the
 * back button before any change, and by a backdrop tap after the codes were edited. The modal
 * handle and the modal service are replaced by mocks, and the steps build on each other.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { type ModalHandle, ModalService } from '@core/feedback/modal.service';
import { PromoCodeModel } from './promo-code.model';
import { ServicesPromoCodeMultiSelection } from './services-promo-code-multi-selection.component';

const code = (id: string) => new PromoCodeModel({ id, promocode: `CODE${id}`, discount: 10 });

describe('ServicesPromoCodeMultiSelection', () => {
  it('deselects only codes that were deleted, however it is closed', async () => {
    const [dismiss, openModal] = [vi.fn(), vi.fn()];
    // The component adds canDismiss to this same object, which the test calls later.
    const handle: ModalHandle = { dismiss };
    TestBed.configureTestingModule({
      providers: [
        { provide: IonModalToken, useValue: handle },
        { provide: ModalService, useValue: { openModal } },
      ],
    });
    const fixture = TestBed.createComponent(ServicesPromoCodeMultiSelection);
    // The id 9 has no matching code in the list.
    const inputs = {
      promoCodes: [code('1'), code('2')],
      selectedIds: ['2', '1', '9'],
      serviceType: 'product',
    };
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    const press = async (selector: string) => {
      page.querySelector<HTMLElement>(selector)?.click();
      await fixture.whenStable();
    };

    await press('.back');
    expect(dismiss).toHaveBeenLastCalledWith({ dismissed: true, selectedIds: ['2', '1', '9'] });

    // Stands for code 1 having been deleted and code 3 added.
    const promoCodes = [code('2'), code('3')];
    openModal.mockResolvedValue({ dismissed: true, promoCodes });
    await press('app-save-footer button');
    expect([...page.querySelectorAll('.row input')].map((box) => (box as HTMLInputElement).checked)).toEqual([
      true,
      false,
    ]);
    const canDismiss = handle.canDismiss as (result: unknown, role: string) => Promise<boolean>;
    // The backdrop's own dismissal is refused, and the component dismisses with its result
    // instead. Id 1 is dropped because its code disappeared, while 9 stays, as it was never in the
    // list.
    expect(await canDismiss(undefined, 'backdrop')).toBe(false);
    expect(dismiss).toHaveBeenLastCalledWith({ dismissed: true, selectedIds: ['2', '9'], promoCodes });
  });
});
