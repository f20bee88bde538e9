/*
 * Checks the refund note of a payment row. Refunding all $20 leaves nothing, so no amount is
 * named, while refunding $15 leaves $5 and the note names the $15.
 */
import { TestBed } from '@angular/core/testing';
import { StateService } from '@core/state/state.service';
import { PaymentModel } from '../payment.model';
import { PaymentItemComponent } from './payment-item.component';

it.each([
  [20, '(refunded)'],
  [15, '($15.00 refunded)'],
])('a payment of $20 with $%i refunded shows "%s"', async (refunded_amount, text) => {
  // Just the currency sign is stubbed, which the expected "$15.00" starts with.
  TestBed.overrideProvider(StateService, { useValue: { globalState: { currencySign: () => '$' } } });
  const row = TestBed.createComponent(PaymentItemComponent);
  row.componentRef.setInput('payment', new PaymentModel({ amount: 20, refunded: 1, refunded_amount }));
  await row.whenStable();
  expect((row.nativeElement as HTMLElement).querySelector('small')?.textContent).toBe(text);
});
