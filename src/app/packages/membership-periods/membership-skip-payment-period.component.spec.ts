/*
 * Checks that an invalid suspension fee stops both ways of skipping a period before the
 * confirmation question, and that a valid fee lets the question through. The component is rendered
 * with stubbed services and used through its real inputs and buttons.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { ClientMembershipModel } from '../client-membership.model';
import { MembershipPeriodModel } from '../membership-period.model';
import { MembershipService } from '../membership.service';
import { MembershipSkipPaymentPeriodComponent } from './membership-skip-payment-period.component';

it("a period can't be skipped with an invalid fee, whichever button is tapped", async () => {
  // The question resolves to false, so a skip that gets that far ends there. This is why the stub
  // needs no method for saving.
  const [openWaringBeforeSave, danger] = [vi.fn().mockResolvedValue(false), vi.fn()];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: IonModalToken, useValue: { dismiss: vi.fn() } },
      { provide: ToastService, useValue: { danger } },
      { provide: MembershipService, useValue: { openWaringBeforeSave } },
    ],
  });
  const fixture = TestBed.createComponent(MembershipSkipPaymentPeriodComponent);
  // The fee switch needs both ids. The second button needs the first id together with the client's
  // forced payment type.
  const ids = { clientpay_recurring_payment_id: '1', clientpay_debitsuccess_schedule_id: '2' };
  fixture.componentRef.setInput('period', new MembershipPeriodModel({ id: '3' }));
  fixture.componentRef.setInput('membership', new ClientMembershipModel(ids));
  fixture.componentRef.setInput(
    'client',
    new ClientModel({ force_clientpay_type: 'debitsuccess_credit_card' }),
  );
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const tap = async (element?: HTMLElement | null) => {
    element?.click();
    await fixture.whenStable();
  };
  // The fee switch comes after the credits switch in the template, so it is the last checkbox.
  await tap([...page.querySelectorAll<HTMLInputElement>('input[type=checkbox]')].at(-1));
  const fee = page.querySelector<HTMLInputElement>('app-number-control input');
  const buttons = [...page.querySelectorAll<HTMLElement>('app-save-footer button')];
  // Without this check, a missing fee input would go unnoticed, because the optional calls below
  // would simply do nothing.
  expect([Boolean(fee), buttons.length]).toEqual([true, 2]);
  const type = (text: string) => {
    if (fee) fee.value = text;
    for (const name of ['input', 'blur']) fee?.dispatchEvent(new Event(name));
  };
  // The second character is the letter "o", so the text isn't a number.
  type('1o');
  for (const button of buttons) await tap(button);
  // One message for each of the two buttons.
  expect(danger).toHaveBeenCalledTimes(2);
  expect(openWaringBeforeSave).not.toHaveBeenCalled();
  // With the same setup and a valid fee the question appears, which shows that the fee was what
  // blocked it before.
  type('10');
  await tap(buttons.at(-1));
  expect(openWaringBeforeSave).toHaveBeenCalledOnce();
});
